// What a map's triangle meshes add below, beside and above a body. On a map without meshes that is nothing.
import { V } from '#core/vector.ts';
import type { Ceiling, StaticMeshes } from '../../map/staticMeshes.ts';
import type { CharacterState } from '../characterState.ts';
import type { PushLimit } from '../characterWorld.ts';
import { limitPush } from './pushLimit.ts';
import { walkingHeight } from './walkingHeight.ts';

/** Metres. Only what is above the top of the head counts as a ceiling, and no ledge beside it. */
const HEAD_RADIUS = 0.1;
/** Metres. A head that is in a ceiling by less doesn't touch it. */
const MIN_OVERLAP = 0.001;
/** Rounding tolerance in metres on a ceiling that stays as high. */
const EPSILON = 1e-4;

type MeshQueries = Pick<
  StaticMeshes,
  'supportHeight' | 'pushOut' | 'wallContacts' | 'ray' | 'headroom' | 'ceiling'
>;

const NO_MESHES: MeshQueries = {
  supportHeight: ({ y }) => y,
  pushOut() {},
  wallContacts: () => [],
  ray: () => undefined,
  headroom: () => true,
  ceiling: () => undefined,
};

const meshesAround = ({ world }: CharacterState): MeshQueries => world.map.staticMeshes ?? NO_MESHES;

const foot = new V();
const origin = new V();
const way = new V();

/**
 * The height on which the body's round base rests: on a stair tread, before its centre is over it. `from` is the height of
 * its feet before the step.
 */
export function supportUnder(character: CharacterState, from: number): number {
  const { pos, bodyHeight, radius, body } = character;
  foot.set(pos.x, walkingHeight(character, pos.x, pos.z), pos.z);
  return meshesAround(character).supportHeight(foot, bodyHeight, radius, body.stepUp, from);
}

/**
 * Pushes a body that steps down out of the walls that it touches only there. Returns the height of the ground where it
 * ends. One that walks off an edge begins to fall instead.
 */
export function stepDown(character: CharacterState, ground: number, from: number): number {
  const { pos, body } = character;
  if (ground >= pos.y || ground < pos.y - body.stepUp) return ground;
  const { bodyHeight, radius } = character;
  meshesAround(character).pushOut(foot.set(pos.x, ground, pos.z), bodyHeight, radius, body.stepUp);
  if (foot.x === pos.x && foot.z === pos.z) return ground;
  pos.x = foot.x;
  pos.z = foot.z;
  return supportUnder(character, from);
}

/** Pushes a body in the air out of the walls that are more than `reach` metres above its feet. */
export function pushOutOfMeshes(character: CharacterState, reach: number, limit: PushLimit): void {
  const { pos, bodyHeight, radius } = character;
  const { x, z } = pos;
  meshesAround(character).pushOut(pos, bodyHeight, radius, reach);
  limitPush(x, z, pos, radius, limit);
}

/** Whether the body overlaps a wall by more than `overlap` metres. It isn't pushed where there is no room beside it. */
export function touchesWall(character: CharacterState, feet: V, overlap: number): boolean {
  const { bodyHeight, radius, body } = character;
  return meshesAround(character).wallContacts(feet, bodyHeight, radius - overlap, body.stepUp).length > 0;
}

/** Whether a horizontal move takes the body's axis through a triangle at a height above its feet. */
export function crossesWall(character: CharacterState, from: V, to: V, height: number): boolean {
  origin.set(from.x, to.y + height, from.z);
  way.set(to.x - from.x, 0, to.z - from.z);
  const distance = way.length();
  return distance > 0 && !!meshesAround(character).ray(origin, way.divideScalar(distance), distance);
}

/** Whether a body at (x, z) has room above its feet to rise by some metres. */
export function canRise(character: CharacterState, x: number, z: number, rise: number): boolean {
  const { pos, bodyHeight, body } = character;
  return meshesAround(character).headroom(x, z, pos.y, bodyHeight + rise, 0, body.stepUp + rise);
}

/**
 * Turns a horizontal move, which ends with the feet at height `y`, along a ceiling that is too low there. Returns false if
 * it is blocked. A body that is already below too low a ceiling may move wherever that gets no lower.
 */
export function followCeiling(character: CharacterState, y: number, move: V): boolean {
  const { world, pos } = character;
  let feet = y;
  for (let attempt = 0; attempt < 2; attempt++) {
    const x = pos.x + move.x;
    const z = pos.z + move.z;
    if (attempt > 0) feet = Math.max(y, world.landingHeight(x, z, pos.y));
    const ceiling = lowCeiling(character, x, feet, z);
    if (!ceiling || !isLower(ceiling, lowCeiling(character, pos.x, pos.y, pos.z))) return true;
    const into = move.x * ceiling.x + move.z * ceiling.z;
    if (into >= 0) return false;
    move.x -= ceiling.x * into;
    move.z -= ceiling.z * into;
  }
  return false;
}

/** Whether a ceiling that is too low gets lower between two points for the feet. */
export function isUnderLower(character: CharacterState, to: V, from: V): boolean {
  const ceiling = lowCeiling(character, to.x, to.y, to.z);
  return !!ceiling && isLower(ceiling, lowCeiling(character, from.x, from.y, from.z));
}

const isLower = (ceiling: Ceiling, other: Ceiling | undefined): boolean =>
  !other || ceiling.height < other.height - EPSILON;

function lowCeiling(character: CharacterState, x: number, y: number, z: number): Ceiling | undefined {
  const { bodyHeight, body } = character;
  return meshesAround(character).ceiling(x, z, y, bodyHeight - MIN_OVERLAP, HEAD_RADIUS, body.stepUp);
}
