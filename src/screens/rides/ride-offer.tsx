/*
 * Draws the part of a ride card that opens its details when pressed. A folded offer shrinks to
 * title, cues, fare and hour, whereas a full one adds the poster, the message, the corridor badge
 * and the extras. The cues are worked out once and serve both the visible line and the text for
 * screen readers. Pieces with nothing to say return null, so that they leave no empty gap in the
 * column.
 */
import {useContext} from 'react';
import {View} from 'react-native';
import {normalizeDoubleHyphenToEnDash} from '../../model/dictation-text';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {isCancelled, isConfirmedTaken, isPassedOn, isTakenByOther, lastSeenAtMs} from '../../ride/ride-state';
import {Avatar} from '../../ui/avatar';
import {withHaptic} from '../../ui/haptics';
import {ImageIcon, MicIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, type Tone, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {Age, ScreenClock} from './age';
import {CorridorBadge} from './corridor-badge';
import {
  AT_ONCE,
  describeDistance,
  describeHour,
  describePrice,
  describeVoiceLength,
  joinFacts,
  nameOfGroup,
} from './ride-facts';

interface RideOfferProps {
  /** With the chosen trip. */
  card: RideCard;
  avatarUrl: string | undefined;
  textScale: number;
  /** Nobody can take it any more. */
  isWithdrawn: boolean;
  /** Only tells which ride it was. */
  isFolded: boolean;
  /** What can be done with it stands beside the list. */
  isSelected: boolean;
  onOpen: (cardId: string) => void;
}

/** Route, fare and hour first: they are read at a glance, the rest when the driver stands. */
export function RideOffer({card, avatarUrl, textScale, isWithdrawn, isFolded, isSelected, onOpen}: RideOfferProps) {
  const styles = useStyles();
  const {message, match, alternateMatches, corridorMatch} = card;
  const {title} = resolveMatchHeadline(match);
  // Either false or a style; React Native skips false in a style, so no second case is needed.
  const struck = isWithdrawn && styles.struck;
  // Hides the corridor badge for a ride that the driver has accepted and whose pickup check says
  // REJECTED_PASSED. A ride with the same corridor status that was not accepted still shows it.
  const isAboard = card.lifecycleStatus === 'accepted_by_me' && corridorMatch?.status === 'REJECTED_PASSED';
  // A message of nothing but blanks, or none at all, leaves out the whole text block.
  const text = message.text.trim();
  const cues = listCues(card);
  // The label hides what stands in the card from a screen reader.
  const facts = joinFacts(describePrice(match.segment), describeHour(card), ...cues.map(([cue]) => cue));
  // Folded and withdrawn are separate: a folded offer is struck through only if it is withdrawn
  // too. The count of trips adds 1 because alternateMatches leaves out the first trip, so two
  // alternatives are told as 3 chặng.
  return (
    <Pressable
      role="button"
      aria-label={`Xem chi tiết cuốc ${title}`}
      aria-valuetext={facts || undefined}
      aria-selected={isSelected}
      onPress={withHaptic(() => onOpen(card.id))}
      style={({pressed}) => [styles.offer, pressed && styles.pressed]}
    >
      {isFolded ? (
        <View style={styles.identity}>
          <View style={styles.poster}>
            <Txt kind="label" tone="soft" lines={1} style={struck}>
              {title}
            </Txt>
            <Cues cues={cues} />
          </View>
          <FareAndHour card={card} textScale={textScale} isWithdrawn={isWithdrawn} />
        </View>
      ) : (
        <>
          <View style={styles.identity}>
            <Avatar name={nameOfGroup(card)} url={avatarUrl} size={36} whenEmpty="QV" />
            <Poster card={card} />
            <FareAndHour card={card} textScale={textScale} isWithdrawn={isWithdrawn} />
          </View>
          <Txt kind="route" scale={textScale} tone={isWithdrawn ? 'quiet' : 'plain'} lines={2} style={struck}>
            {title}
          </Txt>
          {text !== '' && (
            <Txt
              kind="cardText"
              scale={textScale}
              tone={isWithdrawn ? 'quiet' : 'soft'}
              lines={4}
              style={[styles.words, struck]}
            >
              {normalizeDoubleHyphenToEnDash(text)}
            </Txt>
          )}
          {corridorMatch && !isAboard && <CorridorBadge trip={corridorMatch} />}
          <Extras card={card} />
          {alternateMatches && (
            <Txt kind="tag" tone="accent" lines={1}>
              Có {alternateMatches.length + 1} chặng · chạm để chọn
            </Txt>
          )}
          <Cues cues={cues} />
        </>
      )}
    </Pressable>
  );
}

/**
 * The cues are nested in one outer text, so that the single line is cut as a whole when it is too
 * long. Each cue's words serve as its key, which works because no two entries of listCues share
 * their wording.
 */
function Cues({cues}: {cues: ReturnType<typeof listCues>}) {
  if (cues.length === 0) return null;
  return (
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
  );
}

function Poster({card}: {card: RideCard}) {
  const {senderName} = card.message;
  const styles = useStyles();
  const group = nameOfGroup(card);
  const sender = senderName.trim();
  // The sender is left out when blank or when it only repeats the group, whatever the case: "An
  // Phú" and "an phú" count as one name. The comparison uses the name as shown, with the fallback
  // for a blank group.
  const isNamed = sender !== '' && sender.toLowerCase() !== group.toLowerCase();
  // Only the sender's name may shrink, so a long one is cut before the age behind it is pushed
  // out.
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
          <Age sinceMs={lastSeenAtMs(card)} />
        </Txt>
      </View>
    </View>
  );
}

function FareAndHour({card, textScale, isWithdrawn}: Pick<RideOfferProps, 'card' | 'textScale' | 'isWithdrawn'>) {
  const styles = useStyles();
  const {segment} = card.match;
  const price = describePrice(segment);
  // The value itself is not used. Reading the context subscribes this component, so it is drawn
  // again on a change of the clock even while the memoised row around it stays as it was.
  useContext(ScreenClock); // After midnight "mai" is today, and today's hour was yesterday.
  const hour = describeHour(card);
  // With neither figure the column goes away altogether and leaves its width to the title or the
  // poster. If the ride is withdrawn, the price is struck through but the hour is not.
  if (!price && !hour) return null;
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
      {hour && (
        <Txt kind="figure" tone={hour === AT_ONCE ? 'accent' : 'plain'} lines={1}>
          {hour}
        </Txt>
      )}
    </View>
  );
}

function Extras({card}: {card: RideCard}) {
  const {colors} = useTheme();
  const styles = useStyles();
  const distance = describeDistance(card.match.segment);
  // Either address is enough, since the pill only says that there is a photo; the picture itself
  // is shown in the sheet.
  const hasPhoto = Boolean(card.photoThumbUrl || card.photoUrl);
  if (!distance && !hasPhoto && !card.isVoiceNote) return null;
  // Falsy when the duration is unknown. The pill then says only that there is a voice note.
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
  // The commission can be waived for the chosen trip or for the card as a whole; either is enough.
  const isFree = card.match.segment.isFreeCommission || card.isFreeCommission;
  // The order is the ranking, because only the first two that apply survive the cut below. A
  // recalled ride of a blocked sender with free commission shows "Đã thu hồi" and "Đã chặn", and
  // the commission is dropped.
  const cues: ([string, Tone] | false | undefined)[] = [
    describeEnd(card),
    card.senderBlocked && ['Đã chặn', 'bad'],
    card.acceptUndone && ['Đã thu hồi nhận', 'quiet'],
    card.message.isMention && ['@nhắc tên', 'accent'],
    isFree && ['Miễn phế', 'good'],
  ];
  // The comparisons are spelled out so that TypeScript can narrow the entries to pairs;
  // filter(Boolean) would keep the wider type.
  return cues.filter(cue => cue !== undefined && cue !== false).slice(0, 2);
}

/**
 * The first match wins, so a ride that was taken and then recalled reads as recalled. Being
 * settled likewise comes before somebody merely asking for it.
 */
function describeEnd(card: RideCard): [string, Tone] | undefined {
  if (card.recalled) return ['Đã thu hồi', 'bad'];
  if (isCancelled(card)) return ['Đã huỷ', 'bad'];
  if (isConfirmedTaken(card) || isPassedOn(card)) return ['Đã chốt', 'quiet'];
  return isTakenByOther(card) ? ['Đang có người hỏi', 'quiet'] : undefined;
}

/**
 * Figures of equal width keep the distance from shifting as its digits change.
 */
const useStyles = themed(colors => ({
  offer: {gap: SPACE.sm, padding: SPACE.md},
  pressed: {backgroundColor: colors.surfacePressed},
  identity: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm + 2},
  poster: {flex: 1},
  sender: {flexDirection: 'row', gap: SPACE.xs},
  name: {flexShrink: 1},
  fare: {alignItems: 'flex-end'},
  words: {marginTop: -SPACE.xs}, // Close to the route, which it tells of.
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
}));
