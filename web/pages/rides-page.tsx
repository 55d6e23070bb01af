/*
 * Shows the rides screen with a set of sample offers that react to its buttons. Each sample text
 * is run through the app's own message processing to obtain a match, then its extra fields are
 * laid over the result to form a card. Cards and their statuses are held apart, joined by an id
 * made from the sample's position. The handlers change one or the other, or just show a toast, and
 * the list of accepted rides is derived from both. Words in the address choose which further props
 * the screen receives.
 */
import {useMemo, useState} from 'react';
import {buildVisualRouteFilter} from '../../src/core/filters/build-visual-route-filter';
import {processIncomingTripMessage} from '../../src/core/filters/evaluate-message';
import type {CorridorTripEvaluation} from '../../src/core/geo/corridor-trip';
import type {RideSourceMessage} from '../../src/core/ride-source';
import type {RideCard} from '../../src/ride/ride-card';
import type {RideStatus, RidesHandlers, RidesProps} from '../../src/screens/rides/props';
import {CanhMeScreen} from '../../src/screens/rides/rides-screen';
import {useOverlayToast} from '../../src/ui/toast';
import {scene, shows} from '../scene';
import {SampleScreen} from './sample-page';

const MINUTE = 60_000;
/**
 * Fixed when the module loads and also passed to the screen as its current time, so the cards'
 * ages stay as written however long the page is open.
 */
const startMs = Date.now();

/**
 * Only the text is required. Card fields given here replace the computed ones, and message
 * replaces single fields of the source message.
 */
interface Sample extends Partial<Omit<RideCard, 'message'>> {
  text: string;
  minutesAgo?: number;
  status?: RideStatus;
  message?: Partial<RideSourceMessage>;
}

/**
 * Encoding is needed because a bare # in the colours would start the fragment of the address and
 * cut the picture off.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="1200"><rect width="900" height="1200" fill="#6a7f8c"/><path d="M0 800 300 420 520 700 680 520 900 820V1200H0z" fill="#3d4f45"/><circle cx="680" cy="260" r="90" fill="#f3d48b"/></svg>',
)}`;

/**
 * The figures agree with one another: 12.3 km driven and 33.3 km left make 45.6, and 12.3 / 45.6
 * is about 0.27. Change them together, or pass other values in more, which is spread last.
 */
const onRoad = (more: Partial<CorridorTripEvaluation>): CorridorTripEvaluation => ({
  status: 'MATCHED',
  matched: true,
  suppressAutoAccept: false,
  reasonVi: '',
  vehicleKmAlongRoute: 12.3,
  vehicleRemainingKm: 33.3,
  vehicleProgressRatio: 0.27,
  vehicleOffRouteKm: 0.1,
  distanceAheadKm: 12.3,
  etaToPickupMinutes: 14,
  matchedPickupDisplay: 'Như Quỳnh, Văn Lâm, Hưng Yên',
  ...more,
});

/**
 * Used as the first sample, as the repeated card under many, and for the simulated ride.
 */
const AIRPORT_RIDE = {text: 'Nội Bài về Cầu Giấy 350k đón 8h30 0912345678'};

/**
 * Positions matter: the first entry becomes sample_0, and the statuses are keyed the same way. Two
 * entries, 40 and 50 minutes old, are pending and lie beyond the 15 minutes the screen is given
 * for expiry. The accepted and completed ones stand last.
 */
const SAMPLES: Sample[] = [
  AIRPORT_RIDE,
  {
    text: '@all cần xe đi ngay: khách T2 nội bài về ocean park 2, 2 khách 4 vali, 420k free phế',
    minutesAgo: 1,
    message: {isMention: true, groupName: 'Nhóm VIP Sân bay', senderName: 'Điều hành Hương'},
  },
  {
    text: 'Bắc Ninh -- Hà Nội 7h sáng mai 250k\nHà Nội -- Bắc Ninh 17h chiều 280k 0987654321\nTừ Sơn -- Nội Bài 5h sáng 300k',
    minutesAgo: 2,
    message: {groupName: 'Xe ghép Bắc Ninh - Hà Nội', senderName: 'Tuấn 79'},
    betterOfferDeltaVnd: 50_000,
    bestOfferGroupName: 'An Phú',
    crossGroupCount: 3,
    alsoInGroups: ['An Phú', 'Xe ghép miền Bắc'],
    bumpCount: 3,
  },
  {
    text: 'mỹ đình đi nội bài 6h sáng 1 khách 220k ai nhận được ib e',
    minutesAgo: 4,
    isVoiceNote: true,
    voiceUrl: 'https://localhost/voice.m4a',
    voiceDurationMs: 12_400,
    photoUrl: PHOTO,
    corridorMatch: onRoad({roadDetourKm: 1.4}),
  },
  {
    text: 'Gửi hàng Hải Dương về Mỹ Đình trước 15h 150k, hàng nhẹ khoảng 10 cân để cốp là được, anh em nào tiện đường thì ghé lấy giúp em với ạ, có người ra tận nơi trả tiền luôn, gọi em Lan 0356789012',
    minutesAgo: 6,
    message: {
      groupName: 'Hội lái xe ghép Hải Dương – Hà Nội – Sân bay Nội Bài uy tín giá tốt',
      senderName: 'Nguyễn Thị Phương Lan Điều Xe Hải Dương',
    },
    corridorMatch: onRoad({disambiguationAmbiguous: true, matchConfidence: 'low'}),
  },
  {text: 'Hà Đông đi Nội Bài 300k 9h', minutesAgo: 7, takenByOther: true, takenByName: 'Minh', senderBlocked: true},
  {text: 'Long Biên đi Hải Phòng 700k 10h bao vé', minutesAgo: 8, recalled: true},
  {text: 'Gia Lâm về Hưng Yên 1tr250 14h xe 7 chỗ', minutesAgo: 12, confirmedTaken: true, confirmedTakenByName: 'Hải'},
  {text: 'Cầu Giấy đi Nội Bài 250k 11h', minutesAgo: 40},
  {text: 'Hoàn Kiếm đi Hạ Long 1tr4 15h', minutesAgo: 50},
  {
    text: 'Nội Bài về Hoàn Kiếm 320k đi ngay 0912345678',
    minutesAgo: 12,
    status: 'ACCEPTED',
    sentAcceptMsgId: '1',
    sentAcceptCliMsgId: '2',
    replyMethod: 'ZALO_QUOTE',
  },
  {text: 'Thanh Xuân đi Nội Bài 280k 12h 0987654321', minutesAgo: 15, status: 'ACCEPTED'},
  {text: 'Đông Anh đi Hà Nội 200k 6h', minutesAgo: 200, status: 'COMPLETED'},
];

/**
 * The one filter every sample is matched against; a text it does not match cannot become a card.
 */
const everyRide = buildVisualRouteFilter({id: 'all'});

/**
 * Status is taken out so that it does not end up on the card, since the page keeps it in a map of
 * its own. The remaining extras are spread last, so a sample can turn isVoiceNote or senderBlocked
 * to true over the defaults.
 */
export function makeCard({text, minutesAgo = 0, status: _, message, ...more}: Sample, index: number): RideCard {
  const id = `sample_${index}`;
  // A sample of 2 minutes ago is dated 120,000 ms before startMs; without minutesAgo it is dated
  // at startMs itself.
  const atMs = startMs - minutesAgo * MINUTE;
  const source: RideSourceMessage = {
    id,
    dedupeKey: id,
    sourceKind: 'zalo-web',
    groupId: '7301840029175530861',
    groupName: 'Sân bay Nội Bài',
    senderId: '5120037640091200101',
    senderName: 'Lan',
    text,
    receivedAtMs: atMs,
    sentAtMs: atMs,
    ...message,
  };
  const {matches} = processIncomingTripMessage(source, [everyRide]);
  // The first match becomes the card's own, and phone numbers, seats and the parcel flag are read
  // from it alone. Further matches go to alternateMatches, a field that is left out entirely when
  // there are none.
  const [match, ...others] = matches;
  // Stops the page at once with the text in question, rather than leaving a sample silently
  // missing.
  if (!match) throw new Error(`No ride in "${text}"`);
  const {phoneNumbers, seatCount, isParcelOrDelivery} = match.segment;
  return {
    id,
    message: source,
    match,
    ...(others.length > 0 && {alternateMatches: others}),
    replyResult: null,
    spokenText: null,
    isVoiceNote: false,
    senderBlocked: false,
    phoneNumbers,
    seatCount,
    isParcelOrDelivery,
    ...more,
  };
}

/**
 * The rides tab with an offer in each of its states. In the address, `show` names what else there is to see:
 * `corridor`, `driven`, `gps`, `answer`, `paused`, `night`, `return`, `offline`, `ended`, `focus`, `none`, `welcome`, `many`.
 */
export function RidesPage() {
  const {showToast} = useOverlayToast();
  // Runs only on mount, so later changes made by the handlers are not overwritten by the samples.
  const [cards, setCards] = useState(() => {
    if (shows('none') || shows('welcome')) return [];
    // The 200 places share one sample object, which does no harm because makeCard builds a fresh
    // card for each. The index that map passes along becomes the id.
    return (shows('many') ? Array<Sample>(200).fill(AIRPORT_RIDE) : SAMPLES).map(makeCard);
  });
  // Samples without a status start as PENDING. A card added later has no entry here until a
  // handler puts one.
  const [cardStatuses, setStatuses] = useState<RidesProps['cardStatuses']>(
    () => new Map(SAMPLES.map(({status = 'PENDING'}, index) => [`sample_${index}`, status])),
  );
  const [isMonitoring, setMonitoring] = useState(!shows('off'));
  const [ttsEnabled, setTts] = useState(true);
  const [isAccepting, setAccepting] = useState(true);
  const [focusFullscreen, setFocus] = useState(shows('focus'));
  // Under paused the pause ends 5 minutes, or 300,000 ms, after startMs, which is the time the
  // screen takes for now.
  const [pauseUntilMs, setPause] = useState(shows('paused') ? startMs + 5 * MINUTE : null);

  const handlers = useMemo((): RidesHandlers => {
    // Copies the map, because React compares by reference and would miss a change made in place.
    // An id not yet in the map is simply added.
    const put = (id: string, status: RideStatus) => setStatuses(before => new Map(before).set(id, status));
    // Returns a handler that ignores its arguments, so it fits callbacks of differing signatures.
    const tell = (deed: string) => () => showToast(deed);
    return {
      onAcceptCard: ({id}) => put(id, 'ACCEPTED'),
      onUndoAcceptCard: ({id}) => put(id, 'PENDING'),
      onCompleteRide: ({id}) => put(id, 'COMPLETED'),
      // Cancelling marks the card and leaves its status alone. An accepted ride thus stays
      // ACCEPTED in the map but drops out of activeAcceptedRides, whose filter also checks the
      // mark.
      onRequestCancelCard: ({id}) =>
        setCards(before => before.map(card => (card.id === id ? {...card, cancelled: true} : card))),
      // Receives the bare id, unlike the neighbouring handlers, which receive the card.
      onDismissCard: id => put(id, 'DISMISSED'),
      onRestoreCard: ({id}) => put(id, 'PENDING'),
      onBlockSender: tell('Chặn người gửi'),
      onBlockGroup: tell('Tắt nhóm'),
      onReplayTts: tell('Đọc loa'),
      dialPhoneNumber: phone => showToast(`Gọi ${phone}`),
      onCopyPhone: phone => showToast(`Chép ${phone}`),
      onOpenFullRouteMaps: tell('Bản đồ cả tuyến'),
      onOpenMaps: query => showToast(`Bản đồ: ${query}`),
      onPlayVoiceNote: tell('Nghe tin thoại'),
      onStopVoiceNote: tell('Dừng tin thoại'),
      onOpenDmWithPoster: tell('Nhắn riêng'),
      onOpenGroupThread: tell('Mở nhóm'),
      onForwardCard: tell('Bắn cuốc'),
      onToggleTts: () => setTts(on => !on),
      onToggleMonitoring: () => setMonitoring(on => !on),
      onSetPauseMinutes: setPause,
      onDisableQuietHours: tell('Tắt giờ nghỉ'),
      onRequestPostNotifications: tell('Xin quyền thông báo'),
      onOpenTtsSettings: tell('Cài giọng đọc'),
      // The current time serves as index, which keeps the new id apart from the small numbers of
      // the samples. The card is still dated at startMs, and goes to the top of the list.
      onTestSimulateRide: () => setCards(before => [makeCard(AIRPORT_RIDE, Date.now()), ...before]),
      onOpenDmAlert: tell('Trả lời tin riêng'),
      onDismissDmAlert: tell('Đóng tin riêng'),
      onAcceptReturnTrip: tell('Bật chiều về'),
      onDismissReturnTrip: tell('Bỏ gợi ý'),
      // One flag drives two props: the number of automatic filters switches between 2 and 0, and
      // restoring them is offered only at 0.
      onToggleQuickAutoAccept: () => setAccepting(on => !on),
      onToggleFocusFullscreen: () => setFocus(on => !on),
      onOpenHistory: tell('Lịch sử cuốc'),
      onOpenZaloConnect: tell('Nối Zalo'),
      onOpenZaloGroups: tell('Nhóm Zalo'),
      onOpenFilters: tell('Bộ lọc'),
      onCreateFirstFilter: tell('Tuyến đầu tiên'),
      onStopCorridor: tell('Dừng tuyến'),
      onResumeCorridor: tell('Chạy tiếp'),
      onEditCorridor: tell('Sửa tuyến'),
      onEnsureSmartCorridorGps: tell('Xin quyền vị trí'),
      onOpenLocationSettings: tell('Bật GPS'),
    };
  }, [showToast]);

  // The accepted rides are computed by a hook inside the markup, so no early return may be placed
  // before this point. The gps word shows the corridor and also withdraws the location permission.
  // A scale that is absent, zero or not a number becomes 1.
  return (
    <SampleScreen>
      <CanhMeScreen
        cards={cards}
        cardStatuses={cardStatuses}
        pinnedCardIds={NONE}
        activeAcceptedRides={useMemo(
          () => cards.filter(({id, cancelled}) => cardStatuses.get(id) === 'ACCEPTED' && !cancelled),
          [cards, cardStatuses],
        )}
        dailyStats={STATS}
        nowTickMs={startMs}
        playingVoiceId={null}
        groupAvatarsById={NO_AVATARS}
        groupAvatarsByName={NO_AVATARS}
        isMonitoring={isMonitoring}
        isDeviceOnline={!shows('offline')}
        zaloDirectConnected={!shows('welcome') && !shows('ended')}
        zaloLoginEnd={shows('ended') ? LOGIN_END : undefined}
        zaloDirectReconnecting={false}
        postNotificationsGranted
        ttsVietnameseAvailable
        ttsEnabled={ttsEnabled}
        activeRouteCount={3}
        activeGroupCount={12}
        activeAutoAcceptCount={isAccepting ? 2 : 0}
        canRestoreAutoAccept={!isAccepting}
        pauseUntilMs={pauseUntilMs}
        quietHoursActive={shows('night')}
        recentDmAlert={shows('answer') ? ANSWER : null}
        returnTripSuggestion={shows('return') ? RETURN_TRIP : null}
        textScale={Number(scene().get('scale')) || 1}
        cardExpireMinutes={15}
        swipeRightToAccept
        swapCardActionButtons={shows('swapped')}
        focusFullscreen={focusFullscreen}
        liveCorridor={shows('corridor') || shows('gps') ? CORRIDOR : null}
        drivenRoad={shows('driven') ? CORRIDOR.corridor : null}
        locationPermissionGranted={!shows('gps')}
        locationServiceEnabled
        gpsRunning
        handlers={handlers}
      />
    </SampleScreen>
  );
}

/**
 * This and the constants below live outside the component, so the screen gets the same reference
 * on each render and anything memoised on them is kept.
 */
const NONE: string[] = [];
const NO_AVATARS = new Map<string, string>();
/**
 * A fixed figure: accepting a sample ride does not raise it.
 */
const STATS = {acceptedToday: 3};
const LOGIN_END = 'Tài khoản Zalo vừa mở ở nơi khác hoặc bị đăng xuất — vui lòng quét lại mã QR.';
const ANSWER = {msgId: '1', threadId: '1', senderName: 'Lan Điều Xe', text: 'ok em đi đi anh', timestampMs: 0};
const RETURN_TRIP = {label: 'Bật canh chiều về Cầu Giấy → Nội Bài'};
/**
 * The distances add up: 12.3 km travelled and 91.9 km remaining make the total of 104.2, which is
 * stated in both places and should stay equal. The inner corridor also serves alone as the driven
 * road.
 */
const CORRIDOR = {
  corridor: {originName: 'Vị trí hiện tại', destName: 'Hải Phòng', totalKm: 104.2},
  maxCorridorWidthKm: 5,
  progress: {traveledKm: 12.3, remainingKm: 91.9, totalKm: 104.2},
};
