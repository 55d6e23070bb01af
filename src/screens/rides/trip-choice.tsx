import {describeDeparture} from '../../model/rides/departure';
import type {RideCard} from '../../ride/ride-card';
import {resolveMatchHeadline} from '../../ride/ride-ends';
import {Chip} from '../../ui/chip';
import {withHaptic} from '../../ui/haptics';
import {SPACE} from '../../ui/theme';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {describePrice, joinFacts} from './ride-facts';

interface TripChoiceProps {
  /** With the first trip of its message, whichever the driver has chosen. */
  card: RideCard;
  selectedIdx: number;
  onChooseTrip: (card: RideCard, trip: number) => void;
  /** How far it stands from the edge, up to which the trips are scrolled. */
  margin: number;
}

/** On the smallest phone the next trip looks out beside it. */
const MAX_WIDTH = 250;

/** The trips of one message. */
export function TripChoice({card, selectedIdx, onChooseTrip, margin}: TripChoiceProps) {
  if (!card.alternateMatches) return null;
  const trips = [card.match, ...card.alternateMatches];
  const titles = trips.map(match => resolveMatchHeadline(match).title);
  const isAlone = (text: string, texts: readonly string[]) => texts.indexOf(text) === texts.lastIndexOf(text);
  /** Two customers on one way are told apart by their hour and day. */
  const labels = trips.map(({segment}, trip) => {
    const title = titles[trip] ?? '';
    const departure = isAlone(title, titles) ? undefined : describeDeparture(segment, card.message.receivedAtMs);
    return joinFacts(title, describePrice(segment), departure);
  });
  return (
    <VisibleScrollView
      horizontal
      inSheet
      role="radiogroup"
      aria-label="Chặng"
      showsHorizontalScrollIndicator={false}
      containerStyle={{marginHorizontal: -margin}}
      contentContainerStyle={{gap: SPACE.sm, paddingHorizontal: margin}}
    >
      {trips.map(({segmentIndex, segment}, trip) => (
        <Chip
          key={segmentIndex}
          // At one hour their streets are left, and stand in the poster's own words.
          label={`Chặng ${trip + 1}: ${isAlone(labels[trip] ?? '', labels) ? labels[trip] : segment.rawSegment}`}
          chosen={trip === selectedIdx}
          onPress={withHaptic(() => onChooseTrip(card, trip))}
          style={{maxWidth: MAX_WIDTH}}
        />
      ))}
    </VisibleScrollView>
  );
}
