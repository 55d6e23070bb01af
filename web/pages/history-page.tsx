/*
 * Renders a working ride history on made-up rides, so the modal can be seen and used with no
 * stored data. The scene picks a list of short samples, which makeHistory fills out into records
 * and passes through the store's sanitizer. The result goes into the page's state once. From then
 * on the modal reports edits and deletions through the handlers, which run the store's own update
 * and delete functions on that state. Calling, copying and opening chats end in a toast.
 */
import {useMemo, useState} from 'react';
import {View} from 'react-native';
import type {RideHistoryHandlers} from '../../src/screens/history/props';
import {RideHistoryModal} from '../../src/screens/history/ride-history-modal';
import {deleteRideHistoryItem, sanitizePersistedRideHistory, updateRideHistoryItem} from '../../src/store/ride-history';
import type {RideRecord} from '../../src/store/ride-record';
import {Button} from '../../src/ui/button';
import {useSafeInsets} from '../../src/ui/insets';
import {useTheme} from '../../src/ui/theme';
import {OverlayToastBanner, useOverlayToast} from '../../src/ui/toast';
import {shows} from '../scene';

/**
 * Read once when the module loads, so the sample times are counted back from one instant and their
 * spacing is exact.
 */
const startMs = Date.now();
const MINUTE = 60_000;

/**
 * The receive time is left out of the type because a sample gives its age in minutes, and
 * makeHistory turns that into receivedAtMs.
 */
type Sample = Partial<Omit<RideRecord, 'receivedAtMs'>> & {minutesAgo?: number};

/**
 * No entry sets minutesAgo, so place in the list decides age: the first ride is 0 minutes old, the
 * ninth 8. Putting a new one in the middle makes those after it a minute older.
 */
const RIDES: Sample[] = [
  {
    text: 'Nội Bài về Cầu Giấy 14h50, 2 khách 3 vali, giá 350k phế 30k 0912345678',
    priceVnd: 350_000,
    commissionVnd: 30_000,
    status: 'ACCEPTED',
    phoneNumbers: ['0912345678'],
  },
  {
    text: 'Mỹ Đình đi Nội Bài 12h trưa, 1 khách 2 vali, 280k free phế 0987654321',
    priceVnd: 280_000,
    isFreeCommission: true,
    status: 'COMPLETED',
    phoneNumbers: ['0987654321'],
  },
  {text: 'Bắc Ninh -- Hà Nội 15h 250k', priceVnd: 250_000, status: 'DISMISSED'},
  {
    text: 'Nội Bài về Hà Đông 18h 320k 0356789012',
    priceVnd: 320_000,
    status: 'ACCEPTED',
    recalled: true,
    phoneNumbers: ['0356789012'],
  },
  {text: 'Hà Nội đi Hải Phòng 19h bao xe 900k', priceVnd: 900_000, status: 'ACCEPTED', cancelled: true},
  {text: 'Cầu Giấy đi Nội Bài 5h sáng 230k', priceVnd: 230_000, confirmedTaken: true},
  {
    text: 'Gia Lâm đi Nội Bài 200k\nkhách đi 2 người\nđón tận nhà\ncó 3 vali to\nai nhận ib em gửi số khách',
    groupName: 'Hội lái xe ghép Hải Dương – Hà Nội – Sân bay Nội Bài uy tín giá tốt',
    senderName: 'Điều hành Minh Khai',
    priceVnd: 200_000,
    status: 'EXPIRED',
    note: 'Gọi trước 30 phút, khách quen của chị Hoa',
  },
  {text: 'cần xe Long Biên, ib', groupId: '', groupName: '', senderId: 'nls_1', senderName: ''},
  {text: 'Cuốc mẫu: Nội Bài về Cầu Giấy 350k', groupId: 'sim-group', senderId: 'sim_1', priceVnd: 350_000},
];

/**
 * The commission outweighs the price: 150,000 − 13,000,000 = −12,850,000. The status is added in
 * listSamples.
 */
const LOSS: Sample = {text: 'Nội Bài về Thái Bình 150k phế 12,5tr', priceVnd: 150_000, commissionVnd: 13_000_000};

/**
 * Ids come from the position, so they stay distinct even when the same sample object appears many
 * times. The ride is spread last, so a field it sets wins over the default group and sender. An
 * age of 0 would be kept, since ?? falls back to the index on null or undefined alone.
 */
const makeHistory = (samples: readonly Sample[]) =>
  sanitizePersistedRideHistory(
    samples.map(({minutesAgo, ...ride}, index) => ({
      id: `sample_${index}`,
      receivedAtMs: startMs - (minutesAgo ?? index) * MINUTE,
      groupId: '7301840029175530861',
      groupName: 'Sân bay Nội Bài',
      senderId: '5120037640091200101',
      senderName: 'Lan',
      ...ride,
    })),
  );

/**
 * The first scene that matches wins, in this order. For old rides the age starts at two days:
 * index 0 gives 2 × 1440 = 2880 minutes, index 8 gives 14,400, or ten days. For many, 50 copies of
 * 9 rides make 450, the last one 449 minutes old.
 */
function listSamples(): Sample[] {
  if (shows('none')) return [];
  if (shows('old')) return RIDES.map((ride, index) => ({...ride, minutesAgo: (index + 2) * 24 * 60}));
  if (shows('loss')) return [{...LOSS, status: 'ACCEPTED'}, ...RIDES];
  return shows('many') ? Array.from({length: 50}, () => RIDES).flat() : RIDES;
}

/**
 * The ride book with a ride in each of its states. In the address, `show` names what else there is to see:
 * `none`, `old` rides only, `many` rides, `loss` for a day that cost more than it brought.
 */
export function HistoryPage() {
  const {colors} = useTheme();
  const {top} = useSafeInsets();
  const {showToast} = useOverlayToast();
  // Passed as a function so the samples are built for the first render and not again on later
  // ones. Edits live in this state and are gone after a reload.
  const [history, setHistory] = useState(() => makeHistory(listSamples()));
  const [visible, setVisible] = useState(true);
  // The setters take the previous history as an argument, so the handlers needn't depend on
  // history and keep their identity until showToast changes. Reading history directly here would
  // leave them working on an outdated list.
  const handlers = useMemo(
    (): RideHistoryHandlers => ({
      onClose: () => setVisible(false),
      onUpdateItem: (id, patch) => setHistory(before => updateRideHistoryItem(before, id, patch)),
      onDeleteItem: id => setHistory(before => deleteRideHistoryItem(before, id)),
      onCallPhone: phone => showToast(`Gọi ${phone}`),
      onCopyPhone: phone => showToast(`Chép ${phone}`),
      onDmSender: (_, name) => showToast(`Nhắn riêng ${name}`),
      onOpenGroupThread: (_, name) => showToast(`Mở nhóm ${name}`),
    }),
    [showToast],
  );
  // The history is held above the modal, so closing and reopening it with the button keeps what
  // was edited or deleted.
  return (
    <View style={{flex: 1, padding: 16, paddingTop: top + 16, backgroundColor: colors.bg}}>
      <Button label="Mở lịch sử cuốc" onPress={() => setVisible(true)} />
      <RideHistoryModal visible={visible} history={history} cardExpireMinutes={15} handlers={handlers} />
      <OverlayToastBanner />
    </View>
  );
}
