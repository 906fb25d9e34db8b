// The point skeleton shared by corpse bodies and visual ragdolls.
import { recordKeys } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';

interface PointDefinition {
  /** Metres from the feet of a standing character that faces −Z, with +X to its right. */
  readonly offset: Vector3Tuple;
  /** Kilograms. */
  readonly mass: number;
  /** Of its ball collider, in metres. */
  readonly radius: number;
}

export const CORPSE_POINTS = Object.freeze({
  head: { offset: [0, 1.7, 0], mass: 5, radius: 0.18 },
  neck: { offset: [0, 1.45, 0], mass: 20, radius: 0.2 },
  pelvis: { offset: [0, 0.8, 0], mass: 24, radius: 0.2 },
  shL: { offset: [-0.24, 1.4, 0], mass: 3, radius: 0.085 },
  shR: { offset: [0.24, 1.4, 0], mass: 3, radius: 0.085 },
  handL: { offset: [-0.3, 0.75, 0], mass: 2, radius: 0.085 },
  handR: { offset: [0.3, 0.75, 0], mass: 2, radius: 0.085 },
  hipL: { offset: [-0.13, 0.78, 0], mass: 5, radius: 0.085 },
  hipR: { offset: [0.13, 0.78, 0], mass: 5, radius: 0.085 },
  footL: { offset: [-0.13, 0.08, 0], mass: 3, radius: 0.085 },
  footR: { offset: [0.13, 0.08, 0], mass: 3, radius: 0.085 },
} as const satisfies Record<string, PointDefinition>);

export type PointName = keyof typeof CORPSE_POINTS;
export type Points = Readonly<Record<PointName, V>>;
/** World positions by point name. */
export type CorpsePose = Readonly<Record<PointName, Vector3Tuple>>;

export const POINT_NAMES: readonly PointName[] = recordKeys(CORPSE_POINTS);

/** In solver order. The last six are cross braces that keep the torso from collapsing. */
const LINKS: readonly (readonly [PointName, PointName])[] = [
  ['head', 'neck'],
  ['neck', 'pelvis'],
  ['neck', 'shL'],
  ['neck', 'shR'],
  ['shL', 'handL'],
  ['shR', 'handR'],
  ['pelvis', 'hipL'],
  ['pelvis', 'hipR'],
  ['hipL', 'footL'],
  ['hipR', 'footR'],
  ['shL', 'shR'],
  ['hipL', 'hipR'],
  ['shL', 'pelvis'],
  ['shR', 'pelvis'],
  ['hipL', 'neck'],
  ['hipR', 'neck'],
  ['shL', 'hipL'],
  ['shR', 'hipR'],
];

/** A distance constraint. */
export interface Link {
  readonly a: PointName;
  readonly b: PointName;
  /** The rest length in metres. */
  readonly len: number;
}

export function mapPoints<Value>(valueFor: (name: PointName) => Value): Record<PointName, Value> {
  const values = {} as Record<PointName, Value>;
  for (const name of POINT_NAMES) values[name] = valueFor(name);
  return values;
}

/** The skeleton's links, at rest in the given pose. */
export const measureLinks = (points: Points): Link[] =>
  LINKS.map(([a, b]) => ({ a, b, len: points[a].distanceTo(points[b]) }));

const MIN_LINK_LENGTH = 1e-6;
const correction = new V();

/** One relaxation pass: moves both ends of each link by half of its error. */
export function relaxLinks(points: Points, links: readonly Link[]): void {
  for (const { a, b, len } of links) {
    const length = correction.subVectors(points[b], points[a]).length() || MIN_LINK_LENGTH;
    correction.multiplyScalar((length - len) / length / 2);
    points[a].add(correction);
    points[b].sub(correction);
  }
}
