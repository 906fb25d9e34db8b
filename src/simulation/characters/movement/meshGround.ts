// Standing on triangle meshes.
import { V } from '#core/vector.ts';
import type { StaticMeshes } from '../../map/staticMeshes.ts';
import type { CharacterState } from '../characterState.ts';

const foot = new V();

/**
 * The height on which the body's round base rests: on a stair tread, before its centre is over it. `from` is the height of
 * its feet before the step.
 */
export function supportUnder(
  { world, pos, bodyHeight, radius, body }: CharacterState,
  meshes: StaticMeshes,
  from: number,
): number {
  const centre = world.landingHeight(pos.x, pos.z, pos.y);
  return meshes.supportHeight(foot.set(pos.x, centre, pos.z), bodyHeight, radius, body.stepUp, from);
}

/**
 * Pushes a body that steps down out of the walls that it touches only there. Returns the height of the ground where it
 * ends. One that walks off an edge begins to fall instead.
 */
export function settle(
  character: CharacterState,
  meshes: StaticMeshes,
  ground: number,
  from: number,
): number {
  const { pos, bodyHeight, radius, body } = character;
  if (ground >= pos.y || ground < pos.y - body.stepUp) return ground;
  meshes.pushOut(foot.set(pos.x, ground, pos.z), bodyHeight, radius, body.stepUp);
  if (foot.x === pos.x && foot.z === pos.z) return ground;
  pos.x = foot.x;
  pos.z = foot.z;
  return supportUnder(character, meshes, from);
}
