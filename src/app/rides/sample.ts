import {positive} from '../../base/guards';
import {namePlace} from '../../core/filters/labels';
import type {RouteFilter} from '../../core/filters/route-filter';
import type {RideSourceMessage} from '../../core/ride-source';
import {SAMPLE_GROUP_ID} from '../../pipeline/group-gates';
import type {RidePipelineController} from '../../pipeline/ride-pipeline-controller';
import type {RideTools} from './ride-tools';

/** Sends an offer made up for the driver's first filter down the whole road, so that he hears and sees a match. */
export const createSample =
  ({outside: {toast}, saved, filters}: RideTools, pipeline: RidePipelineController) =>
  async () => {
    const [filter] = filters.activeFilters();
    const offer = writeOffer(filter, saved.getState().driverProfile.vehicleSeats);
    const card = await pipeline.handleMessage(offer, {skipDefaultAutoReply: true});
    if (card) toast(`Đã khớp tuyến “${card.match.filterName}” & phát giọng đọc!`);
    else toast('Chưa khớp tuyến nào — hãy kiểm tra mục Bộ lọc đang bật.', 'warning');
  };

function writeOffer(filter: RouteFilter | undefined, seats: number): RideSourceMessage {
  const now = Date.now();
  const origin = nameEnd(filter?.originTerms, filter?.originIds) || 'Nội Bài';
  const dest = nameEnd(filter?.destTerms, filter?.destIds) || 'Cầu Giấy';
  const lowest = positive(filter?.minPriceVnd);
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

const nameEnd = (terms: readonly string[] = [], ids: readonly string[] = []) =>
  terms.find(term => term.trim() !== '')?.trim() || namePlace(ids[0] ?? null);
