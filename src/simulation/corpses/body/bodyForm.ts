import type { Bounds } from '#core/bounds.ts';
import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { PointName } from './skeleton.ts';

/** The speed limit of a corpse's points, in m/s. */
export const MAX_SPEED = 12;
/** Corpses and bags float in water deeper than this, in metres. */
export const FLOAT_DEPTH = 0.35;

/** The boat that a corpse lies in. */
export interface CorpseBoat {
  readonly group: Object3D;
  /** Radians. */
  readonly heading: number;
  /** Neither sinking nor removed. */
  readonly afloat: boolean;
  readonly type: { readonly deckY: number; readonly hull: Bounds };
  toLocal(point: V, out: V): V;
  toWorld(local: V, out: V): V;
}

/** The part of a corpse record that its body keeps up to date. */
export interface CorpsePlacement {
  /** The pelvis of a body, or the centre of a bag. */
  readonly position: V;
  /** Dropped once the boat sinks or is removed. */
  boat: CorpseBoat | undefined;
  /** Whether the body has reached deep water. */
  floating: boolean;
}

/** What a corpse collides with and floats on. */
export interface Surroundings {
  readonly vehicles: readonly {
    readonly def: { readonly radius?: number | undefined };
    /** In m/s. */
    speed(): number;
    toLocal(point: V, out: V): V;
  }[];
  /** What carries a body that comes down from the height `fromY`: the ground, or the top of an obstacle. */
  landingHeight(x: number, z: number, fromY: number): number;
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  /** Depenetrates a human-sized body from all solids. */
  pushOut(pos: V): void;
}

/** One way of simulating a corpse's points. */
export interface BodyForm {
  readonly sleeping: boolean;
  /** Whether it lies still, and will soon sleep. */
  readonly isStill: boolean;
  /** Advances the points by `dt` seconds. */
  update(dt: number): void;
  /** Applies an impulse in newton seconds to one point, and wakes the body. */
  applyImpulse(name: PointName, impulse: V): void;
  freeze(on: boolean): void;
  dispose(): void;
}

/** Metres between a body's points and the hull. */
const HULL_MARGIN = { side: 0.25, stern: 0.25, bow: 0.6 };

/** Clamps a point in boat space to the inside of the hull, with `room` metres more to the sides. */
export function keepInHull(local: V, { type: { hull } }: CorpseBoat, room = 0): void {
  const side = Math.min(HULL_MARGIN.side + room, (hull.maxX - hull.minX) / 2);
  local.x = clamp(local.x, hull.minX + side, hull.maxX - side);
  local.z = clamp(local.z, hull.minZ + HULL_MARGIN.stern, hull.maxZ - HULL_MARGIN.bow);
}
