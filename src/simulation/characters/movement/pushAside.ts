// How obstacles push a walking body aside.
import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { stepDown, supportUnder } from './meshes.ts';
import { isFar, pushLimit } from './pushLimit.ts';

const end = new V();

/**
 * Pushes a body out of what it walked into. `rise` is how much higher the ground is than at its start. Returns the height of
 * the ground where it ends.
 */
export function pushAside(character: CharacterState, start: V, rise: number, dt: number): number {
  const { world, pos, radius, body } = character;
  const support = supportUnder(character, start.y);
  let height = character.bodyHeight;
  // A stair of meshes carries the feet before it pushes them. Elsewhere they stay down, under a head that rises.
  if (world.map.staticMeshes) pos.y = Math.max(pos.y, Math.min(pos.y + body.stepUp, support));
  else height += rise;

  end.copy(pos);
  world.pushOut(pos, height, radius, body.stepUp, pushLimit(start, end, dt));
  if (isFar(end, pos, radius)) {
    world.pushOut(pos.copy(start), height, radius, body.stepUp, pushLimit(start, end, dt));
    if (isFar(start, pos, radius)) stopUnderOverhang(character, start, end, height);
  }
  const ground = pos.equals(end) ? support : supportUnder(character, start.y);
  return stepDown(character, ground, start.y);
}

/**
 * Where the ground rises under a wide overhang, the body suddenly overlaps it and would be pushed out to a distant
 * edge. Instead, allow moves that gain no height and block the rest.
 */
function stopUnderOverhang({ world, pos, radius }: CharacterState, start: V, end: V, height: number): void {
  const shoulders = Math.max(height - CHARACTER.crouchDrop, height / 2);
  world.pushOut(pos.copy(end), shoulders, radius);
  if (world.landingHeight(pos.x, pos.z, pos.y) > pos.y) world.pushOut(pos.copy(start), shoulders, radius);
}
