/*
 * Draws two samples of list rows inside cards, with made-up groups and actions. ColouredRows keeps
 * no state: its rows differ only in the tone, icon and disabled state they are given, and pressing
 * them does nothing. TickRows holds a list of ticked names; a press toggles one name in that list,
 * and the redraw asks for each row whether its name is in it.
 */
import {useState} from 'react';
import {toggle} from '../../src/base/toggle';
import {Avatar} from '../../src/ui/avatar';
import {IconButton} from '../../src/ui/button';
import {Card} from '../../src/ui/card';
import {BatteryIcon, BroadcastIcon, ChevronRightIcon, SettingsGearIcon, StarIcon, TrashIcon} from '../../src/ui/icons';
import {ListRow} from '../../src/ui/list-row';
import {useTheme} from '../../src/ui/theme';
import {TickRow} from '../../src/ui/tick-row';
import {Txt} from '../../src/ui/txt';

const nothing = () => {};

export function ColouredRows() {
  const {colors} = useTheme();
  return (
    <Card>
      <ListRow
        icon={<BatteryIcon size={22} color={colors.gold} />}
        title="Chạy nền ổn định"
        line="Cần kiểm tra quyền & pin"
        lineTone="accent"
        right={<ChevronRightIcon color={colors.textSecondary} />}
        onPress={nothing}
      />
      <ListRow icon={BroadcastIcon} title="Bắn cuốc" tone="accent" onPress={nothing} />
      <ListRow icon={TrashIcon} title="Xoá khỏi máy" tone="bad" onPress={nothing} />
      <ListRow icon={TrashIcon} title="Xoá khỏi máy" tone="bad" disabled onPress={nothing} />
    </Card>
  );
}

/**
 * The name serves as React key and as the value stored when ticked, so two groups with one name
 * would tick together. A group without isVip gets no star and a soft line; one without count gets
 * no tag.
 */
const GROUPS = [
  {name: 'Sân bay Nội Bài ✈️ Hà Nội 24/7', line: 'Ưu tiên VIP · Đang theo dõi', count: '38', isVip: true},
  {name: 'Hội lái xe ghép Hải Dương – Hà Nội – Sân bay Nội Bài uy tín nhất miền Bắc', line: 'Chưa hiển thị'},
  {name: 'Thái Bình - Hà Nội', line: 'Đang hiển thị & theo dõi', count: '99+'},
];

export function TickRows() {
  const {colors} = useTheme();
  // Starts with the first group ticked. The text must equal its name in GROUPS exactly, emoji
  // included, or no row starts ticked.
  const [ticked, setTicked] = useState(['Sân bay Nội Bài ✈️ Hà Nội 24/7']);
  // React skips the redraw when it is handed the same array, so toggle has to return a new one.
  const tick = (name: string) => setTicked(toggle(ticked, name));
  return (
    <Card>
      {GROUPS.map(({name, line, count, isVip}) => (
        <TickRow
          key={name}
          ticked={ticked.includes(name)}
          onPress={() => tick(name)}
          icon={<Avatar name={name} size={36} />}
          title={name}
          mark={isVip && <StarIcon color={colors.gold} filled />}
          line={line}
          lineTone={isVip ? 'accent' : 'soft'}
          count={count && <Txt kind="tag">{count}</Txt>}
          control={<IconButton bare icon={SettingsGearIcon} label={`Cấu hình ${name}`} />}
        />
      ))}
      <TickRow ticked={ticked.includes('An Phú')} onPress={() => tick('An Phú')} title="An Phú" />
    </Card>
  );
}
