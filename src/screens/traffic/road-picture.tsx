/*
 * Draws the surroundings of the car as filled SVG strips, with labels, signs and the car's arrow
 * as views on top. A camera made from the props turns places into ground metres, and those into
 * spots on the picture. drawRoads goes first, since it picks the signs that the ring labels must
 * keep clear of. Within the drawing the order of the paths decides what covers what: rings, chosen
 * way, road edges, road surface, then the golden line to the lead zone.
 */
import {StyleSheet, View} from 'react-native';
import {Path, Svg} from 'react-native-svg';
import {finite} from '../../base/guards';
import type {GeoPoint} from '../../core/geo/geo-math';
import type {NearbyRoadgraphZone} from '../../core/geo/nearby-zones';
import {findLeadZone} from '../../core/traffic/lead-zone';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {ZoneSign} from './limit-sign';
import {createMapCamera, type Ground, type MapCamera, type Spot} from './map-camera';
import type {CarOnMap} from './props';
import {joinRoad} from './road-line';

interface RoadPictureProps {
  car: CarOnMap;
  /** All that are known: they tell how the road runs. */
  nearbyZones: readonly NearbyRoadgraphZone[];
  /** Those that get a sign. */
  shownZones: readonly NearbyRoadgraphZone[];
  roadName: string | null;
  /** The way that the driver has chosen. */
  corridorLine: readonly GeoPoint[];
  headingUp: boolean;
  is3D: boolean;
  rangeM: number;
  width: number;
  height: number;
  /** Lies over the upper left corner. */
  pill: {width: number; height: number};
}

/**
 * Widths and lengths on the ground are in metres, so a strip's size on the picture follows from
 * the camera.
 */
const ROAD_WIDTH_M = 88;
const PIECE_M = 300;
const MAX_SIGNS = 60;
const RINGS_M = [100, 200, 500, 1000, 2000, 5000, 10_000];

/** What the app knows of the road around the car, drawn without a map service. */
export function RoadPicture(props: RoadPictureProps) {
  const {car, width, height, headingUp, rangeM} = props;
  const {colors, isLight} = useTheme();
  const styles = useStyles();
  const camera = createMapCamera(props);
  const {corridor, road, way, signs} = drawRoads(camera, props);
  // A picture lower than 260 goes without rings. The signs are handed over because a label may not
  // stand close to one.
  const rings = height < 260 ? [] : drawRings(camera, rangeM, signs);
  const [ribbon, edge] = isLight ? [colors.surface, '#CFCABD'] : [colors.surfacePressed, '#46464E'];
  // Without a spot for the car no arrow is drawn.
  const place = camera.place([0, 0]);
  return (
    <View role="img" aria-label="Bản đồ quanh xe" style={styles.map}>
      <Svg width={width} height={height} viewBox={`0 0 ${width} ${height}`}>
        {rings.map(({meters, path}) => (
          <Path key={meters} d={path} fill={colors.borderStrong} />
        ))}
        <Path d={corridor} fill={colors.goldBorder} />
        <Path d={road.edge} fill={edge} />
        <Path d={road.ground} fill={ribbon} />
        <Path d={way} fill={colors.gold} />
      </Svg>
      {rings.map(
        ({meters, label}) =>
          label && (
            <Txt key={meters} kind="note" tone="quiet" maxFontSizeMultiplier={1} style={[styles.ring, at(label, 0)]}>
              {meters < 1000 ? `${meters} m` : `${meters / 1000} km`}
            </Txt>
          ),
      )}
      {signs.map(({zone, spot, size}) => (
        <View key={zone.id} style={[styles.sign, at(spot, size), zone.isAhead === false && styles.passed]}>
          <ZoneSign zone={zone} size={size} />
        </View>
      ))}
      {place && <CarArrow spot={place} turnDeg={headingUp ? 0 : car.bearingDeg} />}
    </View>
  );
}

/**
 * Turns the centre of a square into the left and top that an absolutely placed view needs: a sign
 * of 40 at x 200 starts at 180.
 */
const at = ({x, y}: Spot, size: number) => ({left: x - size / 2, top: y - size / 2});

/**
 * On a map that is turned with the car the arrow points straight up. On one with north up it is
 * turned by the car's bearing instead.
 */
function CarArrow({spot, turnDeg}: {spot: Spot; turnDeg: number}) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={[styles.sign, at(spot, 46), {transform: [{rotate: `${turnDeg}deg`}]}]}>
      <Svg width={46} height={46} viewBox="0 0 46 46">
        <Path
          d="M23 3 39 42 23 33.500 7 42Z"
          fill={colors.gold}
          stroke={colors.white}
          strokeWidth={2.5}
          strokeLinejoin="round"
        />
      </Svg>
    </View>
  );
}

function drawRoads(camera: MapCamera, props: RoadPictureProps) {
  const {car, nearbyZones, shownZones, roadName, corridorLine, headingUp, pill} = props;
  const turnDeg = headingUp ? car.bearingDeg : 0;
  // Bearings must be turned like the ground points, or a road would be drawn across its own zones.
  // With the car heading 90 and the map turned with it, a zone's bearing of 100 becomes 10. A zone
  // that tells no bearing takes the direction in which it lies from the car.
  const toNode = (zone: NearbyRoadgraphZone) => ({
    id: zone.id,
    at: camera.toGround(zone),
    bearingDeg: (finite(zone.bearingDeg) ?? zone.bearingToZone) - turnDeg,
  });
  const lead = findLeadZone(shownZones);
  const ownRoads = [roadName, lead?.roadName]; // Its name may change on the way to the next zone.
  // Taken from all nearby zones, not just the shown ones, because even a zone without a sign helps
  // to tell how the road bends.
  const ownZones = nearbyZones.filter(zone => ownRoads.includes(zone.roadName));
  const road = joinRoad(car.bearingDeg - turnDeg, ownZones.map(toNode));
  // In a town a street crosses at every block, and its signs are not for the driver.
  const drawn = shownZones.filter(({id, isAhead}) => isAhead !== false || road.ids.has(id));
  // Roads that the car is not on are known at one point only, so each gets a short straight piece
  // through its zone.
  const pieces = drawn.filter(({id}) => !road.ids.has(id)).map(zone => drawPiece(toNode(zone)));
  // Joins all strips into one path per width. As the whole edge path is painted before the whole
  // surface path, no edge line cuts across the surface where two roads meet.
  const draw = (widthM: number) => [...pieces, road.line].map(line => camera.drawStrip(line, widthM)).join('');

  // Half a sign tells nothing.
  const isCovered = ({x, y}: Spot, size: number) =>
    x - size / 2 < SPACE.md + pill.width && y - size / 2 < SPACE.md + pill.height;
  const signs = drawn
    .flatMap(zone => {
      // The camera may have no spot for a zone, and then size is empty too and the zone gets no
      // sign.
      const spot = camera.place(camera.toGround(zone));
      // Far signs shrink and near ones grow, but within bounds: an ordinary sign stays between
      // about 24 and 46, the lead zone's between 31 and 60.
      const size = spot && (zone === lead ? 50 : 38) * Math.max(0.62, Math.min(1.2, spot.scale));
      // The margin is more than half the size, so a sign never touches the border: one of 50 keeps
      // its centre 36 away from it, which leaves 11 free.
      return spot && size && isInView(camera, spot, size * 0.72) && !isCovered(spot, size) ? [{zone, spot, size}] : [];
    })
    .slice(0, MAX_SIGNS);
  return {
    corridor: camera.drawStrip(findNear(corridorLine, car, 2 * props.rangeM).map(camera.toGround), 160),
    road: {edge: draw(ROAD_WIDTH_M + camera.toMeters(3)), ground: draw(ROAD_WIDTH_M)},
    way: lead ? camera.drawStrip(road.lineTo(lead.id), 18) : '',
    // The nearest last: it covers the others.
    signs: signs.reverse(),
  };
}

/** A road may be hundreds of kilometres long. */
function findNear(line: readonly GeoPoint[], car: GeoPoint, meters: number): readonly GeoPoint[] {
  // A square in degrees, cheap to test for each point. With a range of 3000 m the limit is 6000 m,
  // or 0.06 degrees, which is about 6.7 km to the north and 6.2 km to the east at 21 degrees of
  // latitude.
  const isNear = ({lat, lng}: GeoPoint) =>
    Math.max(Math.abs(lat - car.lat), Math.abs(lng - car.lng)) < meters / 100_000;
  const first = line.findIndex(isNear);
  // Keeps one more point on either side, so that the line runs on out of the square instead of
  // ending at its last near point. If points 4 to 9 are near, 3 to 10 are kept. With no near point
  // there is no line.
  return first < 0 ? [] : line.slice(Math.max(0, first - 1), line.findLastIndex(isNear) + 2);
}

/**
 * A straight line of 600 m with the zone in its middle, along the zone's bearing.
 */
function drawPiece({at: [right, ahead], bearingDeg}: {at: Ground; bearingDeg: number}): Ground[] {
  const turn = (bearingDeg * Math.PI) / 180;
  return [-PIECE_M, PIECE_M].map(meters => [right + Math.sin(turn) * meters, ahead + Math.cos(turn) * meters] as const);
}

const isInView = ({width, height}: MapCamera, {x, y}: Spot, margin: number) =>
  x >= margin && x <= width - margin && y >= margin && y <= height - margin;

/** To the left of straight ahead, the farthest first. */
const LABEL_TURNS = [0.7, 0.5, 0.35, 0.22];

/** Each with a place for its length, where there is one. */
function drawRings(camera: MapCamera, rangeM: number, signs: readonly {spot: Spot}[]) {
  const isFree = (spot: Spot) => !signs.some(sign => Math.hypot(sign.spot.x - spot.x, sign.spot.y - spot.y) < 60);
  // Only rings that suit the range: for 3000 m they must lie above about 429 m and below 3000 m,
  // which leaves 500, 1000 and 2000.
  return RINGS_M.filter(meters => meters > rangeM / 7 && meters < rangeM).map(meters => {
    // Steps of 5 degrees. The 73rd point falls on the first again, which closes the circle.
    const circle = Array.from({length: 73}, (_, step): Ground => {
      const turn = (step * Math.PI) / 36;
      return [Math.sin(turn) * meters, Math.cos(turn) * meters];
    });
    const labels = LABEL_TURNS.map(turn => camera.place([-Math.sin(turn) * meters, Math.cos(turn) * meters]));
    // Tries the places from about 40 degrees left of ahead to about 13, and takes the first that
    // is 56 inside the border and at least 60 from each sign. If none is, the ring stays without
    // its length.
    const label = labels.find(spot => spot && isInView(camera, spot, 56) && isFree(spot));
    return {meters, path: camera.drawStrip(circle, camera.toMeters(1.5)), label};
  });
}

const useStyles = themed((colors, isLight) => ({
  map: {
    ...StyleSheet.absoluteFill,
    overflow: 'hidden',
    backgroundColor: isLight ? colors.surfaceElevated : colors.bgAlt,
    pointerEvents: 'none',
  },
  sign: {position: 'absolute'},
  passed: {opacity: 0.45},
  ring: {position: 'absolute'},
}));
