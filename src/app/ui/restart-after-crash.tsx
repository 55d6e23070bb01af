/*
 * Catches errors thrown while the tree below is drawn and shows a message with a restart button in
 * its place. A single flag in the state decides which of the two is on screen.
 */
import {Component, type ReactNode} from 'react';
import {StyleSheet, Text, View} from 'react-native';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, useTheme} from '../../ui/theme';

/** When anything inside fails to draw, the driver can start it anew: it is then made afresh, saved state included. */
export class RestartAfterCrash extends Component<{children: ReactNode}, {crashed: boolean}> {
  /**
   * React calls this when something below throws while drawing, and merges the result into the
   * state. Errors in event handlers or rejected promises do not come this way.
   */
  static getDerivedStateFromError = () => ({crashed: true});

  override state = {crashed: false};

  override render() {
    // Showing the crash screen unmounts the children, so clearing the flag mounts them from
    // scratch. If they throw again, the crash screen returns.
    return this.state.crashed ? <CrashScreen onRestart={() => this.setState({crashed: false})} /> : this.props.children;
  }
}

function CrashScreen({onRestart}: {onRestart: () => void}) {
  // Drawn outside the children, so it cannot count on anything that they provide.
  const {colors} = useTheme();
  return (
    <View style={[styles.screen, {backgroundColor: colors.bg}]}>
      <Text role="alert" style={[styles.message, {color: colors.textPrimary}]}>
        Ứng dụng vừa gặp sự cố và phải dừng lại.
      </Text>
      <Pressable
        role="button"
        onPress={onRestart}
        style={({pressed}) => [
          styles.button,
          {backgroundColor: pressed ? colors.primaryCtaPressed : colors.primaryCta},
        ]}
      >
        <Text style={[styles.label, {color: colors.primaryCtaText}]}>Mở lại ứng dụng</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {flex: 1, alignItems: 'center', justifyContent: 'center', padding: SPACE.xl, gap: SPACE.xl},
  message: {fontSize: 18, lineHeight: 26, textAlign: 'center'},
  button: {minHeight: 56, justifyContent: 'center', paddingHorizontal: 28, borderRadius: RADIUS.lg},
  label: {fontSize: 17, fontWeight: '700'},
});
