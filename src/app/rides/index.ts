import {pick} from '../../base/pick';
import {createWaits} from '../../base/waits';
import {withoutUndefined} from '../../base/without-undefined';
import {testSampleMessage} from '../../pipeline/sample-test';
import type {RideCard} from '../../ride/ride-card';
import type {SampleGroup} from '../../ride/sample-report';
import type {Readable} from '../base/watch';
import {createAccept} from './accept';
import {createAnswer} from './answer';
import {createClose} from './close';
import {createContact} from './contact';
import {createFloating} from './floating';
import {followNames} from './follow-names';
import {followRoad} from './follow-road';
import {createHistory} from './history';
import {createIntake} from './intake';
import {createMessengerAnswers} from './messenger-answers';
import {createOncePerCard} from './once-per-card';
import {createLeaveOtherRides, restoreOtherRides} from './other-rides';
import {createOwnRides} from './own-rides';
import {createPipeline} from './pipeline';
import {createPostpone} from './postpone';
import {createPrivateTalk} from './private-talk';
import {quoteRefFinder} from './quote-ref';
import {followRecalls} from './recalls';
import {createReminder} from './reminder';
import {hasNewTerms} from './reply-state';
import {createRideList, type RidesState} from './ride-list';
import type {RidesDeps, RideTools} from './ride-tools';
import {createSample} from './sample';
import {createWithdraw} from './withdraw';

export {answerIdsOf, findCardsOfPost, postIdsOf, rideIdOf} from './card';
export {NOT_TAKEN} from './close';
export {isSameTrip, matchesOf, tellAgain} from './other-rides';
export {toQuoteRef} from './quote-ref';

export type Rides = ReturnType<typeof createRides>;

/** A match becomes a card, an answer in the group and a line of history. */
export function createRides(deps: RidesDeps) {
  const list = createRideList(deps);
  const waiting = createWaits();
  const tools: RideTools = {...deps, list, waiting, acceptOnce: createOncePerCard()};
  const ownRides = createOwnRides(tools);
  const {hooks, metricsRecorder, pipeline} = createPipeline(tools, {...createIntake(tools), ...ownRides.hooks});

  const close = createClose(tools);
  const answer = createAnswer(tools);
  const handleAcceptCard = createAccept({...tools, answer, pipeline});
  const withdraw = createWithdraw({...tools, ...close});
  const floating = createFloating(tools, {handleAcceptCard, handleDismissCard: withdraw.handleDismissCard});
  const contact = createContact(tools);
  const {start: startPrivateTalk, ...privateTalk} = createPrivateTalk(tools);
  const checkUpcomingPickups = createReminder(tools);

  /** After a restart the chat alone knows how the offers can be quoted, and a list's own words what else it offers. */
  function findOffers() {
    restoreOtherRides(list, pipeline);
    const findPost = quoteRefFinder(deps.chat.state.getState().chatMessages);
    const complete = (card: RideCard) =>
      card.zaloQuoteRef ? card : withoutUndefined({...card, zaloQuoteRef: findPost(card)});
    list.setCards(list.cards().map(complete));
  }

  return {
    state: list.state as Readable<RidesState>,
    /** Every message that may be an offer goes through it. */
    pipeline,
    /** Notes a post that is too old to be offered with the card of its ride. */
    notePost: hooks.followPost,
    metricsRecorder,
    start() {
      metricsRecorder.markFirstInteractive();
      findOffers();
      followRecalls({...tools, giveBack: withdraw.giveBack});
      followNames(tools);
      deps.life.add(deps.zalo.on('history', answer.forgetLostAnswers));
      startPrivateTalk();
      followRoad(tools);
      floating.start();
      deps.life.every(60_000, checkUpcomingPickups);
      deps.life.every(60_000, list.clearOldRides);
    },
    rebuildCards() {
      list.rebuildCards();
      findOffers();
    },
    /** Ends every automatic answer that still waits. */
    callOffWaiting: waiting.callOffAll,

    /** Answers a match for the driver, when he wants that. Ends at once where he does not. */
    autoAccept: createMessengerAnswers({...tools, answer, hooks}),
    ...close,
    ...pick(list, ['cardStatuses', 'statusOf', 'isOpen', 'cardsOf', 'isAskedInVain', 'markRide']),
    leaveOtherRides: createLeaveOtherRides(tools),
    postpone: createPostpone(tools),
    notePassedOn: ownRides.notePassedOn,

    takeOwnAnswer: answer.takeOwnAnswer,
    takeEcho: answer.takeEcho,
    hasNewTerms: (offer: RideCard, asked: RideCard) => hasNewTerms(offer, asked, list),

    handleAcceptCard,
    ...withdraw,
    ...createHistory({...tools, findOffers}),
    ...contact,
    ...privateTalk,
    handleTestSimulateRide: createSample(tools, pipeline, contact.replayCardSpeech),
    /** What the app would make of a message that nobody has posted. */
    testSampleMessage: (text: string, group: SampleGroup | null) => testSampleMessage(hooks, text, group),
  };
}
