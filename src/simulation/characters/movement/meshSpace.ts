// Where triangle meshes leave room for a body.
import { V } from '#core/vector.ts';
import type { Ceiling, StaticMeshes } from '../../map/staticMeshes.ts';
import type { CharacterState } from '../characterState.ts';

/** Metres. Only what is above the top of the head counts as a ceiling, and no ledge beside it. */
const HEAD_RADIUS = 0.1;
/** Metres. A head that is in a ceiling by less doesn't touch it. */
const MIN_OVERLAP = 0.001;
/** Rounding tolerance in metres on a ceiling that stays as high. */
const EPSILON = 1e-4;

const origin = new V();
const way = new V();

/**
 * Turns a horizontal move, which ends with the feet at height `y`, along a ceiling that is too low there. Returns false if
 * it is blocked. A body that is already below too low a ceiling may move wherever that gets no lower.
 */
export function followCeiling(character: CharacterState, meshes: StaticMeshes, y: number, move: V): boolean {
  const { world, pos } = character;
  let feet = y;
  for (let attempt = 0; attempt < 2; attempt++) {
    const x = pos.x + move.x;
    const z = pos.z + move.z;
    if (attempt > 0) feet = Math.max(y, world.landingHeight(x, z, pos.y));
    const ceiling = lowCeiling(character, meshes, x, feet, z);
    if (!isLower(ceiling, lowCeiling(character, meshes, pos.x, pos.y, pos.z))) return true;
    const into = move.x * ceiling.x + move.z * ceiling.z;
    if (into >= 0) return false;
    move.x -= ceiling.x * into;
    move.z -= ceiling.z * into;
  }
  return false;
}

/** Whether a horizontal move takes the body's axis through a triangle at a height above its feet. */
export function crossesWall(meshes: StaticMeshes, from: V, to: V, height: number): boolean {
  origin.set(from.x, to.y + height, from.z);
  way.set(to.x - from.x, 0, to.z - from.z);
  const distance = way.length();
  return distance > 0 && !!meshes.ray(origin, way.divideScalar(distance), distance);
}

/** Whether a ceiling that is too low gets lower between two points for the feet. */
export function isUnderLower(character: CharacterState, meshes: StaticMeshes, to: V, from: V): boolean {
  const over = ({ x, y, z }: V): Ceiling | undefined => lowCeiling(character, meshes, x, y, z);
  return isLower(over(to), over(from));
}

const isLower = (ceiling: Ceiling | undefined, other: Ceiling | undefined): ceiling is Ceiling =>
  !!ceiling && (!other || ceiling.height < other.height - EPSILON);

const lowCeiling = (
  { bodyHeight, body }: CharacterState,
  meshes: StaticMeshes,
  x: number,
  y: number,
  z: number,
): Ceiling | undefined => meshes.ceiling(x, z, y, bodyHeight - MIN_OVERLAP, HEAD_RADIUS, body.stepUp);
