import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import type { BuiltMap, CircleCollider, Platform, Solid } from '../map/builtMap.ts';
import { PLATFORM_EDGE, PLATFORM_THICKNESS } from '../map/mapRecord.ts';

/** The dimensions of a walking body, in metres. */
export interface WalkingBody {
  /** Its radius. */
  readonly clearance: number;
  /** It steps over obstacles up to this height above its feet, and needs free space from here to `bodyHigh`. */
  readonly bodyLow: number;
  /** Its height. */
  readonly bodyHigh: number;
  /** The maximum step height. */
  readonly maxStep: number;
  /** How far from its middle there must still be ground, or water in which one can wade. Default: 0. */
  readonly footing?: number;
}

/** A box that rises no more than this above the ground is no obstacle. */
const FLUSH_METRES = 0.05;
/** On stairs, the steps within a body's radius rise up to this height above its feet. */
const STAIRS_METRES = 0.5;
const NO_FLOORS: readonly number[] = [];
/** Extra separation after a push-out, so that the body no longer touches. */
const SKIN_WIDTH_METRES = 0.002;

/**
 * A broad-phase cache: the colliders of a small area, gathered once from the map's indexes for many point queries. Door
 * leaves are excluded, since passing them depends on the character.
 */
export class LocalColliders {
  readonly #map: BuiltMap;
  readonly #body: WalkingBody;
  readonly #solids: Solid[] = [];
  readonly #cylinders: CircleCollider[] = [];
  readonly #platforms: Platform[] = [];
  readonly #floors: number[] = [];
  #minX = Infinity;
  #minZ = Infinity;
  #maxX = -Infinity;
  #maxZ = -Infinity;

  /** A rectangle expanded by the clearance extends this far at its corners. */
  readonly #reach: number;

  constructor(map: BuiltMap, body: WalkingBody) {
    this.#map = map;
    this.#body = body;
    this.#reach = body.clearance * Math.SQRT2;
  }

  /** Gathers the colliders that a body centred within these bounds may touch. */
  gather(minX: number, minZ: number, maxX: number, maxZ: number): this {
    this.#setBounds(minX, minZ, maxX, maxZ);
    const { solidIndex, colliderIndex, platformIndex } = this.#map;
    const x0 = minX - this.#reach;
    const z0 = minZ - this.#reach;
    const x1 = maxX + this.#reach;
    const z1 = maxZ + this.#reach;
    solidIndex.within(x0, z0, x1, z1, this.#solids, this.#isSolidInReach);
    platformIndex.within(x0, z0, x1, z1, this.#platforms, this.#isInReach);
    colliderIndex.within(x0, z0, x1, z1, this.#cylinders);
    return this;
  }

  // Made once, since walkers gather many times in every step.
  readonly #isInReach = ({ rect: { cx, cz, ux, uz, halfLen, halfWid } }: Solid | Platform): boolean => {
    const reach = this.#reach;
    const halfX = Math.abs(ux) * halfLen + Math.abs(uz) * halfWid;
    const halfZ = Math.abs(uz) * halfLen + Math.abs(ux) * halfWid;
    return (
      cx + halfX >= this.#minX - reach &&
      cx - halfX <= this.#maxX + reach &&
      cz + halfZ >= this.#minZ - reach &&
      cz - halfZ <= this.#maxZ + reach
    );
  };
  readonly #isSolidInReach = (solid: Solid): boolean => !solid.dynamicDoor && this.#isInReach(solid);

  /** Gathers the colliders within `reach` metres of a point from another, wider cache. */
  select(wide: LocalColliders, x: number, z: number, reach: number): this {
    this.#setBounds(x - reach, z - reach, x + reach, z + reach);
    const margin = reach + this.#body.clearance;
    filterInto(wide.#solids, this.#solids, ({ rect }) => rect.contains(x, z, margin));
    filterInto(wide.#platforms, this.#platforms, ({ rect }) => rect.contains(x, z, margin));
    filterInto(
      wide.#cylinders,
      this.#cylinders,
      (cylinder) =>
        Math.abs(cylinder.x - x) < cylinder.r + margin && Math.abs(cylinder.z - z) < cylinder.r + margin,
    );
    return this;
  }

  /** Whether there is only terrain here. */
  get isEmpty(): boolean {
    return (
      this.#solids.length + this.#platforms.length + this.#cylinders.length === 0 && !this.#map.staticMeshes
    );
  }

  /** Invalidates the cache, since colliders may have moved. */
  reset(): this {
    this.#minX = Infinity;
    return this;
  }

  /** Whether the point lies within the gathered bounds. */
  covers(x: number, z: number): boolean {
    return x >= this.#minX && x <= this.#maxX && z >= this.#minZ && z <= this.#maxZ;
  }

  /** The heights of all platforms and mesh floors at the point, unordered. The array is reused by the next call. */
  floors(x: number, z: number): readonly number[] {
    const floors = this.#floors;
    floors.length = 0;
    for (const { rect, top } of this.#platforms) if (rect.contains(x, z, PLATFORM_EDGE)) floors.push(top);
    const { staticMeshes } = this.#map;
    if (staticMeshes) floors.push(...staticMeshes.heights(x, z));
    return floors;
  }

  /** The standing height for a body arriving from `fromY`: the highest surface within step height. */
  surfaceHeight(x: number, z: number, fromY: number): number {
    const reach = fromY + this.#body.maxStep;
    let y = this.#map.heightAt(x, z);
    for (const { rect, top } of this.#platforms)
      if (top > y && top <= reach && rect.contains(x, z, PLATFORM_EDGE)) y = top;
    const { staticMeshes } = this.#map;
    const floors = staticMeshes?.heights(x, z) ?? NO_FLOORS;
    for (const floor of floors) if (floor > y && floor <= reach) y = floor;
    return y;
  }

  /** Whether the body fits at the point with its feet at y, ignoring the terrain. */
  bodyFits(x: number, z: number, y: number): boolean {
    const { bodyHigh, clearance, maxStep } = this.#body;
    const { staticMeshes } = this.#map;
    if (staticMeshes && !staticMeshes.fits(x, z, y, bodyHigh, clearance, maxStep)) return false;
    if (this.#isFree(x, z, y, y)) return true;
    // Next to a step the body is partly on it, so test at the step's height.
    const step = this.#stepBeside(x, z, y);
    return step > y && this.#isFree(x, z, step, y);
  }

  /** Pushes a body horizontally out of the colliders that it overlaps, in one pass: it may end up inside another. */
  pushOut(p: V): void {
    const { bodyLow, bodyHigh, clearance, maxStep } = this.#body;
    const radius = clearance + SKIN_WIDTH_METRES;
    for (const { rect, minY, maxY, walkable } of this.#solids) {
      const low = walkable ? Math.max(bodyLow, Math.min(maxStep, STAIRS_METRES)) : bodyLow;
      if (minY < p.y + bodyHigh && maxY > p.y + low) pushOutSquare(rect, p, radius);
    }
    for (const { x, z, r, top } of this.#cylinders) {
      const distance = Math.hypot(p.x - x, p.z - z);
      if (top <= p.y + bodyLow || distance >= r + radius || distance === 0) continue;
      p.x = x + ((p.x - x) / distance) * (r + radius);
      p.z = z + ((p.z - z) / distance) * (r + radius);
    }
    this.#map.staticMeshes?.pushOut(p, bodyHigh, radius, maxStep);
  }

  #setBounds(minX: number, minZ: number, maxX: number, maxZ: number): void {
    this.#minX = minX;
    this.#minZ = minZ;
    this.#maxX = maxX;
    this.#maxZ = maxZ;
  }

  #stepBeside(x: number, z: number, y: number): number {
    const { clearance, maxStep } = this.#body;
    let step = y;
    for (const { rect, top } of this.#platforms) {
      const isStep = top > step && top <= y + maxStep;
      if (isStep && rect.contains(x, z, clearance) && !rect.contains(x, z)) step = top;
    }
    return step;
  }

  /** Tests the body standing at height y, while its centre is still over ground at height `feet`. */
  #isFree(x: number, z: number, y: number, feet: number): boolean {
    const { bodyLow, bodyHigh, clearance, maxStep } = this.#body;
    const low = y + bodyLow;
    const high = y + bodyHigh;
    for (const { rect, minY, maxY, walkable } of this.#solids) {
      const passesUpTo =
        walkable === undefined ? low : walkable ? Math.min(low, feet + maxStep) : feet + FLUSH_METRES;
      if (minY < high && maxY > passesUpTo && rect.contains(x, z, clearance)) return false;
    }
    for (const { rect, top, thickness = PLATFORM_THICKNESS } of this.#platforms) {
      if (top > low && top - thickness < high && rect.contains(x, z, clearance)) return false;
    }
    for (const cylinder of this.#cylinders) {
      if (cylinder.top > low && (cylinder.x - x) ** 2 + (cylinder.z - z) ** 2 < (cylinder.r + clearance) ** 2)
        return false;
    }
    return true;
  }
}

/** Pushes a square body, aligned with the rectangle, out of it along the axis of least penetration. */
function pushOutSquare(rect: OrientedRect, p: V, radius: number): void {
  const { cx, cz, ux, uz, halfLen, halfWid } = rect;
  const along = (p.x - cx) * ux + (p.z - cz) * uz;
  const across = (p.z - cz) * ux - (p.x - cx) * uz;
  const outAlong = halfLen + radius - Math.abs(along);
  const outAcross = halfWid + radius - Math.abs(across);
  if (outAlong <= 0 || outAcross <= 0) return;
  const moveAlong = outAlong < outAcross ? Math.sign(along || 1) * outAlong : 0;
  const moveAcross = outAlong < outAcross ? 0 : Math.sign(across || 1) * outAcross;
  p.x += ux * moveAlong - uz * moveAcross;
  p.z += uz * moveAlong + ux * moveAcross;
}

function filterInto<Item>(from: readonly Item[], to: Item[], predicate: (item: Item) => boolean): void {
  let count = 0;
  for (const item of from) if (predicate(item)) to[count++] = item;
  to.length = count;
}
