/*
 * Shows one ride in full in a sheet: its head, message, photo, voice note and a grid of actions
 * that scroll, above a footer that stays put. The stored card and the selected trip are merged
 * once at the top, and both versions are passed down. The merged card serves the route, the fare,
 * the phone and the actions on a trip; the stored one serves the text, the photo, the state and
 * the blocking. Actions that lead elsewhere close the sheet first, whereas blocking closes it only
 * after it has been confirmed.
 */
import {type ComponentType, useRef, useState} from 'react';
import {Image, type ScrollView, View} from 'react-native';
import {normalizeDoubleHyphenToEnDash} from '../../model/dictation-text';
import {describeDeparture} from '../../model/rides/departure';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {isCancelled, isConfirmedTaken, isPassedOn, isTakenByOther, lastSeenAtMs, phoneOf} from '../../ride/ride-state';
import {Button} from '../../ui/button';
import {withHaptic} from '../../ui/haptics';
import {
  AlertTriangleIcon,
  ChatIcon,
  CopyIcon,
  ExpandIcon,
  ExternalLinkIcon,
  type IconProps,
  NavigationIcon,
  PhoneIcon,
  ShareForwardIcon,
  SpeakerIcon,
} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Sheet} from '../../ui/sheet';
import {ink, RADIUS, SPACE, type Tone, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {Age} from './age';
import {buildDetailExtraTags} from './detail-tags';
import {Fare} from './fare';
import {NextStepButton} from './next-step-button';
import type {RideStatus, RidesProps} from './props';
import type {RideActions} from './ride-actions';
import {describeDistance, formatPhone, joinFacts, nameOfGroup, resolveEffectiveCard} from './ride-facts';
import {TripChoice} from './trip-choice';
import {VoiceButton} from './voice-button';

interface RideSheetProps extends Pick<RidesProps, 'textScale' | 'playingVoiceId'> {
  /** With the first trip of its message, whichever the driver has chosen. */
  stored: RideCard;
  selectedIdx: number;
  status: RideStatus;
  actions: RideActions;
  onChooseTrip: (card: RideCard, trip: number) => void;
  openPhotoViewer: (photoUrl: string) => void;
  onClose: () => void;
}

/** One ride in full, with everything that can be done with it. */
export function RideSheet(props: RideSheetProps) {
  const {stored, selectedIdx, textScale, playingVoiceId, actions, onClose} = props;
  const styles = useStyles();
  // Worked out anew on each render, so title, tags, fare and footer follow together when another
  // trip is chosen.
  const card = resolveEffectiveCard(stored, selectedIdx);
  const {title} = resolveMatchHeadline(card.match);
  const tags = buildDetailExtraTags(card);
  // Held here because the scroll view belongs to this component while the part that grows, the
  // block choice, opens inside Deeds.
  const scroller = useRef<ScrollView>(null);
  // The sheet's own head and scrolling are turned off, as Head and VisibleScrollView take their
  // place; the title is still handed over. The message is struck through only when the sender
  // recalled it, not when the ride was cancelled.
  return (
    <Sheet
      hasHead={false}
      scrolls={false}
      title={title}
      onClose={onClose}
      closeLabel="Đóng chi tiết cuốc"
      footer={<Footer {...props} card={card} />}
    >
      <VisibleScrollView inSheet ref={scroller} contentContainerStyle={styles.content}>
        <Head {...props} card={card} title={title} />
        {tags.length > 0 && (
          <Txt kind="tag" tone="accent" lines={2}>
            {tags.join(' · ')}
          </Txt>
        )}
        <TripChoice card={stored} selectedIdx={selectedIdx} onChooseTrip={props.onChooseTrip} margin={SPACE.lg} />
        <View style={styles.message}>
          <Txt scale={textScale} tone={stored.recalled ? 'quiet' : 'plain'} style={stored.recalled && styles.struck}>
            {normalizeDoubleHyphenToEnDash(stored.message.text)}
          </Txt>
        </View>
        <Photo {...props} />
        <VoiceButton tellsLength card={stored} playingVoiceId={playingVoiceId} actions={actions} />
        <Deeds {...props} card={card} onGrow={() => scroller.current?.scrollToEnd()} />
      </VisibleScrollView>
    </Sheet>
  );
}

/**
 * Carries both versions of the ride. A part that acts on the trip takes card, one that concerns
 * the whole message takes stored.
 */
interface ChosenProps extends RideSheetProps {
  /** With the chosen trip. */
  card: RideCard;
}

function Head({stored, card, status, title}: ChosenProps & {title: string}) {
  const styles = useStyles();
  const {groupName, senderName} = stored.message;
  const {segment} = card.match;
  // Asks for the departure directly and not through describeHour, so a ride that leaves at once
  // has no hour in this line.
  const departure = describeDeparture(segment, stored.message.receivedAtMs);
  // An empty group or sender name renders as nothing, together with its dot. The departure is put
  // in lower case because it follows "Đón": "Ngày mai" becomes "Đón ngày mai".
  return (
    <>
      <View style={styles.head}>
        <View style={styles.title}>
          <Txt kind="route" role="heading" lines={2}>
            {title}
          </Txt>
          <Txt kind="note" tone="soft" lines={2}>
            <Age sinceMs={lastSeenAtMs(stored)} />
            {[groupName, senderName].map(name => name && ` · ${name}`)}
          </Txt>
        </View>
        <Fare trip={segment} />
      </View>
      <Txt kind="label" lines={2} style={styles.figures}>
        {joinFacts(
          departure && `Đón ${departure.toLowerCase()}`,
          describeDistance(segment),
          describeState(stored, status),
        )}
      </Txt>
    </>
  );
}

/**
 * The first match wins, and the order matters. What became of the message or the ride comes before
 * the driver's own progress, so a completed ride whose message was recalled is told as recalled.
 * The last line catches what is left, so there is always a text.
 */
function describeState(card: RideCard, status: RideStatus): string {
  if (card.recalled) return 'Tin đã bị người gửi thu hồi';
  if (isCancelled(card)) return 'Cuốc đã bị huỷ';
  if (card.acceptUndone) return 'Đã thu hồi nhận cuốc';
  // The name is optional; joinFacts drops it along with its dot when it is missing.
  if (isConfirmedTaken(card)) return joinFacts('Đã chốt', card.confirmedTakenByName);
  if (isPassedOn(card)) return joinFacts('Đã chốt', card.takenByName);
  if (isTakenByOther(card)) return card.takenByName ? `Đang có người hỏi · ${card.takenByName}` : 'Đã có người nhận';
  if (card.senderBlocked) return 'Người gửi đang bị chặn';
  if (status === 'COMPLETED') return 'Đã hoàn thành chuyến';
  // Comes before the recorded result, so a reply by quote is told as such whichever outcome stands
  // in replyResult.
  if (card.replyMethod === 'ZALO_QUOTE') return REPLIES.QUOTE_REPLY_SENT;
  // The outcome is used as a key, so each outcome that can be recorded needs its entry in REPLIES.
  if (card.replyResult) return REPLIES[card.replyResult.outcome];
  // Reached only when no reply is on record: an accepted ride was then merely marked, and any
  // other status reads as still waiting.
  return status === 'ACCEPTED' ? 'Đã đánh dấu nhận cuốc' : 'Đang chờ nhận';
}

const REPLIES = {
  QUOTE_REPLY_SENT: 'Đã trả lời gốc nhận cuốc',
  DIRECT_REPLY_SENT: 'Đã trả lời trực tiếp vào Zalo',
  FALLBACK_OPENED_CHAT_AND_COPIED: 'Đã sao chép mẫu & mở Zalo',
  FAILED: 'Chưa gửi tự động — bấm để thử lại',
};

function Photo({stored: {photoUrl, photoThumbUrl}, openPhotoViewer}: RideSheetProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // The thumbnail is preferred for the small picture, and the viewer gets the full photo. Each
  // stands in for the other: with only a thumbnail, the viewer opens that.
  const shown = photoThumbUrl ?? photoUrl;
  if (!shown) return null;
  return (
    <Pressable role="button" aria-label="Xem ảnh cuốc xe phóng to" onPress={() => openPhotoViewer(photoUrl ?? shown)}>
      <Image source={{uri: shown}} resizeMode="cover" style={styles.photo} />
      <View style={styles.zoom}>
        <ExpandIcon size={16} color={colors.white} />
        <Txt kind="tag" style={styles.onPhoto}>
          Phóng to ảnh
        </Txt>
      </View>
    </Pressable>
  );
}

function Deeds({stored, card, actions, onClose, onGrow}: ChosenProps & {onGrow: () => void}) {
  const styles = useStyles();
  const [blockChoiceOpen, setBlockChoiceOpen] = useState(false);
  const {handlers, openMaps, confirmBlockSender, confirmBlockGroup} = actions;
  const {onOpenDmWithPoster, onOpenGroupThread, onForwardCard} = handlers;
  const {sourceKind, senderId, groupId} = stored.message;
  // A message from internal dispatch has no group behind it, so both opening and muting a group
  // are ruled out for it.
  const isFromGroup = sourceKind !== 'internal-dispatch';
  // The thread of the quote reference goes before the group's id. An empty result means there is
  // nothing to open, and the button for the group is then disabled.
  const threadId = isFromGroup ? (stored.zaloQuoteRef?.threadId ?? groupId).trim() : '';
  // Blocking needs a real sender id and makes no sense twice, so a sender who is already blocked
  // is left out too.
  const canBlockSender = senderId !== '' && senderId !== 'sim_driver' && !stored.senderBlocked;
  // Wraps an action so that the sheet is told to close before the action starts, and is not left
  // open over what the action brings up. Reading aloud is not wrapped, since the driver stays
  // here.
  const leaveFor = (act: () => void) => () => {
    onClose();
    act();
  };
  // Closes the sheet only if the confirmation comes back truthy; after a refusal it stays open
  // with the ride. Both confirmations get the stored card and must share one signature.
  const block = async (confirm: typeof confirmBlockSender) => (await confirm(stored)) && onClose();
  function pressBlock() {
    // The choice opens only when both are possible, and a second press folds it again. With one
    // option left the press goes straight to its confirmation: a blocked sender in a group leads
    // to muting the group, a sender without a group to blocking the sender. With neither the
    // button is disabled, so the press never comes here.
    if (canBlockSender && isFromGroup) setBlockChoiceOpen(!blockChoiceOpen);
    else void block(canBlockSender ? confirmBlockSender : confirmBlockGroup);
  }
  // Scrolling to the end waits for the layout of the choice. Done right after the state change, it
  // would still measure the old height and leave the new buttons below the edge.
  return (
    <>
      <View style={styles.grid}>
        <Deed icon={SpeakerIcon} label="Đọc loa" onPress={() => handlers.onReplayTts(card)} />
        <Deed
          icon={NavigationIcon}
          tone="good"
          label="Bản đồ"
          onPress={leaveFor(() => openMaps(card))}
          onLongPress={leaveFor(() => handlers.onOpenFullRouteMaps(card))}
        />
        <Deed icon={ChatIcon} label="Nhắn riêng" onPress={leaveFor(() => onOpenDmWithPoster(card))} />
        <Deed
          icon={ExternalLinkIcon}
          tone="plain"
          label="Mở nhóm"
          onPress={threadId ? leaveFor(() => onOpenGroupThread(threadId, nameOfGroup(stored))) : undefined}
        />
        <Deed icon={ShareForwardIcon} label="Bắn cuốc" onPress={leaveFor(() => onForwardCard(card))} />
        <Deed
          icon={AlertTriangleIcon}
          tone="bad"
          label="Chặn / Tắt"
          isOpen={blockChoiceOpen}
          onPress={canBlockSender || isFromGroup ? pressBlock : undefined}
        />
      </View>
      {blockChoiceOpen && (
        <View onLayout={onGrow} style={styles.choice}>
          <Button
            look="danger"
            label="Chặn người gửi"
            onPress={() => void block(confirmBlockSender)}
            style={styles.share}
          />
          <Button label="Tắt nhóm này" onPress={() => void block(confirmBlockGroup)} style={styles.share} />
        </View>
      )}
    </>
  );
}

interface DeedProps {
  icon: ComponentType<IconProps>;
  label: string;
  tone?: Tone;
  /**
   * Left undefined for actions that unfold nothing, so that they are not announced as collapsed.
   */
  isOpen?: boolean;
  /**
   * Undefined means that the action is not available for this ride. The button then stays in the
   * grid, faded and disabled, so the others keep their places.
   */
  onPress: (() => void) | undefined;
  onLongPress?: () => void;
}

/**
 * The icon is renamed with a capital letter because JSX takes a lower-case tag for a built-in
 * element, not for a variable.
 */
function Deed({icon: Icon, label, tone = 'accent', isOpen, onPress, onLongPress}: DeedProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  // The tone colours the icon, while the label follows it only for "bad". Later styles win, so a
  // press shows even on a button that is open.
  return (
    <Pressable
      role="button"
      aria-expanded={isOpen}
      disabled={!onPress}
      onPress={withHaptic(onPress)}
      onLongPress={onLongPress && withHaptic(onLongPress)}
      style={({pressed}) => [
        styles.deed,
        isOpen && styles.open,
        pressed && styles.pressed,
        !onPress && styles.unavailable,
      ]}
    >
      <Icon size={22} color={ink(onPress ? tone : 'quiet', colors)} />
      <Txt kind="tag" tone={!onPress ? 'soft' : tone === 'bad' ? 'bad' : 'plain'} lines={1}>
        {label}
      </Txt>
    </Pressable>
  );
}

function Footer({card, status, actions, onClose}: ChosenProps) {
  const styles = useStyles();
  // Falls back to the first number of the chosen trip. An empty list gives undefined, and the row
  // with call and copy is left out.
  const phone = phoneOf(card) ?? card.match.segment.phoneNumbers[0];
  const {dialPhoneNumber, onCopyPhone} = actions.handlers;
  // The next step gets onClose as its onDone, so the sheet can go once that step is through.
  return (
    <View style={styles.footer}>
      {phone && (
        <View style={styles.line}>
          <Button
            look="good"
            icon={PhoneIcon}
            label="Gọi SĐT"
            aria-label={`Gọi số điện thoại ${formatPhone(phone)}`}
            onPress={() => dialPhoneNumber(phone)}
            style={styles.share}
          />
          <Button
            icon={CopyIcon}
            label="Sao chép SĐT"
            aria-label={`Sao chép số điện thoại ${formatPhone(phone)}`}
            onPress={() => onCopyPhone(phone)}
            style={styles.share}
          />
        </View>
      )}
      <View style={styles.line}>
        <Button label="Đóng" onPress={onClose} style={styles.share} />
        <NextStepButton card={card} status={status} actions={actions} onDone={onClose} style={styles.main} />
      </View>
    </View>
  );
}

/**
 * A deed starts at 30% of the width and grows, so three fill a row and the six make two rows. Each
 * footer line asks for 280 points: two of them share a row from 560 points plus the gap, and below
 * that they wrap and each takes the full width.
 */
const useStyles = themed(colors => ({
  content: {gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.sm},
  head: {flexDirection: 'row', gap: SPACE.md},
  title: {flex: 1, gap: 2},
  figures: {fontVariant: ['tabular-nums']},
  message: {padding: SPACE.md, borderRadius: RADIUS.md, backgroundColor: colors.bg},
  struck: {textDecorationLine: 'line-through'},
  photo: {width: '100%', height: 160, borderRadius: RADIUS.md, backgroundColor: colors.surfaceElevated},
  zoom: {
    position: 'absolute',
    right: SPACE.sm,
    bottom: SPACE.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingVertical: 4,
    paddingHorizontal: 10,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.overlayBackdrop,
  },
  onPhoto: {color: colors.white},
  grid: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
  deed: {
    flexBasis: '30%',
    flexGrow: 1,
    minHeight: 62,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    borderRadius: RADIUS.md,
    backgroundColor: colors.surfaceElevated,
  },
  open: {backgroundColor: colors.roseSoft},
  pressed: {backgroundColor: colors.surfacePressed},
  unavailable: {backgroundColor: colors.surfaceMuted, opacity: 0.4},
  line: {flexGrow: 1, flexBasis: 280, flexDirection: 'row', gap: SPACE.sm},
  share: {flex: 1, paddingHorizontal: SPACE.xs},
  main: {flex: 1.4},
  choice: {flexDirection: 'row', gap: SPACE.sm},
  // On a phone that lies on its side all of it has room in one line.
  footer: {flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},
}));
