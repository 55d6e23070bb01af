import type {RideCard} from '../../pipeline/ride-card';
import {resolveMatchHeadline} from '../../pipeline/ride-ends';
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
      {[card.match, ...card.alternateMatches].map((match, trip) => (
        <Chip
          key={match.segmentIndex}
          label={joinFacts(`Chặng ${trip + 1}: ${resolveMatchHeadline(match).title}`, describePrice(match.segment))}
          chosen={trip === selectedIdx}
          onPress={withHaptic(() => onChooseTrip(card, trip))}
          style={{maxWidth: MAX_WIDTH}}
        />
      ))}
    </VisibleScrollView>
  );
}
