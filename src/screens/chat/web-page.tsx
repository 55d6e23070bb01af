import type {ComponentType} from 'react';
import {View, type ViewProps} from 'react-native';
import {Button, IconButton} from '../../ui/button';
import {ArrowLeftIcon} from '../../ui/icons';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';

interface WebPageScreenProps {
  WebPage: ComponentType<ViewProps>;
  onClose: () => void;
}

/** All that the messenger can do, for whatever the app cannot. */
export function WebPageScreen({WebPage, onClose}: WebPageScreenProps) {
  const styles = useStyles();
  return (
    <View style={styles.screen}>
      <View style={styles.bar}>
        <IconButton bare icon={ArrowLeftIcon} label="Quay lại Tin nhắn" onPress={onClose} />
        <Txt kind="title" role="heading" lines={1} style={styles.title}>
          Zalo đầy đủ
        </Txt>
        <Button small label="Thu gọn" onPress={onClose} />
      </View>
      <WebPage style={styles.page} />
    </View>
  );
}

const useStyles = themed(colors => ({
  screen: {flex: 1, backgroundColor: colors.bg},
  bar: {
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingLeft: SPACE.xs,
    paddingRight: SPACE.lg,
    borderBottomWidth: 1,
    borderColor: colors.hairline,
  },
  title: {flex: 1},
  page: {flex: 1},
}));
