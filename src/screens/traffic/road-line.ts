import {angularDiffDeg} from '../../core/geo/geo-math';
import type {Ground} from './map-camera';

/** A place on a road, and where the road leads there. */
interface RoadNode {
  id: string;
  at: Ground;
  bearingDeg: number;
}

const MAX_GAP_M = 5000;
const MAX_BEND_DEG = 60;
const STEPS = 12;

interface RoadLine {
  /** From behind the car to what lies farthest ahead. */
  line: Ground[];
  /** Of the zones that it passes. */
  ids: ReadonlySet<string>;
  /** From the car to a zone; empty for one that the road does not pass. */
  lineTo(id: string): Ground[];
}

/** The road that the car is on, as far as the zones along it tell. All bearings are as the map is turned. */
export function joinRoad(carBearingDeg: number, nodes: readonly RoadNode[]): RoadLine {
  const car: RoadNode = {id: '', at: [0, 0], bearingDeg: carBearingDeg};
  const [sin, cos] = unit(carBearingDeg);
  const aheadOf = ({at: [right, ahead]}: RoadNode) => right * sin + ahead * cos;
  const sorted = [...nodes].sort((a, b) => aheadOf(a) - aheadOf(b));

  const ahead = follow(
    car,
    sorted.filter(node => aheadOf(node) > 0),
  );
  const behind = follow(turnRound(car), sorted.filter(node => aheadOf(node) <= 0).reverse());
  return {
    line: [...behind.line.reverse(), ...ahead.line.slice(1)],
    ids: new Set([...ahead.ends.keys(), ...behind.ends.keys()]),
    lineTo: id => ahead.line.slice(0, ahead.ends.get(id) ?? 0),
  };
}

/** From node to node as long as the next one can lie on the same road; past the last one a little straight on. */
function follow(start: RoadNode, nodes: readonly RoadNode[]) {
  const line = [start.at];
  /** How many points lead to each zone. */
  const ends = new Map<string, number>();
  let last = start;
  for (const node of nodes) {
    const [dx, dy] = [node.at[0] - last.at[0], node.at[1] - last.at[1]];
    const length = Math.hypot(dx, dy);
    const wayDeg = (Math.atan2(dx, dy) * 180) / Math.PI;
    // A zone may tell the direction of the oncoming traffic.
    const next = angularDiffDeg(node.bearingDeg, wayDeg) > 90 ? turnRound(node) : node;
    const bendDeg = Math.max(angularDiffDeg(last.bearingDeg, wayDeg), angularDiffDeg(next.bearingDeg, wayDeg));
    if (length > MAX_GAP_M || bendDeg > MAX_BEND_DEG) continue;
    line.push(...curve(last, next, length));
    ends.set(node.id, line.length);
    last = next;
  }
  line.push(goOn(last, STUB_M));
  return {line, ends};
}

const STUB_M = 600;

const unit = (bearingDeg: number): Ground => {
  const turn = (bearingDeg * Math.PI) / 180;
  return [Math.sin(turn), Math.cos(turn)];
};

const turnRound = (node: RoadNode): RoadNode => ({...node, bearingDeg: node.bearingDeg + 180});

const goOn = ({at, bearingDeg}: RoadNode, meters: number): Ground => {
  const [right, ahead] = unit(bearingDeg);
  return [at[0] + right * meters, at[1] + ahead * meters];
};

/** Leaves the one and reaches the other in the direction of their road. */
function curve(from: RoadNode, to: RoadNode, length: number): Ground[] {
  const [leave, reach] = [unit(from.bearingDeg), unit(to.bearingDeg)];
  return Array.from({length: STEPS}, (_, step) => {
    const t = (step + 1) / STEPS;
    const [t2, t3] = [t * t, t * t * t];
    const at = (axis: 0 | 1) =>
      (2 * t3 - 3 * t2 + 1) * from.at[axis] +
      (t3 - 2 * t2 + t) * length * leave[axis] +
      (3 * t2 - 2 * t3) * to.at[axis] +
      (t3 - t2) * length * reach[axis];
    return [at(0), at(1)] as const;
  });
}
