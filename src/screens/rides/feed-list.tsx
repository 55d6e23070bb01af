/*
 * Draws the ride cards as a long scrolling list and hands each row just what it needs. For each
 * card the row builder looks up status, selected match and avatar in maps keyed by id, so the
 * parent can keep those apart from the cards themselves. Presses and swipes go back up through the
 * shared actions and the open callback; the list keeps no state of its own. The wide layout and a
 * covering element change only the paddings and the look of the rows.
 */
import type {ReactElement} from 'react';
import type {RideCard} from '../../ride/ride-card';
import {LongList} from '../../ui/long-list';
import {RowGap} from '../../ui/row-gap';
import {SPACE, themed} from '../../ui/theme';
import type {RidesProps} from './props';
import type {RideActions} from './ride-actions';
import {RideCardRow} from './ride-card-row';
import {nameOfGroup} from './ride-facts';

interface FeedListProps
  extends Pick<
    RidesProps,
    | 'cardStatuses'
    | 'groupAvatarsById'
    | 'groupAvatarsByName'
    | 'textScale'
    | 'swipeRightToAccept'
    | 'swapCardActionButtons'
  > {
  cards: readonly RideCard[];
  /**
   * Keyed by card id. A card without an entry shows its first match, index 0.
   */
  selectedMatchIndexByCard: ReadonlyMap<string, number>;
  /** Beside the list stands what can be done with the selected ride. */
  isWide: boolean;
  selectedId: string | undefined;
  swipes: boolean;
  /** Something floats over the last card. */
  isCovered: boolean;
  empty: ReactElement;
  footer: ReactElement | null;
  actions: RideActions;
  onOpen: (cardId: string) => void;
}

/** Each row is drawn anew only when its own ride changes, however often the list is. */
export function FeedList(props: FeedListProps) {
  const {cards, cardStatuses, selectedMatchIndexByCard, selectedId, isWide, swipes, isCovered, empty, footer} = props;
  const styles = useStyles();
  return (
    <LongList
      data={cards}
      keyExtractor={getId}
      renderItem={({item: card}) => {
        // A card without an entry counts as pending, and only pending rows may be swiped: with
        // swipes on, an accepted card still gets false.
        const status = cardStatuses.get(card.id) ?? 'PENDING';
        return (
          <RideCardRow
            card={card}
            selectedIdx={selectedMatchIndexByCard.get(card.id) ?? 0}
            status={status}
            avatarUrl={findAvatar(card, props)}
            textScale={props.textScale}
            isTile={isWide}
            isSelected={card.id === selectedId}
            swipes={swipes && status === 'PENDING'}
            swipeRightToAccept={props.swipeRightToAccept}
            swapCardActionButtons={props.swapCardActionButtons}
            actions={props.actions}
            onOpen={props.onOpen}
          />
        );
      }}
      ItemSeparatorComponent={RowGap}
      ListEmptyComponent={empty}
      ListFooterComponent={footer}
      initialNumToRender={10}
      maxToRenderPerBatch={8}
      removeClippedSubviews
      maintainVisibleContentPosition={KEEP_PLACE}
      contentContainerStyle={[styles.cards, isWide && styles.beside, isCovered && styles.covered]}
    />
  );
}

/** A new offer moves nothing of what the driver has scrolled to. */
const KEEP_PLACE = {minIndexForVisible: 0, autoscrollToTopThreshold: 40};

const getId = ({id}: RideCard) => id;

/**
 * The first hit wins: the thread that the card quotes, then the group of the message, then the
 * group's name. Names are looked up in lower case because the map is keyed so; without that, a
 * group written with capitals would find no picture.
 */
function findAvatar(card: RideCard, {groupAvatarsById, groupAvatarsByName}: FeedListProps) {
  const {zaloQuoteRef, message} = card;
  return (
    groupAvatarsById.get(zaloQuoteRef?.threadId ?? '') ??
    groupAvatarsById.get(message.groupId) ??
    groupAvatarsByName.get(nameOfGroup(card).toLowerCase())
  );
}

/**
 * Later styles win, so a covered list ends with 88 of padding instead of 24 and its last card can
 * be scrolled clear of what floats there.
 */
const useStyles = themed(() => ({
  cards: {flexGrow: 1, padding: SPACE.md, paddingTop: SPACE.sm, paddingBottom: 24},
  beside: {paddingLeft: 0},
  covered: {paddingBottom: 88},
}));
