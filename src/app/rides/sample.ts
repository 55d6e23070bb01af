/*
 * Makes up a ride offer that suits the driver's first active filter and hands it to the pipeline,
 * which judges it by the same active filters. The text is put together from the filter's two ends,
 * its lowest price and the seats in the driver's profile, with fallbacks for whatever is missing.
 * A toast then tells whether a card came of it and whether it was heard.
 */
import {positive} from '../../base/guards';
import {type FilterEnd, readFilterEndpoints} from '../../core/filters/filter-endpoints';
import {namePlace} from '../../core/filters/labels';
import type {RouteFilter} from '../../core/filters/route-filter';
import {clustersOf} from '../../core/places/clusters';
import type {RideSourceMessage} from '../../core/ride-source';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {MatchedCard} from '../../ride/ride-card';
import type {AppState} from '../../store/app-state';
import {SAMPLE_GROUP_ID} from '../../store/ride-record';
import type {RideTools} from './ride-tools';

/** Sends an offer made up for the driver's first filter down the whole road, so that he hears and sees a match. */
export const createSample =
  ({outside: {toast}, saved, clock, filters}: RideTools, pipeline: RidePipelineController, replay: Replay) =>
  async () => {
    const active = filters.activeFilters();
    const offer = writeOffer(active[0], saved.getState());
    const card = await pipeline.handleMessage(offer, {skipDefaultAutoReply: true, filters: active});
    if (!card) {
      toast('Chưa khớp tuyến nào — hãy kiểm tra mục Bộ lọc đang bật.', 'warning');
      return;
    }
    // The driver has asked for it: he hears it also while the watch is off.
    const {isOffDuty} = clock.state.getState();
    // While the watch is on, speech is left to the pipeline and only read back from `spokenText`.
    // A resting driver, or one with the voice switched off, gets no replay.
    const isOwed = isOffDuty && !clock.isResting() && saved.getState().audioSettings.ttsEnabled;
    if (isOwed) replay(card);
    const isHeard = isOwed || card.spokenText !== null;
    toast(`Đã khớp tuyến “${card.match.filterName}”${isHeard ? ' & phát giọng đọc' : ''}!`);
  };

type Replay = (card: MatchedCard) => void;

function writeOffer(
  filter: RouteFilter | undefined,
  {driverProfile: {vehicleSeats: seats}, locationClusters}: AppState,
): RideSourceMessage {
  const now = Date.now();
  const ends = filter && readFilterEndpoints(filter, undefined, clustersOf(locationClusters));
  // With no filter the ride goes from Nội Bài to Cầu Giấy. An end without a name takes the other
  // of these two places when the opposite end already holds its usual one.
  const origin = (ends && nameEnd(ends.origin)) || (ends?.dest.ids.includes('noi_bai') ? 'Cầu Giấy' : 'Nội Bài');
  const dest = (ends && nameEnd(ends.dest)) || (ends?.origin.ids.includes('cau_giay') ? 'Nội Bài' : 'Cầu Giấy');
  const lowest = positive(filter?.minPriceVnd);
  // Thirty thousand above the filter's minimum, but at least 280: a minimum of 400,000 gives 430k,
  // one of 200,000 gives 230 and so 280k.
  const thousands = Math.max(280, lowest ? Math.round(lowest / 1000) + 30 : 0);
  const code = String(now).slice(-3);
  return {
    id: `sim_${now}`,
    dedupeKey: `sim_${now}|${now}|sim`,
    sourceKind: 'clean-android-nls',
    groupId: SAMPLE_GROUP_ID,
    groupName: 'Hội Xe Nội Bài',
    senderId: 'sim_driver',
    senderName: 'Khách thử nghiệm',
    text: `Cần xe ${seats || 4} chỗ ${origin} về ${dest} ${thousands}k đón 8h30 (#${code})`,
    receivedAtMs: now,
    sentAtMs: now,
    canDirectReply: false,
  };
}

/**
 * A term wins over the name of the first place id. An end with neither gives a falsy value, on
 * which the fallbacks in `writeOffer` rest.
 */
const nameEnd = ({terms: [term], ids: [id]}: FilterEnd) => term ?? (id && namePlace(id));
