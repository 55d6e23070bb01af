/*
 * Draws the played road as a small map with the car and the zones along it, and lists the next
 * zones ahead. Car and zones are projected onto the same road line, so their kilometres can be
 * compared to tell what is passed from what is still to come. Without a played road only the bare
 * position is written.
 */
import {useMemo} from 'react';
import {getSpeedLimitKmh, type Road, stretchAt} from '../peers/server/roads';
import {STREET} from '../peers/server/zones';
import {projectPointOntoCorridor} from '../src/core/geo/corridor-geometry';
import type {GeoPoint} from '../src/core/geo/geo-math';
import type {RoadgraphZone} from '../src/core/geo/nearby-zones';
import {type Fix, findRoad} from './drive';
import {scene} from './scene';

/** The car on its road, among the zones that it passes. */
export function RoadMap({fix, zones}: {fix: Fix; zones: RoadgraphZone[]}) {
  const road = findRoad(scene().get('drive'));
  return road ? (
    <Drive fix={fix} road={road} zones={zones} />
  ) : (
    <p className="quiet">{`Vị trí ${fix.lat.toFixed(4)}, ${fix.lng.toFixed(4)}`}</p>
  );
}

function Drive({fix, road, zones}: {fix: Fix; road: Road; zones: RoadgraphZone[]}) {
  const {width, height, place} = useMemo(() => drawMap(road.line.points), [road]);
  // In order of kilometres, so that the list below finds the nearest zones ahead in its first
  // four. `fix` is left out of the dependencies: while road and zones stay the same objects, a
  // moving car does not project every zone again.
  const passing = useMemo(
    () => zones.flatMap(zone => findOnRoad(road, zone)).sort((a, b) => a.atKm - b.atKm),
    [road, zones],
  );
  const {kmAlongRoute: km} = projectPointOntoCorridor(fix, road.line);
  const [x, y] = place(fix);
  return (
    <section aria-label="Đường đi" className="road">
      <svg viewBox={`0 0 ${width} ${height}`} aria-hidden>
        <polyline points={road.line.points.map(place).join(' ')} />
        {passing.map(({zone, atKm}) => {
          const [cx, cy] = place(zone);
          // Dots shrink in a crowd: up to 23 zones keep the radius 1.5, while 70 zones get 0.5
          // each.
          const radius = Math.min(1.5, 35 / passing.length);
          return <circle key={zone.id} cx={cx} cy={cy} r={radius} className={atKm > km ? zone.kind : 'passed'} />;
        })}
        <path d="M0-4 3 3.5 0 2-3 3.5z" transform={`translate(${x} ${y}) rotate(${fix.bearingDeg})`} />
      </svg>
      <div>
        <p>
          <b>{Math.round(fix.speedKmh)} km/h</b>
          {` trên ${stretchAt(road, km).name}, giới hạn ${getSpeedLimitKmh(road, km)}`}
        </p>
        <p className="quiet">{`Km ${round(km)} trên ${road.line.totalKm}`}</p>
        <ol aria-label="Sắp tới">
          {passing
            .filter(({atKm}) => atKm > km)
            .slice(0, 4)
            .map(({zone, atKm}) => (
              <li key={zone.id}>
                <span>{`${round(atKm - km)} km`}</span>
                {[zone.name, zone.speedLimitKmh].filter(Boolean).join(' ')}
              </li>
            ))}
        </ol>
      </div>
    </section>
  );
}

const round = (km: number) => km.toFixed(1).replace('.', ',');

const NEAR_KM = 0.3;

/** With its place on the way; nothing for a zone of another road or street. */
function findOnRoad(road: Road, zone: RoadgraphZone) {
  if (zone.roadClass === STREET) return [];
  const {lateralDistanceKm, kmAlongRoute: atKm} = projectPointOntoCorridor(zone, road.line);
  // An array, because the `flatMap` in `Drive` then drops the misses by itself. A zone exactly 0.3
  // km aside is already left out.
  return lateralDistanceKm < NEAR_KM ? [{zone, atKm}] : [];
}

/** The longer side has 100 units, with some room at the edges for the car. */
function drawMap(points: GeoPoint[]) {
  const [lats, lngs] = [points.map(({lat}) => lat), points.map(({lng}) => lng)];
  const [north, west] = [Math.max(...lats), Math.min(...lngs)];
  // A degree of longitude gets shorter away from the equator: at 60° north it counts half. The
  // northern edge sets the factor for the whole map.
  const lngScale = Math.cos((north * Math.PI) / 180);
  const [tall, wide] = [north - Math.min(...lats), (Math.max(...lngs) - west) * lngScale];
  // One scale for both directions keeps the road's shape. A road 0.5 tall and 1 wide gets 90 units
  // per degree, and so a map 100 wide and 55 high. The points must not all coincide, or the
  // divisor is 0.
  const unit = (100 - 2 * EDGE) / Math.max(tall, wide);
  return {
    width: wide * unit + 2 * EDGE,
    height: tall * unit + 2 * EDGE,
    // Latitude grows upwards but y in an SVG grows downwards, hence `north - lat`.
    place: ({lat, lng}: GeoPoint) => [EDGE + (lng - west) * lngScale * unit, EDGE + (north - lat) * unit] as const,
  };
}

const EDGE = 5;
