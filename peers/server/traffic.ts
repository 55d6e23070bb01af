/*
 * Keeps the warnings on the roads and lets drivers ask for, report and vote on them. `renew` fills
 * `zones` at the start and later replaces the made ones. Reports and votes both go through
 * `count`, which changes the zone object in place and keeps its tallies in step with `votes`. A
 * zone is never removed from the map: its expiry time decides whether it still holds.
 */
import {randomUUID} from 'node:crypto';
import {finite, or, settings, text} from '../../src/base/guards';
import {computeHaversineMeters, isLiveZone, type RoadgraphZone} from '../../src/core/geo/nearby-zones';
import {evaluateOwnRoad} from '../../src/core/geo/own-road';
import type {ZoneVote} from '../../src/server/cloud-records';
import type {Clock} from '../clock';
import {badField, type Call, ok, Refusal, type Route} from './route';
import {describeReport, makeZones} from './zones';

/** What lies ahead on the roads, and what drivers say of it. */
export function createTraffic(clock: Clock) {
  const zones = new Map<string, RoadgraphZone>();
  /** By zone what each phone said last. */
  const votes = new Map<string, Map<string, ZoneVote>>();

  /** Jams and accidents begin anew; what drivers reported stays. */
  const renew = () => {
    // Made zones get the same ids each time, from road and km, so they replace their forerunners,
    // while reported ones have random ids and are left alone. Votes go too, since the new zone
    // starts with its own tallies and `count` would otherwise subtract a vote that is not in them.
    for (const zone of makeZones(clock.now())) {
      zones.set(zone.id, zone);
      votes.delete(zone.id);
    }
  };
  renew();

  const lookAround = ({query}: Call) => {
    // A missing lat or lng turns into NaN, which `checkPlace` refuses; the other three may stay
    // undefined.
    const [lat = NaN, lng = NaN, heading, speedKmh, radiusM] = ['lat', 'lng', 'heading', 'speedKmh', 'radiusM'].map(
      name => (query.has(name) ? Number(query.get(name)) : undefined),
    );
    checkPlace(lat, lng);
    return evaluateOwnRoad([...zones.values()], lat, lng, heading, speedKmh, radiusM, clock.now());
  };

  /** False when the phone has said so before. */
  const count = (zone: RoadgraphZone, deviceId: string, vote: ZoneVote): boolean => {
    const said = votes.get(zone.id) ?? new Map<string, ZoneVote>();
    const before = said.get(deviceId);
    if (before === vote) return false;
    // A phone has one vote per zone, so a changed mind moves it: from 3 confirmed and 1 dismissed,
    // a switch to dismiss gives 2 and 2.
    if (before) zone[COUNT[before]] = (zone[COUNT[before]] ?? 0) - 1;
    zone[COUNT[vote]] = (zone[COUNT[vote]] ?? 0) + 1;
    votes.set(zone.id, said.set(deviceId, vote));
    return true;
  };

  const report = ({body}: Call) => {
    // `deviceId` is split off so that it does not end up in the zone, which is sent to other
    // phones.
    const {deviceId, ...sent} = readReport(body);
    const {kind, lat, lng} = sent;
    checkPlace(lat, lng);
    const now = clock.now();
    const known = [...zones.values()].find(
      zone =>
        zone.kind === kind &&
        isLiveZone(zone, now) &&
        computeHaversineMeters(zone.lat, zone.lng, lat, lng) <= SAME_PLACE_M,
    );
    // Starts at 0 because `count` below adds the reporter's own vote, making 1. The kind is
    // checked even when a known zone is near, so what drivers cannot report is refused there as
    // well.
    const reported = describeReport(kind, now, 0);
    if (!reported) throw badField('kind');
    const zone = known ?? {...sent, id: randomUUID(), radiusM: 400, ...reported};
    zones.set(zone.id, zone);
    const isNew = count(zone, deviceId, 'confirm');
    return ok({zone, deduplicated: known !== undefined, alreadyVoted: !isNew});
  };

  const vote = ({id, body}: Call) => {
    const zone = zones.get(id.replace(/\/vote$/, ''));
    if (!zone) throw new Refusal(404, 'Điểm cảnh báo này không còn trên máy chủ.');
    if (body.vote !== 'confirm' && body.vote !== 'dismiss') throw badField('vote');
    const protectedVerified = zone.verified && body.vote === 'dismiss';
    if (!protectedVerified) count(zone, readDevice(body.deviceId), body.vote);
    const {confirmedCount = 0, dismissCount = 0} = zone;
    // A report with 1 confirmation needs 3 dismissals from other phones, as 3 - 1 = 2. If the
    // reporter takes it back, leaving 0 and 1, one more is enough.
    if (!zone.verified && dismissCount - confirmedCount >= DISMISSING_LEAD) zone.expiresAtMs = clock.now();
    return ok({expired: !isLiveZone(zone, clock.now()), protectedVerified, confirmedCount, dismissCount});
  };

  const routes: Route[] = [
    [
      'GET /api/traffic/roadgraph',
      call => {
        const kinds = call.query.get('kinds')?.split(',');
        const around = lookAround(call);
        const wanted = around.zones.filter(({kind}) => !kinds || kinds.includes(kind));
        // Count and zones stand after the spread so that they override the unfiltered ones.
        return ok({...around, count: wanted.length, zones: wanted});
      },
    ],
    ['GET /api/traffic/nearby', call => ok({zones: lookAround(call).zones})],
    ['POST /api/traffic/report', report],
    ['POST /api/traffic/zones/', vote],
  ];
  return {routes, renew};
}

const COUNT = {confirm: 'confirmedCount', dismiss: 'dismissCount'} as const;
const SAME_PLACE_M = 300;
const DISMISSING_LEAD = 2;

const readDevice = or(text(), '');
const readReport = settings({
  kind: or(text(), ''),
  lat: or(finite, NaN),
  lng: or(finite, NaN),
  name: or(text(80), ''),
  roadName: or(text(80), ''),
  bearingDeg: or(finite, null),
  speedLimitKmh: or(finite, null),
  deviceId: readDevice,
});

function checkPlace(lat: number, lng: number): void {
  // Written as a negated range because NaN fails every comparison: `lat < 8 || lat > 24` would let
  // it through.
  if (!(lat >= 8 && lat <= 24)) throw new Refusal(400, `lat ${lat} is outside Viet Nam`);
  if (!(lng >= 102 && lng <= 110)) throw new Refusal(400, `lng ${lng} is outside Viet Nam`);
}
