/*
 * Shows the controls that forms and long sheets are built from, each sample a small component
 * without props that holds its own state. The exported map ties a heading to each component, and
 * the kit page spreads it into its own list and renders it there. Controls whose value is worth
 * changing are wired to useState, while the others get a fixed value and an empty handler. Because
 * the functions are hoisted, the map can stand above them. The photos and styles further down are
 * constants, read at render time when the module has finished loading.
 */
import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {toggle} from '../../src/base/toggle';
import {Button} from '../../src/ui/button';
import {Card} from '../../src/ui/card';
import {Chip} from '../../src/ui/chip';
import {ChoiceRow} from '../../src/ui/choice-row';
import {Count} from '../../src/ui/count';
import {BoltIcon, EyeIcon, HistoryIcon, MapPinIcon, SearchIcon} from '../../src/ui/icons';
import {SwitchRow} from '../../src/ui/list-row';
import {LongList} from '../../src/ui/long-list';
import {PhotoViewer} from '../../src/ui/photo-viewer';
import {Section} from '../../src/ui/section';
import {ShimmerBox} from '../../src/ui/shimmer-box';
import {Tag} from '../../src/ui/tag';
import {TextField} from '../../src/ui/text-field';
import {SPACE} from '../../src/ui/theme';
import {Txt} from '../../src/ui/txt';
import {VisibleScrollView} from '../../src/ui/visible-scroll-view';
import {WayEnds} from '../../src/ui/way-ends';
import {drawPhoto} from '../draw-photo';

/** What forms and long sheets are made of. */
export const FORM_SAMPLES: Record<string, ComponentType> = {
  'Chọn một giá trị': Choices,
  'Mục của bảng dài': Sections,
  'Nhãn và số đếm': Tags,
  'Chip có biểu tượng': RichChips,
  'Ô nhập có thêm nút': RichFields,
  'Hai đầu tuyến': Ends,
  'Đang tải': Loading,
  'Xem ảnh': Photos,
  'Hàng cuộn ngang': SidewaysRow,
  'Danh sách từ dưới lên': FromBelow,
};

/**
 * Fills a handler prop where a sample shows just the look. A control that gets it along with a
 * fixed value keeps that value when used.
 */
const nothing = () => {};

/**
 * The samples must stay function declarations: the map above names them while the module is still
 * loading, and a const arrow function would not be initialised yet.
 */
function Choices() {
  const [rings, setRings] = useState('vip');
  // A number, like the keys built from [3, 5, 10, 15], so the comparison with a key works without
  // conversion. The start value 5 belongs to the option labelled "≤ 5 km".
  const [radius, setRadius] = useState(5);
  // 0 is a real key here and stands for no limit on seats. The label test relies on 0 being falsy:
  // 0 becomes "Tất cả", 4 becomes "4 chỗ".
  const [seats, setSeats] = useState(0);
  // The second row gets null, which equals none of its keys, to show a choice that has not been
  // made yet. Its empty handler keeps it that way.
  return (
    <>
      <Card>
        <ChoiceRow
          label="Kêu chuông"
          options={[
            {key: 'off', label: 'Tắt'},
            {key: 'vip', label: 'Chỉ nhóm VIP'},
            {key: 'all', label: 'Tất cả'},
          ]}
          value={rings}
          onChange={setRings}
          line="Chỉ kêu chuông với cuốc từ nhóm VIP"
        />
        <ChoiceRow
          label="Phương thức trả lời"
          options={[
            {key: 'now', label: 'Ngay'},
            {key: 'minute', label: 'Sau 1 phút (60 giây)'},
            {key: 'mention', label: 'Sau @all'},
          ]}
          value={null}
          onChange={nothing}
        />
      </Card>
      <ChoiceRow
        small
        label="Bán kính đón dọc đường"
        options={[3, 5, 10, 15].map(km => ({key: km, label: `≤ ${km} km`}))}
        value={radius}
        onChange={setRadius}
        style={styles.flush}
      />
      <ChoiceRow
        hidesLabel
        label="Số chỗ xe"
        options={[0, 4, 7, 9, 16].map(count => ({key: count, label: count ? `${count} chỗ` : 'Tất cả'}))}
        value={seats}
        onChange={setSeats}
        style={styles.flush}
      />
    </>
  );
}

/**
 * Two sections in a row, one with an action beside its label and one without. The plain View
 * around them keeps the kit page's gap between samples from being added between the sections.
 */
function Sections() {
  return (
    <View>
      <Section label="Cảnh báo cuốc">
        <Card>
          <SwitchRow title="Đọc to cuốc" value onValueChange={nothing} />
        </Card>
      </Section>
      <Section label="Bộ nhóm hay bắn" action={{label: 'Chọn tất cả', onPress: nothing}}>
        <Card>
          <SwitchRow title="Xe ghép Bắc Ninh" value={false} onValueChange={nothing} />
        </Card>
      </Section>
    </View>
  );
}

/**
 * Count takes a number or ready text, so a capped value such as "99+" is worked out by the caller.
 */
function Tags() {
  return (
    <View style={styles.wrap}>
      <Tag label="Bán kính ≤ 5 km" />
      <Tag icon={BoltIcon} tone="good" label="Tự nhận · 2 cuốc" />
      <Tag tone="accent" label="Từ khoá" />
      <Count value={5} />
      <Count value="99+" />
      <Count quiet value={12} />
    </View>
  );
}

function RichChips() {
  // Holds the labels of the chosen chips, so the labels must differ from each other. One starts
  // chosen, which shows both looks side by side.
  const [skips, setSkips] = useState(['Cao tốc']);
  // With as const each entry is a fixed pair, so the destructuring below gets a name and a line
  // that are known to exist.
  const modes = [
    ['Cao tốc', '(bỏ ngay)'],
    ['Quốc lộ', '(quay đầu < 3km)'],
  ] as const;
  return (
    <>
      <View style={styles.boxes}>
        {modes.map(([road, line]) => (
          <Chip
            key={road}
            kind="many"
            label={road}
            line={line}
            chosen={skips.includes(road)}
            onPress={() => setSkips(toggle(skips, road))}
            style={styles.share}
          />
        ))}
      </View>
      <View style={styles.wrap}>
        <Chip kind="action" icon={HistoryIcon} label="Dùng nhóm vừa bắn" />
        <Chip kind="action" chosen icon={MapPinIcon} label="Sân bay Nội Bài ×" />
      </View>
    </>
  );
}

/**
 * Four fields keep what is typed. The password field has a fixed value and an empty handler, so
 * nothing typed there is stored, and its eye button changes nothing.
 */
function RichFields() {
  const [fare, setFare] = useState('250');
  const [place, setPlace] = useState('ha no');
  const [text, setText] = useState('14h30 4 chỗ Cầu Giấy – Nội Bài 280k, khách 0912345678 đón 68 Duy Tân');
  const [search, setSearch] = useState('');
  // The thousands are added as text, not calculated: "250" shows "= 250.000 đ". An empty fare
  // makes the expression an empty string, so no amount is left beside the label after clearing.
  return (
    <>
      <TextField
        label="Giá tối thiểu"
        aside={fare && `= ${fare}.000 đ`}
        inputMode="numeric"
        value={fare}
        onChangeText={setFare}
        onClear={() => setFare('')}
        clearLabel="Xoá giá tối thiểu"
      />
      <TextField
        label="Điểm đến (trống = mọi nơi)"
        aside={<Button look="plain" tone="accent" label="⇄ Đổi chiều" />}
        action={{label: '+ Thêm', onPress: nothing}}
        value={place}
        onChangeText={setPlace}
      />
      <TextField
        hidesLabel
        label="Mật khẩu"
        placeholder="Mật khẩu"
        secureTextEntry
        action={{icon: EyeIcon, label: 'Hiện mật khẩu', iconOnly: true, onPress: nothing}}
        value=""
        onChangeText={nothing}
      />
      <Card style={styles.padded}>
        <TextField bare multiline label="Nội dung cuốc cần bắn" value={text} onChangeText={setText} />
        <TextField bare icon={SearchIcon} label="Tìm nhóm để bắn" value={search} onChangeText={setSearch} />
      </Card>
    </>
  );
}

/**
 * WayEnds receives two finished fields as elements, so the texts and their setters stay here and
 * it needs to know nothing of them.
 */
function Ends() {
  const [from, setFrom] = useState('Vị trí hiện tại (GPS)');
  const [to, setTo] = useState('Hải Phòng');
  return (
    <WayEnds
      from={
        <TextField
          label="Điểm xuất phát (A)"
          value={from}
          onChangeText={setFrom}
          action={{icon: MapPinIcon, label: 'Vị trí GPS', onPress: nothing}}
        />
      }
      to={<TextField label="Điểm đến cuối (E)" value={to} onChangeText={setTo} />}
    />
  );
}

/**
 * The boxes have no content to give them a size, so the styles must: a 48-point circle, and a bar
 * at least 48 high that takes the rest of the row.
 */
function Loading() {
  return (
    <View style={styles.line}>
      <ShimmerBox style={styles.round} />
      <ShimmerBox style={styles.share} />
    </View>
  );
}

function Photos() {
  // One value says both whether the viewer is open and which photo it shows; undefined means
  // closed.
  const [index, setIndex] = useState<number>();
  // The check is against undefined because 0 is the first photo; a plain truth test would keep the
  // viewer shut when the button sets 0. Turning a page goes through setIndex, so the viewer
  // follows this state.
  return (
    <>
      <Button label="Mở bộ ảnh" onPress={() => setIndex(0)} />
      {index !== undefined && (
        <PhotoViewer
          title="Ảnh của Lan Điều Xe"
          photos={PHOTOS}
          album={{index, onTurn: setIndex}}
          onClose={() => setIndex(undefined)}
          closeLabel="Đóng trình xem ảnh"
        />
      )}
    </>
  );
}

/**
 * The names serve as keys and must not repeat. Five chips are meant to run wider than a phone
 * screen, so there is something to scroll.
 */
function SidewaysRow() {
  return (
    <VisibleScrollView horizontal inSheet contentContainerStyle={styles.line}>
      {['Lan Điều Xe', 'Tuấn Nội Bài', 'Kiên 7 Chỗ', 'Yến Xe Ghép', 'Hạnh Điều Phối'].map(name => (
        <Chip key={name} kind="action" label={`@${name}`} />
      ))}
    </VisibleScrollView>
  );
}

/**
 * An inverted list puts its first item at the bottom, so the data runs from the latest back: index
 * 0 is "Tin nhắn 12" and index 11 is "Tin nhắn 1". The fixed height of the window makes it scroll
 * by itself, and nestedScrollEnabled lets it do so on Android inside the page's own scroll view.
 */
function FromBelow() {
  return (
    <View style={styles.window}>
      <LongList
        inverted
        nestedScrollEnabled
        data={Array.from({length: 12}, (_, index) => `Tin nhắn ${12 - index}`)}
        renderItem={({item}) => <Txt>{item}</Txt>}
      />
    </View>
  );
}

/**
 * Drawn once, when the module loads. The differing proportions and the entry with no caption give
 * the viewer different cases to lay out.
 */
const PHOTOS = [
  {url: drawPhoto('peru', 600, 400), caption: 'Khách đứng cột 12, áo đỏ'},
  {url: drawPhoto('seagreen', 300, 900)},
  {url: drawPhoto('steelblue', 400, 400), caption: 'Hành lý'},
];

/**
 * The round style needs its radius at half its side, 24 of 48, to be a circle; change them
 * together. The share style is used by both the chips and the loading bar, so its minimum height
 * affects both.
 */
const styles = StyleSheet.create({
  flush: {paddingHorizontal: 0},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  boxes: {flexDirection: 'row', gap: SPACE.sm},
  wrap: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
  share: {flex: 1, minHeight: 48},
  padded: {gap: SPACE.sm, padding: SPACE.lg},
  window: {height: 160},
  round: {width: 48, height: 48, borderRadius: 24},
});
