/*
 * Times the history book on 500 rides: the search, against plain includes over texts folded
 * beforehand, and the first drawing, against a book of 12. Both go through listRides with the same
 * opening time, so its answer does not shift while the rows run.
 */
import {renderToStaticMarkup} from 'react-dom/server';
import {stripVietnameseDiacritics} from '../src/core/text/ride-text';
import {createBookActions} from '../src/screens/history/book-actions';
import {listRides, NO_FILTERS} from '../src/screens/history/list-rides';
import {RideList} from '../src/screens/history/ride-list';
import {computeFilteredRideStats} from '../src/store/ride-income';
import type {RideRecord} from '../src/store/ride-record';
import {fullState} from './full-state';
import type {Comparison} from './harness';

const rides = fullState.rideHistory;
const openedAtMs = Date.now();
const search = (searchQuery: string) => listRides(rides, {...NO_FILTERS, searchQuery}, openedAtMs);

/**
 * Folded once, outside the timing, so the yardstick is the bare search. join turns a missing note
 * into an empty string, and missing phone numbers become an empty list that can be spread.
 */
const texts = rides.map(({text, groupName, filterName, originName, destName, senderName, note, phoneNumbers = []}) =>
  stripVietnameseDiacritics(
    [text, groupName, filterName, originName, destName, senderName, note, ...phoneNumbers].join(' '),
  ),
);

const nothing = () => {};
const handlers = {
  onClose: nothing,
  onUpdateItem: nothing,
  onDeleteItem: nothing,
  onCallPhone: nothing,
  onCopyPhone: nothing,
  onDmSender: nothing,
  onOpenGroupThread: nothing,
};
/**
 * Rendering to markup fires no handlers, so these need only exist.
 */
const actions = createBookActions({handlers, ask: async () => null, showToast: nothing, setEdit: nothing});

/** Without the sheet around it, which only a window can hold. */
function draw(history: readonly RideRecord[]) {
  // Listing and adding up the stats belong to the timed work. With 500 rides they still go over
  // the whole book, however few rows are drawn.
  const listed = listRides(history, NO_FILTERS, openedAtMs);
  return renderToStaticMarkup(
    <RideList
      hasHistory
      listed={listed}
      stats={computeFilteredRideStats(listed)}
      filters={NO_FILTERS}
      onFilter={nothing}
      isOver={() => false}
      edit={null}
      actions={actions}
    />,
  );
}

export default [
  {
    what: 'one letter more in the search over 500 rides',
    run: () => search('noi bai 3'),
    against: '`includes` over their folded texts',
    other: () => texts.filter(text => text.includes('noi bai 3')),
    atMost: 3,
  },
  {
    what: 'the first drawing of a book of 500 rides',
    run: () => draw(rides),
    against: 'of 12',
    other: () => draw(rides.slice(0, 12)),
    atMost: 2,
  },
] satisfies Comparison[];
