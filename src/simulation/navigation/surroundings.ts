import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import type { BuiltMap, CircleCollider, Platform, Solid } from '../map/builtMap.ts';
import { PLATFORM_THICKNESS } from '../map/mapRecord.ts';

/** The room that a walking body needs. Metres. */
export interface WalkingBody {
  /** The radius around its middle. */
  readonly clearance: number;
  /** Obstacles that end this high above its feet are stepped over; it needs free space from there ... */
  readonly bodyLow: number;
  /** ... up to here. */
  readonly bodyHigh: number;
  /** The largest difference in height that it takes in one move. */
  readonly maxStep: number;
}

const NO_FLOORS: readonly number[] = [];
/** A pushed body stands a hair's breadth away, in metres, so that it does not touch any more. */
const HAIR = 0.002;

/**
 * What stands on a stretch of ground, gathered once from the map's indexes for many questions about its points.
 * The leaves of doors are left out: who may pass them depends on the walker.
 */
export class Surroundings {
  readonly #map: BuiltMap;
  readonly #body: WalkingBody;
  readonly #solids: Solid[] = [];
  readonly #posts: CircleCollider[] = [];
  readonly #decks: Platform[] = [];
  readonly #floors: number[] = [];
  #minX = Infinity;
  #minZ = Infinity;
  #maxX = -Infinity;
  #maxZ = -Infinity;

  constructor(map: BuiltMap, body: WalkingBody) {
    this.#map = map;
    this.#body = body;
  }

  /** Gathers what a body may meet whose middle stays within these bounds. */
  gather(minX: number, minZ: number, maxX: number, maxZ: number): this {
    this.#setBounds(minX, minZ, maxX, maxZ);
    const { solidIndex, colliderIndex, platformIndex } = this.#map;
    const { clearance } = this.#body;
    // A rectangle grown by the clearance reaches that much farther at its corners.
    const reach = clearance * Math.SQRT2;
    const [x0, z0, x1, z1] = [minX - reach, minZ - reach, maxX + reach, maxZ + reach];
    const inReach = ({ rect: { cx, cz, ux, uz, halfLen, halfWid } }: Solid | Platform): boolean => {
      const halfX = Math.abs(ux) * halfLen + Math.abs(uz) * halfWid;
      const halfZ = Math.abs(uz) * halfLen + Math.abs(ux) * halfWid;
      return cx + halfX >= x0 && cx - halfX <= x1 && cz + halfZ >= z0 && cz - halfZ <= z1;
    };
    const solids = solidIndex.within(x0, z0, x1, z1, this.#solids);
    copyWanted(solids, solids, (solid) => !solid.dynamicDoor && inReach(solid));
    const decks = platformIndex.within(x0, z0, x1, z1, this.#decks);
    copyWanted(decks, decks, inReach);
    colliderIndex.within(x0, z0, x1, z1, this.#posts);
    return this;
  }

  /** Takes over what a body may meet within `reach` metres of a point, out of what another has gathered. */
  select(wide: Surroundings, x: number, z: number, reach: number): this {
    this.#setBounds(x - reach, z - reach, x + reach, z + reach);
    const margin = reach + this.#body.clearance;
    copyWanted(wide.#solids, this.#solids, ({ rect }) => rect.contains(x, z, margin));
    copyWanted(wide.#decks, this.#decks, ({ rect }) => rect.contains(x, z, margin));
    copyWanted(
      wide.#posts,
      this.#posts,
      (post) => Math.abs(post.x - x) < post.r + margin && Math.abs(post.z - z) < post.r + margin,
    );
    return this;
  }

  /** Whether nothing but the ground is here. */
  get isBare(): boolean {
    return this.#solids.length + this.#decks.length + this.#posts.length === 0 && !this.#map.staticMeshes;
  }

  /** Forgets what was gathered; it may have moved since. */
  reset(): this {
    this.#minX = Infinity;
    return this;
  }

  /** Whether the point lies where everything was gathered. */
  covers(x: number, z: number): boolean {
    return x >= this.#minX && x <= this.#maxX && z >= this.#minZ && z <= this.#maxZ;
  }

  /** The tops of all decks and floors under the point, in no order; the list is good until the next call. */
  floors(x: number, z: number): readonly number[] {
    const floors = this.#floors;
    floors.length = 0;
    for (const { rect, top } of this.#decks) if (rect.contains(x, z)) floors.push(top);
    const { staticMeshes } = this.#map;
    if (staticMeshes) floors.push(...staticMeshes.heights(x, z));
    return floors;
  }

  /** The height on which a walker that comes from `fromY` stands: the highest one within a step. */
  surfaceHeight(x: number, z: number, fromY: number): number {
    const reach = fromY + this.#body.maxStep;
    let y = this.#map.heightAt(x, z);
    for (const { rect, top } of this.#decks) if (top > y && top <= reach && rect.contains(x, z)) y = top;
    const { staticMeshes } = this.#map;
    const floors = staticMeshes?.heights(x, z) ?? NO_FLOORS;
    for (const floor of floors) if (floor > y && floor <= reach) y = floor;
    return y;
  }

  /** Whether the body has room over the point with its feet at y, wherever the ground lies. */
  bodyFits(x: number, z: number, y: number): boolean {
    const { bodyHigh, clearance, maxStep } = this.#body;
    const { staticMeshes } = this.#map;
    if (staticMeshes && !staticMeshes.fits(x, z, y, bodyHigh, clearance, maxStep)) return false;
    if (this.#isFree(x, z, y)) return true;
    // Beside a step the body already stands on it with one foot: there it must be free.
    const step = this.#stepBeside(x, z, y);
    return step > y && this.#isFree(x, z, step);
  }

  /** Moves a body sideways out of what it stands in, as the walls would push it: it may land in another one. */
  pushOut(p: V): void {
    const { bodyLow, bodyHigh, clearance, maxStep } = this.#body;
    const radius = clearance + HAIR;
    for (const { rect, minY, maxY } of this.#solids) {
      if (minY < p.y + bodyHigh && maxY > p.y + bodyLow) pushOutSquare(rect, p, radius);
    }
    for (const { x, z, r, top } of this.#posts) {
      const apart = Math.hypot(p.x - x, p.z - z);
      if (top <= p.y + bodyLow || apart >= r + radius || apart === 0) continue;
      p.x = x + ((p.x - x) / apart) * (r + radius);
      p.z = z + ((p.z - z) / apart) * (r + radius);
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
    for (const { rect, top } of this.#decks) {
      const isStep = top > step && top <= y + maxStep;
      if (isStep && rect.contains(x, z, clearance) && !rect.contains(x, z)) step = top;
    }
    return step;
  }

  #isFree(x: number, z: number, y: number): boolean {
    const { bodyLow, bodyHigh, clearance } = this.#body;
    const low = y + bodyLow;
    const high = y + bodyHigh;
    for (const { rect, minY, maxY } of this.#solids) {
      if (minY < high && maxY > low && rect.contains(x, z, clearance)) return false;
    }
    for (const { rect, top } of this.#decks) {
      if (top > low && top - PLATFORM_THICKNESS < high && rect.contains(x, z, clearance)) return false;
    }
    for (const post of this.#posts) {
      if (post.top > low && Math.hypot(post.x - x, post.z - z) < post.r + clearance) return false;
    }
    return true;
  }
}

/** Moves a square body, turned like the rectangle, out of it by the shortest way. */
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

function copyWanted<Item>(from: readonly Item[], to: Item[], isWanted: (item: Item) => boolean): void {
  let count = 0;
  for (const item of from) if (isWanted(item)) to[count++] = item;
  to.length = count;
}
