import {buildVisualRouteFilter} from '../core/filters/build-visual-route-filter';
import {buildRouteCorridor} from '../core/geo/build-route-corridor';
import type {ReplyCommand, ReplyResult, RideSourceMessage} from '../core/ride-source';
import type {MatchedCard} from '../ride/ride-card';
import type {ActiveCorridor, AuditEntry, HandleMessageOptions, RidePipelineHooks} from './pipeline-hooks';
import {RidePipelineController} from './ride-pipeline-controller';

// What the tests of the pipeline share: a driver who takes rides from the airport without being asked.

export const AIRPORT_RIDE = 'Nội Bài về Cầu Giấy 280k 8h30';
export const airportFilter = buildVisualRouteFilter({
  id: 'airport',
  name: 'Sân bay',
  originId: 'noi_bai',
  destId: 'ha_noi',
  autoAccept: true,
});

const spots = {
  hanoi: {lat: 21.0285, lng: 105.8542},
  nhuQuynh: {lat: 20.998, lng: 105.97},
  haiDuong: {lat: 20.94, lng: 106.33},
  haiPhong: {lat: 20.8449, lng: 106.6881},
};

/** The driver is leaving Hà Nội, and takes the rides along the road without being asked. */
export const roadToHaiPhong: ActiveCorridor = {
  corridor: buildRouteCorridor({
    originName: 'Hà Nội',
    destName: 'Hải Phòng',
    origin: spots.hanoi,
    dest: spots.haiPhong,
    polyline: Object.values(spots),
  }),
  config: {maxDetourKm: 10, detourCheckMode: 'always'},
  autoAccept: true,
};

/** Beside that road: the server is asked how far. */
export const RIDE_BESIDE_ROAD = 'Văn Giang về Hải Phòng 300k';

/** A pipeline whose messages come from here, and all that comes out of it. */
export function startPipeline(more: Partial<RidePipelineHooks> = {}) {
  const cards: MatchedCard[] = [];
  const audits: AuditEntry[] = [];
  const spoken: string[] = [];
  const replies: ReplyCommand[] = [];
  const handlers = new Set<(message: RideSourceMessage) => void>();
  const source = {
    start: async () => {},
    stop: async () => {},
    onMessage: (handler: (message: RideSourceMessage) => void) => {
      handlers.add(handler);
      return () => void handlers.delete(handler);
    },
    sendReply: async (command: ReplyCommand): Promise<ReplyResult> => {
      replies.push(command);
      return {outcome: 'DIRECT_REPLY_SENT', latencyMs: 12};
    },
  };
  const hooks: RidePipelineHooks = {
    getFilters: () => [airportFilter],
    getBlockedSenderIds: () => [],
    isTtsEnabled: () => true,
    getTtsSettings: () => ({rate: 1, gainDb: 6}),
    tts: {speak: text => spoken.push(text)},
    onMatchedCard: card => void cards.push(card),
    onMessageEvaluated: entry => audits.push(entry),
    ...more,
  };
  const pipeline = new RidePipelineController(source, hooks);
  const handle = (text: string, message: Partial<RideSourceMessage> = {}, options?: HandleMessageOptions) =>
    pipeline.handleMessage(makeMessage(text, message), options);
  return {pipeline, source, hooks, handlers, handle, cards, audits, spoken, replies};
}

let count = 0;

export function makeMessage(text: string, more: Partial<RideSourceMessage> = {}): RideSourceMessage {
  const id = `m${++count}`;
  return {
    id,
    dedupeKey: `key of ${id}`,
    sourceKind: 'clean-android-nls',
    groupId: '7301840029175530861',
    groupName: 'Xe Nội Bài',
    senderId: '5120037640091200101',
    senderName: 'Lan Điều Xe',
    text,
    receivedAtMs: Date.now(),
    sentAtMs: Date.now(),
    ...more,
  };
}
