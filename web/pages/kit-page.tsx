/*
 * Draws a single scrolling page with the app's controls in their various states, for looking at
 * and trying out. The page walks over a map from heading to sample component and wraps each one in
 * a labelled region. Samples take no props and keep their own state, so one can be added, moved or
 * removed without touching the others. What they share is the toast banner, mounted once by the
 * page and fed from the toast and overlay samples, and a sheet of layout styles at the bottom.
 * Samples from the neighbouring kit modules join through the same map.
 */
import {type ComponentType, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {toggle} from '../../src/base/toggle';
import {AppSwitch} from '../../src/ui/app-switch';
import {Avatar} from '../../src/ui/avatar';
import {Button, IconButton} from '../../src/ui/button';
import {Card} from '../../src/ui/card';
import {Chip} from '../../src/ui/chip';
import {type Question, useAsk} from '../../src/ui/dialog';
import {EmptyState} from '../../src/ui/empty-state';
import * as icons from '../../src/ui/icons';
import {
  BellIcon,
  BoltIcon,
  GroupsMiniIcon,
  HistoryIcon,
  MapPinIcon,
  PhoneIcon,
  SearchIcon,
  SendIcon,
  SpeakerIcon,
  UndoIcon,
} from '../../src/ui/icons';
import {useSafeInsets} from '../../src/ui/insets';
import {ListRow, SwitchRow} from '../../src/ui/list-row';
import {Notice} from '../../src/ui/notice';
import {SegmentedControl} from '../../src/ui/segmented-control';
import {Sheet} from '../../src/ui/sheet';
import {TabScreenHeader} from '../../src/ui/tab-screen-header';
import {TextField} from '../../src/ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../src/ui/theme';
import {OverlayToastBanner, type ToastTone, useOverlayToast} from '../../src/ui/toast';
import {useTransientMessage} from '../../src/ui/transient-message';
import {Txt} from '../../src/ui/txt';
import {VisibleScrollView} from '../../src/ui/visible-scroll-view';
import {FORM_SAMPLES} from './kit-forms';
import {ColouredRows, TickRows} from './kit-rows';
import {Sheets} from './kit-sheets';

/** Every control of the app in each of its states. A new one is one more entry here. */
const SAMPLES: Record<string, ComponentType> = {
  Chữ: Texts,
  'Đầu trang': Header,
  Nút: Buttons,
  'Lựa chọn': Chips,
  'Công tắc': Switches,
  'Phân đoạn': Segments,
  Hàng: Rows,
  'Hàng có màu': ColouredRows,
  'Hàng để chọn': TickRows,
  'Ô nhập': Fields,
  ...FORM_SAMPLES,
  'Dải thông báo': Notices,
  'Báo kết quả': Toasts,
  'Bảng và câu hỏi': Overlays,
  'Các kiểu bảng': Sheets,
  'Ảnh đại diện': Avatars,
  'Danh sách trống': Empty,
  'Thanh cuộn': Scrolling,
  'Biểu tượng': Icons,
};

/**
 * Object.entries keeps the order in which the map was written, so moving an entry moves its sample
 * on the page. The name is the React key, the region's accessible label and the visible heading at
 * once. It must be unique: a name that also occurs in FORM_SAMPLES would silently replace the
 * earlier entry.
 */
export function KitPage() {
  const styles = useStyles();
  // The top and side insets pad the whole page. The bottom one goes into the scroll content, so
  // samples can run to the screen's edge while the last one can still be scrolled clear of it.
  const {top, bottom, left, right} = useSafeInsets();
  // The banner comes after the scroll view, as a sibling, so it doesn't scroll away with the
  // samples.
  return (
    <View style={[styles.page, {paddingTop: top, paddingLeft: left, paddingRight: right}]}>
      <TabScreenHeader
        title="Bộ giao diện"
        titleSuffix={<View style={styles.dot} />}
        subtitle="Mọi nút, mọi trạng thái"
        right={
          <>
            <IconButton icon={HistoryIcon} label="Mở lịch sử cuốc" />
            <IconButton icon={SpeakerIcon} label="Tắt loa đọc cuốc" tone="accent" />
          </>
        }
      />
      <VisibleScrollView contentContainerStyle={[styles.samples, {paddingBottom: bottom + SPACE.xl}]}>
        {Object.entries(SAMPLES).map(([name, Sample]) => (
          <View key={name} role="region" aria-label={name} style={styles.sample}>
            <Txt kind="tag" tone="accent" role="heading">
              {name}
            </Txt>
            <Sample />
          </View>
        ))}
      </VisibleScrollView>
      <OverlayToastBanner />
    </View>
  );
}

/**
 * Longer than a phone's width at ordinary text sizes. Samples pass it where a control has to wrap
 * or cut its text, so shortening it would take away what they test.
 */
const LONG = 'Đón khách ở ga quốc tế sân bay Nội Bài rồi về thẳng trung tâm thành phố Bắc Ninh';
/**
 * Makes a row or button pressable without any effect. Leaving the handler out is a different case,
 * shown on its own in the rows below.
 */
const nothing = () => {};

/**
 * Goes through the text kinds, then the tones. The same long text is limited to one line to show
 * how it is cut, and a scale of 1.3 shows the size a driver can choose. The tones are listed with
 * as const, since as plain strings they would not fit the tone prop's type. A new tone has to be
 * added to that list by hand.
 */
function Texts() {
  return (
    <>
      <Txt kind="title">Nội Bài → Cầu Giấy</Txt>
      <Txt kind="label">Nhóm Xe ghép Bắc Ninh</Txt>
      <Txt>Đọc được ở tầm tay với, dưới nắng cũng như trong đêm.</Txt>
      <Txt kind="note" tone="soft">
        Chú thích, cỡ chữ nhỏ nhất
      </Txt>
      <Txt kind="cardPrice" tone="good">
        1,25tr
      </Txt>
      <Txt kind="cardText">Nội Bài về Cầu Giấy đón 8h30</Txt>
      <Txt kind="cardText" scale={1.3}>
        Cỡ chữ tài xế tự chọn
      </Txt>
      <Txt kind="sum" tone="fare">
        600k
      </Txt>
      <View style={layout.wrap}>
        <Txt kind="speed">48</Txt>
        <Txt kind="next">526m</Txt>
        <Txt kind="emoji">👍</Txt>
        <Txt kind="tab" tone="quiet">
          Tin nhắn
        </Txt>
      </View>
      <Txt lines={1}>{LONG}</Txt>
      <View style={layout.wrap}>
        {(['plain', 'soft', 'quiet', 'accent', 'good', 'bad', 'warning'] as const).map(tone => (
          <Txt key={tone} kind="tag" tone={tone}>
            {tone}
          </Txt>
        ))}
      </View>
    </>
  );
}

/**
 * Both title and subtitle are too long, with a button on the right competing for the same width.
 */
function Header() {
  return <TabScreenHeader title={LONG} subtitle={LONG} right={<IconButton icon={SearchIcon} label="Tìm nhóm" />} />;
}

/**
 * Buttons here have no handler, as the look is the point. Those in a line share its width equally
 * through flex: 1, so busy, disabled and ordinary ones can be compared at the same size. Those in
 * a wrapping row keep their natural width. The icon button's count is text, and its label repeats
 * the number in words for screen readers.
 */
function Buttons() {
  return (
    <>
      <Button big look="primary" label="Nhận chuyến" icon={BoltIcon} />
      <View style={layout.line}>
        <Button look="good" label="Gọi khách" icon={PhoneIcon} style={layout.share} />
        <Button look="danger" label="Hoàn tác" icon={UndoIcon} style={layout.share} />
      </View>
      <View style={layout.line}>
        <Button label="Để sau" style={layout.share} />
        <Button look="primary" label="Đang gửi" busy style={layout.share} />
      </View>
      <View style={layout.line}>
        <Button look="primary" label="Đã đóng" disabled style={layout.share} />
        <Button look="good" label="Đang gọi" busy style={layout.share} />
        <Button look="done" label="Xong" disabled style={layout.share} />
      </View>
      <Button look="primary" icon={MapPinIcon} label={LONG} />
      <View style={layout.wrap}>
        <Button small icon={MapPinIcon} label="Dẫn đường tới điểm này" />
        <Button small look="good" icon={PhoneIcon} label="Gọi" />
        <Button small label="Dịch thoại" busy />
      </View>
      <View style={[layout.wrap, layout.words]}>
        <Button look="plain" icon={HistoryIcon} label="Cấu hình" />
        <Button look="plain" tone="accent" label="Chọn tất cả" />
        <Button look="plain" tone="bad" label="Bỏ chọn hết" />
        <Button look="plain" label="Chép SĐT" disabled />
      </View>
      <View style={layout.wrap}>
        <IconButton icon={SearchIcon} label="Tìm cuốc" />
        <IconButton icon={BellIcon} label="Bật chuông" tone="accent" />
        <IconButton icon={HistoryIcon} label="Lịch sử, 7 cuốc" tone="accent" count="7" />
        <IconButton icon={PhoneIcon} label="Gọi" disabled />
        <IconButton bare icon={SearchIcon} label="Tìm trong nhóm" />
        <IconButton look="primary" icon={SendIcon} label="Gửi" />
      </View>
    </>
  );
}

function Chips() {
  // One string, because days exclude each other: choosing a day replaces the last one, and
  // pressing the chosen day again changes nothing.
  const [when, setWhen] = useState('Hôm nay');
  // A list, because several seat sizes may be chosen together. Each press hands the list and the
  // pressed size to toggle and stores what it returns.
  const [seats, setSeats] = useState(['4 chỗ']);
  // The group of days is marked as a radiogroup to match its one-of-many choice; the seat chips
  // are not, being independent. The last chip has no handler and shows a long label in the chosen
  // look.
  return (
    <>
      <View role="radiogroup" aria-label="Ngày" style={layout.wrap}>
        {['Hôm nay', 'Ngày mai', 'Cả tuần'].map(day => (
          <Chip key={day} label={day} chosen={day === when} onPress={() => setWhen(day)} />
        ))}
      </View>
      <View style={layout.wrap}>
        {['4 chỗ', '7 chỗ', '16 chỗ'].map(seat => (
          <Chip
            key={seat}
            kind="many"
            label={seat}
            chosen={seats.includes(seat)}
            onPress={() => setSeats(toggle(seats, seat))}
          />
        ))}
        <Chip kind="action" label="+ Thêm điểm" />
      </View>
      <Chip label={LONG} chosen />
    </>
  );
}

function Switches() {
  // Shared by three switches: the first row, the second with its success tone, and the separate
  // one at the end. Flipping one flips them together, which shows the tones in the same state side
  // by side.
  const [on, setOn] = useState(true);
  // The other rows have a fixed value and an empty handler, so they stay off or on as written. The
  // standalone switch has no title next to it, hence its own accessibility label.
  return (
    <Card>
      <SwitchRow
        icon={SpeakerIcon}
        title="Đọc cuốc"
        line="Đọc to từng cuốc hợp tuyến"
        value={on}
        onValueChange={setOn}
      />
      <SwitchRow title="Canh cuốc" tone="success" value={on} onValueChange={setOn} />
      <SwitchRow title="Bỏ qua tin gửi hàng" value={false} onValueChange={nothing} />
      <SwitchRow title="Tự nhận cuốc" line="Cần nối Zalo trước" value disabled onValueChange={nothing} />
      <SwitchRow title={LONG} line={LONG} value onValueChange={nothing} />
      <View style={layout.alone}>
        <AppSwitch accessibilityLabel="Công tắc rời" value={on} onValueChange={setOn} />
      </View>
    </Card>
  );
}

/**
 * The two controls keep separate keys, and each start value must be one of its own options. The
 * badges cover a small number, a two-digit one, null and none given. Where a badge alone would
 * read poorly aloud, the option brings its own accessibility label.
 */
function Segments() {
  const [feed, setFeed] = useState('waiting');
  const [period, setPeriod] = useState('day');
  return (
    <>
      <SegmentedControl
        value={feed}
        onChange={setFeed}
        options={[
          {key: 'waiting', label: 'Đang chờ', badge: 3},
          {key: 'accepted', label: 'Đã nhận', badge: 12, accessibilityLabel: 'Đã nhận, 12 cuốc'},
        ]}
      />
      <SegmentedControl
        value={period}
        onChange={setPeriod}
        options={[
          {key: 'day', label: 'Hôm nay'},
          {key: 'week', label: '7 ngày', badge: null},
          {key: 'month', label: 'Tháng này'},
          {key: 'all', label: 'Tất cả các cuốc'},
        ]}
      />
    </>
  );
}

/**
 * The first card varies what a row may carry: with and without a handler, disabled, and an icon
 * given either as a component or as a ready element such as an avatar. The last row there doubles
 * the long text to force its second line to overflow. The second card is a single choice by name,
 * so the names have to differ.
 */
function Rows() {
  const [group, setGroup] = useState('Xe ghép Bắc Ninh');
  return (
    <>
      <Card>
        <ListRow
          icon={MapPinIcon}
          title="Nội Bài → Cầu Giấy"
          line="Từ 300k · 4 chỗ"
          right={<Txt tone="soft">Đang bật</Txt>}
          onPress={nothing}
        />
        <ListRow icon={GroupsMiniIcon} title="Nhóm đang canh" right={<Txt kind="label">12</Txt>} />
        <ListRow
          icon={HistoryIcon}
          title="Tải lại tin nhắn"
          line="Đang tải lại tin nhắn..."
          disabled
          onPress={nothing}
        />
        <ListRow icon={<Avatar name="Nguyễn Văn An" />} title={LONG} line={LONG + LONG} onPress={nothing} />
      </Card>
      <Card role="radiogroup" aria-label="Nhóm">
        {['Xe ghép Bắc Ninh', 'Sân bay Nội Bài'].map(name => (
          <ListRow
            key={name}
            icon={<Avatar name={name} />}
            title={name}
            chosen={name === group}
            onPress={() => setGroup(name)}
          />
        ))}
      </Card>
    </>
  );
}

/**
 * The fields are controlled, so the text changes when the state does. The clear buttons work by
 * setting the state to an empty string. The last field has a constant value and empty handlers, so
 * it keeps its long text whatever is typed or cleared.
 */
function Fields() {
  const [route, setRoute] = useState('');
  const [search, setSearch] = useState('bắc ninh');
  const [reply, setReply] = useState('Em nhận cuốc này ạ');
  return (
    <>
      <TextField
        icon={SearchIcon}
        label="Tìm tên nhóm"
        value={search}
        onChangeText={setSearch}
        onClear={() => setSearch('')}
        clearLabel="Xoá từ khoá tìm kiếm"
      />
      <TextField label="Tên tuyến" placeholder="Nội Bài → Cầu Giấy" value={route} onChangeText={setRoute} />
      <TextField
        label="Câu trả lời"
        multiline
        value={reply}
        onChangeText={setReply}
        onClear={() => setReply('')}
        clearLabel="Xoá câu trả lời"
      />
      <TextField label="Điểm đón" value={LONG} onChangeText={nothing} onClear={nothing} clearLabel="Xoá điểm đón" />
    </>
  );
}

function Notices() {
  // Wraps one label into the list a notice expects. Pressing it has no effect.
  const action = (label: string) => [{label, onPress: nothing}];
  return (
    <>
      <Notice text="Chưa liên kết Zalo QR" actions={action('Nối ngay')} />
      <Notice tone="quiet" text="Giờ nghỉ đêm · Đã tạm im loa" actions={action('Tắt')} />
      <Notice
        tone="good"
        text="Bật canh chiều về Nội Bài → Bắc Ninh?"
        actions={action('Bật')}
        onClose={nothing}
        closeLabel="Đóng gợi ý chiều về"
      />
      <Notice
        tone="warning"
        text="Điện thoại đang tắt GPS — hãy bật định vị để tiếp tục lọc cuốc theo tuyến."
        actions={action('Bật GPS')}
      />
      <Notice tone="bad" text="Phiên Zalo đã hết hạn." onClose={nothing} />
      <Notice tone="quiet" text="Đang nối lại với Zalo..." />
    </>
  );
}

/**
 * Two ways of reporting a result: showToast puts it in the page's shared banner, while showMessage
 * gives a text that this sample draws itself, right under the button.
 */
function Toasts() {
  const {showToast} = useOverlayToast();
  const {message, showMessage} = useTransientMessage();
  // The tone is optional in the tuple. Where it is left out, destructuring gives undefined and
  // showToast is called as if with no tone, so the choice is left to it.
  const toasts: [label: string, text: string, tone?: ToastTone][] = [
    ['Xong', '✓ Đã nhận chuyến Nội Bài → Cầu Giấy.'],
    ['Cảnh báo', 'Cuốc này vừa có tài xế khác nhận.', 'warning'],
    ['Lỗi', 'Không có kết nối mạng, vui lòng kiểm tra sóng 4G hoặc Wi-Fi rồi thử lại.'],
  ];
  // The short message is drawn while it is non-empty and takes no room otherwise. Labels double as
  // keys, so they must differ.
  return (
    <>
      <View style={layout.line}>
        {toasts.map(([label, text, tone]) => (
          <Button key={label} label={label} onPress={() => showToast(text, tone)} style={layout.share} />
        ))}
      </View>
      <Button label="Báo tại chỗ" onPress={() => showMessage('Đã lưu vào máy.')} />
      {message && <Txt tone="good">{message}</Txt>}
    </>
  );
}

function Overlays() {
  const ask = useAsk();
  const {showToast} = useOverlayToast();
  const [sheet, setSheet] = useState(false);
  // undefined means nothing has been answered yet and keeps the line hidden. null is a possible
  // answer and must be told apart from it, so the check below compares with undefined and String()
  // prints "null" instead of nothing.
  const [answer, setAnswer] = useState<number | null>();
  // Kept here and not inside the sheet's content, so a note typed in the sheet is still there
  // after closing and reopening it.
  const [note, setNote] = useState('');
  // Returns a press handler; the question is asked on the press, not while rendering. The answer
  // arrives later through the promise, and void marks that nobody waits for it.
  const put = (question: Question) => () => void ask(question).then(setAnswer);
  // One handler used twice: by the button on the page and by the one in the sheet's footer. The
  // second shows a question asked while a sheet is already open. The answer goes to the same state
  // either way.
  const leave = put({
    title: 'Đăng xuất tài khoản Zalo?',
    message: 'Bạn sẽ cần quét lại mã QR để kết nối lại Zalo trực tiếp.',
    buttons: [{label: 'Huỷ'}, {label: 'Đăng xuất', look: 'danger'}],
  });
  // The sheet is mounted only while its flag is true, and onClose has to clear that flag or it
  // would stay. Saving shows a toast and leaves the sheet open, so the toast can be seen together
  // with it. The second question sets dismissable to false, in contrast to the first, which leaves
  // it out. The four rows at the end make the content long enough to test scrolling under the
  // footer.
  return (
    <>
      <View style={layout.line}>
        <Button label="Mở bảng" onPress={() => setSheet(true)} style={layout.share} />
        <Button label="Hỏi" onPress={leave} style={layout.share} />
      </View>
      <Button
        label="Hỏi điều phải trả lời"
        onPress={put({
          title: 'Cho phép Pelmor dùng vị trí?',
          message: 'Vị trí giúp lọc cuốc theo đúng tuyến đang chạy. Pelmor không gửi vị trí cho ai khác.',
          buttons: [{label: 'Để sau'}, {label: 'Chỉ khi mở ứng dụng'}, {label: 'Luôn cho phép'}],
          dismissable: false,
        })}
      />
      {answer !== undefined && <Txt>Trả lời: {String(answer)}</Txt>}
      {sheet && (
        <Sheet
          title="Cấu hình nhóm"
          onClose={() => setSheet(false)}
          closeLabel="Đóng cấu hình nhóm"
          footer={
            <>
              <Button label="Đăng xuất" onPress={leave} style={layout.share} />
              <Button
                look="primary"
                label="Lưu"
                onPress={() => showToast('✓ Đã lưu cấu hình nhóm.')}
                style={layout.share}
              />
            </>
          }
        >
          <SwitchRow title="Nhóm VIP" line="Cuốc của nhóm này luôn được đọc trước" value onValueChange={nothing} />
          <SwitchRow title="Ghim lên đầu" value={false} onValueChange={nothing} />
          <View style={layout.padded}>
            <TextField label="Ghi chú" value={note} onChangeText={setNote} />
            <View style={layout.wrap}>
              <Chip label="Trả lời ngay" chosen />
              <Chip label="Sau 60 giây" />
            </View>
          </View>
          {['Tải lại tin nhắn', 'Chặn nhóm', 'Mở phòng chat nhóm này', 'Sao chép tên nhóm'].map(title => (
            <ListRow key={title} title={title} onPress={nothing} />
          ))}
        </Sheet>
      )}
    </>
  );
}

/**
 * Names that are awkward to shorten: one with an underscore and digits, one of three words, a
 * single word, and one without any letter, which comes with whenEmpty as its substitute. The last
 * passes a photo url along with the name. Sizes are 36, 64 or left to the default.
 */
function Avatars() {
  return (
    <View style={layout.wrap}>
      <Avatar name="tài_xế 79" size={36} />
      <Avatar name="Nguyễn Văn An" />
      <Avatar name="Minh" size={64} />
      <Avatar name="***" whenEmpty="QV" />
      <Avatar name="Ảnh Hỏng" url="https://localhost/photo.jpg" />
    </View>
  );
}

/**
 * The action is a list with one entry, of the same shape as a notice's actions.
 */
function Empty() {
  return (
    <EmptyState
      title="Chưa nhận cuốc nào"
      line="Cuốc đã chốt sẽ tự động lưu lại ngay tại đây."
      actions={[{label: 'Xem cuốc đang chờ', onPress: nothing}]}
    />
  );
}

/**
 * Twelve lines in a window 160 high leave something to scroll. The index starts at 0, so the text
 * adds one and runs from 1 to 12. Using the index as key is fine because the list never changes
 * order.
 */
function Scrolling() {
  return (
    <View style={layout.window}>
      <VisibleScrollView nestedScrollEnabled>
        {Array.from({length: 12}, (_, index) => (
          <Txt key={String(index)}>Cuốc số {index + 1}</Txt>
        ))}
      </VisibleScrollView>
    </View>
  );
}

/**
 * Goes over whatever the icons module exports, so a new icon shows up here without being listed.
 * The price is that each export must be a component taking size and color; a helper or constant
 * exported there would be rendered as one too. The caption drops the ending and nothing else:
 * "GroupsMiniIcon" becomes "GroupsMini".
 */
function Icons() {
  const {colors} = useTheme();
  return (
    <View style={layout.wrap}>
      {Object.entries(icons).map(([name, Icon]) => (
        <View key={name} style={layout.icon}>
          <Icon size={24} color={colors.textPrimary} />
          <Txt kind="note" tone="soft" lines={1}>
            {name.replace(/Icon$/, '')}
          </Txt>
        </View>
      ))}
    </View>
  );
}

/**
 * Only the styles of the page itself depend on the theme's colours, so they come from a hook and
 * must be read inside a component.
 */
const useStyles = themed(colors => ({
  page: {flex: 1, backgroundColor: colors.bg},
  dot: {width: 8, height: 8, borderRadius: RADIUS.pill, backgroundColor: colors.emerald},
  samples: {gap: 28, padding: SPACE.lg},
  sample: {gap: SPACE.md},
}));

/**
 * Free of colours, so it can be built once and used by the samples without a hook. The share style
 * works inside a row, where flex: 1 divides the width. The window style's fixed height is what
 * makes the scrolling sample overflow.
 */
const layout = StyleSheet.create({
  line: {flexDirection: 'row', gap: SPACE.md},
  wrap: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
  share: {flex: 1},
  words: {columnGap: SPACE.lg, rowGap: SPACE.md},
  alone: {alignItems: 'flex-end', paddingRight: SPACE.lg},
  padded: {gap: SPACE.md, padding: SPACE.lg},
  window: {height: 160},
  icon: {width: 100, alignItems: 'center', gap: SPACE.xs, paddingVertical: SPACE.sm},
});
