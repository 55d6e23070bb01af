/*
 * Shows a settings card with the driver's name, phone number and sync state, and opens the account
 * sheet from its button. What it tells comes from the session in its props; its own state is only
 * whether the sheet is open. The sheet gets the same props and is mounted only while open, so
 * closing it discards the typed form and any message in it.
 */
import {useState} from 'react';
import {View} from 'react-native';
import {Avatar} from '../../ui/avatar';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {PelmorBrandIcon, UserIcon} from '../../ui/icons';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {type AccountProps, CloudAccountCard} from './account-card';

/** Who drives here, and whether his work is safe. It opens the sheet of his account. */
export function AccountHubWrapper(props: AccountProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const [isOpen, setOpen] = useState(false);
  const user = props.session?.user;
  // The || also catches a name made of blanks, since "  " trims to an empty string. The same
  // default serves when nobody is signed in.
  const name = user?.displayName.trim() || 'Tài xế Pelmor';
  // Dot, sync text and button follow from user alone. The time of the last backup, and whether it
  // could be read, are told in the sheet and not here.
  return (
    <>
      <Card style={styles.card}>
        <View style={styles.row}>
          {user ? (
            <Avatar name={name} size={52} whenEmpty="QV" />
          ) : (
            <View style={styles.brand}>
              <PelmorBrandIcon size={38} color={colors.gold} />
            </View>
          )}
          <View style={styles.texts}>
            <Txt kind="title" lines={1}>
              {name}
            </Txt>
            <Txt kind="note" tone="soft" lines={1}>
              {user?.phone.trim() || 'Chưa đăng nhập'}
            </Txt>
          </View>
        </View>
        <View style={styles.row}>
          <View style={[styles.dot, user && styles.active]} />
          <Txt kind="note" tone="soft" lines={2} style={styles.texts}>
            {user ? 'Đồng bộ tự động' : 'Chưa đồng bộ'}
          </Txt>
          <Button
            icon={UserIcon}
            look={user ? 'neutral' : 'primary'}
            label={user ? 'Tài khoản' : 'Đăng nhập'}
            aria-label={user ? 'Mở tài khoản và sao lưu' : 'Đăng nhập tài khoản'}
            onPress={() => setOpen(true)}
            style={styles.button}
          />
        </View>
      </Card>
      {isOpen && <CloudAccountCard {...props} onClose={() => setOpen(false)} />}
    </>
  );
}

/**
 * brand has the 52 of the Avatar it stands in for, so the row keeps its size when the driver signs
 * in. The negative margin on dot takes back part of the row's gap and draws the dot closer to its
 * text.
 */
const useStyles = themed(colors => ({
  card: {gap: SPACE.md, padding: SPACE.lg},
  row: {flexDirection: 'row', alignItems: 'center', gap: SPACE.md},
  texts: {flex: 1},
  brand: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  dot: {width: 8, height: 8, marginRight: -SPACE.xs, borderRadius: RADIUS.pill, backgroundColor: colors.textMuted},
  active: {backgroundColor: colors.emerald},
  button: {paddingHorizontal: SPACE.lg},
}));
