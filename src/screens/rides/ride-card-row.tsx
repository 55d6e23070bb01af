import {memo} from 'react';
import {Pressable, View} from 'react-native';
import type {RideCard} from '../../pipeline/ride-card';
import {isCancelled, isConfirmedTaken, isTakenByOther} from '../../pipeline/ride-state';
import {Avatar} from '../../ui/avatar';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {normalizeDoubleHyphenToEnDash} from '../../ui/dictation-text';
import {hapticLight} from '../../ui/haptics';
import {ChatIcon, ImageIcon, MicIcon, PhoneIcon, UndoIcon} from '../../ui/icons';
import {RADIUS, SPACE, type Tone, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {Age} from './age';
import {CorridorBadge} from './corridor-badge';
import {NextStepButton} from './next-step-button';
import type {RideStatus} from './props';
import type {RideActions} from './ride-actions';
import {
  describeDeparture,
  describeDistance,
  describePrice,
  describeVoiceLength,
  formatPhone,
  nameOfGroup,
  resolveEffectiveCard,
  resolveMatchHeadline,
} from './ride-facts';
import {SwipeDismissibleCard} from './swipe-dismissible-card';

interface RideCardRowProps {
  /** As stored. */
  card: RideCard;
  /** Which of the trips in its message. */
  chosenTrip: number;
  status: RideStatus;
  avatarUrl: string | undefined;
  textScale: number;
  /** What can be done with the ride stands beside the list. */
  isTile: boolean;
  isSelected: boolean;
  swipes: boolean;
  swipeRightToAccept: boolean;
  swapCardActionButtons: boolean;
  actions: RideActions;
  onOpen: (cardId: string) => void;
}

/** One offer in the list. It is drawn anew only when something about this very ride changes. */
export const RideCardRow = memo(function RideCardRow(props: RideCardRowProps) {
  const {card: stored, chosenTrip, status, isTile, isSelected, swipes, swipeRightToAccept, actions} = props;
  const styles = useStyles();
  const card = resolveEffectiveCard(stored, chosenTrip);
  const isWithdrawn = card.recalled || isCancelled(card);
  const frame = [(isWithdrawn || isConfirmedTaken(card)) && styles.over, isSelected && styles.selected];
  const offer = (
    <>
      <Offer {...props} card={card} isWithdrawn={isWithdrawn === true} />
      {card.message.isMention && <View style={styles.mention} />}
    </>
  );
  if (isTile) return <Card style={frame}>{offer}</Card>;
  return (
    <SwipeDismissibleCard
      enabled={swipes}
      onDismiss={() => {
        hapticLight();
        actions.dismissCardWithUndo(stored);
      }}
      onAccept={swipeRightToAccept && !isWithdrawn ? () => actions.accept(card) : undefined}
      style={frame}
    >
      {offer}
      <Steps {...props} card={card} stored={stored} />
      {status === 'ACCEPTED' && !isWithdrawn && <StepsAfterwards card={card} actions={actions} />}
    </SwipeDismissibleCard>
  );
});

interface OfferProps extends Pick<RideCardRowProps, 'card' | 'avatarUrl' | 'textScale' | 'onOpen'> {
  isWithdrawn: boolean;
}

/** Route, fare and hour first: they are read at a glance, the rest when the driver stands. */
function Offer({card, avatarUrl, textScale, isWithdrawn, onOpen}: OfferProps) {
  const styles = useStyles();
  const {message, match, alternateMatches, corridorMatch} = card;
  const {title} = resolveMatchHeadline(match);
  const struck = isWithdrawn && styles.struck;
  const text = message.text.trim();
  const cues = listCues(card);
  return (
    <Pressable
      role="button"
      aria-label={`Xem chi tiết cuốc ${title}`}
      onPress={() => {
        hapticLight();
        onOpen(card.id);
      }}
      style={({pressed}) => [styles.offer, pressed && styles.pressed]}
    >
      <View style={styles.identity}>
        <Avatar name={nameOfGroup(card)} url={avatarUrl} size={36} whenEmpty="QV" />
        <Poster card={card} />
        <FareAndHour card={card} textScale={textScale} isWithdrawn={isWithdrawn} />
      </View>
      <Txt kind="route" scale={textScale} tone={isWithdrawn ? 'quiet' : 'plain'} lines={2} style={struck}>
        {title}
      </Txt>
      {text !== '' && (
        <Txt kind="cardText" scale={textScale} tone={isWithdrawn ? 'quiet' : 'soft'} lines={4} style={struck}>
          {normalizeDoubleHyphenToEnDash(text)}
        </Txt>
      )}
      {corridorMatch && <CorridorBadge trip={corridorMatch} />}
      <Extras card={card} />
      {alternateMatches && (
        <Txt kind="tag" tone="accent" lines={1}>
          Có {alternateMatches.length + 1} chặng · chạm để chọn
        </Txt>
      )}
      {cues.length > 0 && (
        <Txt kind="tag" tone="quiet" lines={1}>
          {cues.map(([cue, tone], index) => (
            <Txt key={cue} kind="tag" tone={tone}>
              {index > 0 && (
                <Txt kind="tag" tone="quiet">
                  {' · '}
                </Txt>
              )}
              {cue}
            </Txt>
          ))}
        </Txt>
      )}
    </Pressable>
  );
}

function Poster({card}: {card: RideCard}) {
  const {senderName, receivedAtMs} = card.message;
  const styles = useStyles();
  const group = nameOfGroup(card);
  const sender = senderName.trim();
  const isNamed = sender !== '' && sender.toLowerCase() !== group.toLowerCase();
  return (
    <View style={styles.poster}>
      <Txt kind="tag" tone="soft" lines={1}>
        {group}
      </Txt>
      <View style={styles.sender}>
        {isNamed && (
          <>
            <Txt kind="note" tone="quiet" lines={1} style={styles.name}>
              {sender}
            </Txt>
            <Txt kind="note" tone="quiet">
              ·
            </Txt>
          </>
        )}
        <Txt kind="note" tone="quiet" lines={1}>
          <Age sinceMs={receivedAtMs} />
        </Txt>
      </View>
    </View>
  );
}

function FareAndHour({card, textScale, isWithdrawn}: Omit<OfferProps, 'avatarUrl' | 'onOpen'>) {
  const styles = useStyles();
  const {segment} = card.match;
  const price = describePrice(segment);
  const departure = describeDeparture(segment);
  if (!price && !departure && !segment.isImmediate) return null;
  return (
    <View style={styles.fare}>
      {price && (
        <Txt
          kind="cardPrice"
          scale={textScale}
          tone={isWithdrawn ? 'quiet' : 'fare'}
          lines={1}
          style={isWithdrawn && styles.struck}
        >
          {price}
        </Txt>
      )}
      {(departure || segment.isImmediate) && (
        <Txt kind="figure" tone={departure ? 'plain' : 'accent'} lines={1}>
          {departure ?? 'Chạy ngay'}
        </Txt>
      )}
    </View>
  );
}

function Extras({card}: {card: RideCard}) {
  const {colors} = useTheme();
  const styles = useStyles();
  const distance = describeDistance(card.match.segment);
  const hasPhoto = Boolean(card.photoThumbUrl || card.photoUrl);
  if (!distance && !hasPhoto && !card.isVoiceNote) return null;
  const length = describeVoiceLength(card);
  return (
    <View style={styles.extras}>
      {distance !== '' && (
        <Txt kind="note" tone="soft" lines={1} style={styles.figures}>
          {distance}
        </Txt>
      )}
      {hasPhoto && (
        <View style={styles.pill}>
          <ImageIcon size={16} color={colors.gold} />
          <Txt kind="tag" tone="accent">
            Ảnh
          </Txt>
        </View>
      )}
      {card.isVoiceNote && (
        <View style={styles.pill}>
          <MicIcon size={16} color={colors.gold} />
          <Txt kind="tag" tone="accent">
            {length ? `Tin thoại ${length}` : 'Tin thoại'}
          </Txt>
        </View>
      )}
    </View>
  );
}

/** At most two, the weightiest first. */
function listCues(card: RideCard): [string, Tone][] {
  const isFree = card.match.segment.isFreeCommission || card.isFreeCommission;
  const cues: ([string, Tone] | false | undefined)[] = [
    describeEnd(card),
    card.senderBlocked && ['Đã chặn', 'bad'],
    card.acceptUndone && ['Đã thu hồi nhận', 'quiet'],
    card.message.isMention && ['@nhắc tên', 'accent'],
    isFree && ['Miễn phế', 'good'],
  ];
  return cues.filter(cue => cue !== undefined && cue !== false).slice(0, 2);
}

function describeEnd(card: RideCard): [string, Tone] | undefined {
  if (card.recalled) return ['Đã thu hồi', 'bad'];
  if (isCancelled(card)) return ['Đã huỷ', 'bad'];
  if (isConfirmedTaken(card)) return ['Đã chốt', 'quiet'];
  return isTakenByOther(card) ? ['Đang có người hỏi', 'quiet'] : undefined;
}

interface StepsProps extends Pick<RideCardRowProps, 'card' | 'status' | 'swapCardActionButtons' | 'actions'> {
  stored: RideCard;
}

function Steps({card, stored, status, swapCardActionButtons, actions}: StepsProps) {
  const styles = useStyles();
  const [phone] = card.phoneNumbers;
  return (
    <View style={styles.steps}>
      <View style={[styles.choice, swapCardActionButtons && styles.swapped]}>
        {canUndoAccept(card, status) ? (
          <Button
            look="danger"
            icon={UndoIcon}
            label="Thu hồi"
            aria-label="Thu hồi tin nhận cuốc"
            onPress={() => void actions.confirmUndoAccept(card)}
            style={styles.second}
          />
        ) : (
          <Button
            label="Bỏ qua"
            aria-label="Bỏ qua chuyến này"
            onPress={() => actions.dismissCardWithUndo(stored)}
            style={styles.second}
          />
        )}
        <NextStepButton card={card} status={status} actions={actions} style={styles.first} />
      </View>
      {phone && (
        <IconButton
          icon={PhoneIcon}
          tone="good"
          label={`Gọi ${formatPhone(phone)}`}
          onPress={() => {
            hapticLight();
            actions.handlers.onCallPhone(phone);
          }}
        />
      )}
    </View>
  );
}

export const canUndoAccept = (card: RideCard, status: RideStatus) =>
  status === 'ACCEPTED' && Boolean(card.sentAcceptMsgId && card.sentAcceptCliMsgId) && !card.acceptUndone;

function StepsAfterwards({card, actions}: Pick<RideCardRowProps, 'card' | 'actions'>) {
  const styles = useStyles();
  const {onOpenDmWithPoster} = actions.handlers;
  return (
    <View style={[styles.steps, styles.afterwards]}>
      {onOpenDmWithPoster && (
        <Button
          look="accent"
          icon={ChatIcon}
          label="Nhắn riêng"
          aria-label="Nhắn riêng cho người đăng cuốc"
          onPress={() => onOpenDmWithPoster(card)}
          style={[styles.second, styles.calm]}
        />
      )}
      <Button
        look="danger"
        icon={UndoIcon}
        label="Xin huỷ"
        aria-label="Gửi tin xin huỷ cuốc lịch sự"
        onPress={() => void actions.confirmRequestCancel(card)}
        style={[styles.second, styles.calm]}
      />
    </View>
  );
}

const useStyles = themed((colors, isLight) => ({
  mention: {position: 'absolute', left: 0, top: 0, bottom: 0, width: 3, backgroundColor: colors.gold},
  over: {opacity: 0.56},
  selected: {backgroundColor: isLight ? colors.bgAlt : colors.surfaceElevated},
  offer: {gap: SPACE.sm, padding: SPACE.md},
  pressed: {backgroundColor: colors.surfacePressed},
  identity: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm + 2},
  poster: {flex: 1},
  sender: {flexDirection: 'row', gap: SPACE.xs},
  name: {flexShrink: 1},
  fare: {alignItems: 'flex-end'},
  struck: {textDecorationLine: 'line-through'},
  extras: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.sm},
  figures: {fontVariant: ['tabular-nums']},
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingVertical: 2,
    paddingHorizontal: SPACE.sm + 2,
    borderRadius: RADIUS.pill,
    backgroundColor: colors.goldSoft,
  },
  steps: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingHorizontal: SPACE.md,
    paddingBottom: SPACE.md,
  },
  afterwards: {marginTop: -4},
  choice: {flex: 1, flexDirection: 'row', gap: SPACE.sm},
  swapped: {flexDirection: 'row-reverse'},
  second: {flex: 1, paddingHorizontal: SPACE.xs},
  first: {flex: 1.4},
  calm: {borderColor: colors.borderStrong, backgroundColor: 'transparent'},
}));
