// Free flight of the editing character, with or without collision.
import { V } from '#core/vector.ts';
import type { AuthoringMotion } from '#game/sandbox/workflow/authoringMotion.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

/** Metres per second. */
const SPEED = { normal: 9, fast: 28 };
/** A longer move could pass through a thin wall. */
const MAX_SUBSTEP_METRES = 0.2;

const move = new V();

/** Flies along the view direction; `vertical` is straight up or down. */
export function fly(
  world: World,
  character: Character,
  { forward, side, vertical }: AuthoringMotion,
  dt: number,
  { fast, collide }: { readonly fast: boolean; readonly collide: boolean },
): void {
  const { pos, yaw } = character;
  character.lookDir(move).multiplyScalar(forward);
  move.x += Math.cos(yaw) * side;
  move.y += vertical;
  move.z -= Math.sin(yaw) * side;
  move.clampLength(0, 1).multiplyScalar((fast ? SPEED.fast : SPEED.normal) * dt);
  character.state = 'air';
  character.moving = false;
  character.vel.set(0, 0, 0);
  if (!collide) {
    pos.add(move);
    return;
  }
  const substeps = Math.ceil(move.length() / MAX_SUBSTEP_METRES);
  move.divideScalar(substeps || 1);
  for (let step = 0; step < substeps; step++) slide(world, character, move);
}

function slide(world: World, character: Character, { x, y, z }: V): void {
  const { pos, bodyHeight, radius } = character;
  const fromY = pos.y;
  pos.y += y;
  if (y > 0 && !world.canOccupyHeight(character, bodyHeight)) pos.y = fromY;
  pos.x += x;
  pos.z += z;
  world.pushOut(pos, bodyHeight, radius);
  pos.y = Math.max(pos.y, world.landingHeight(pos.x, pos.z, fromY));
}
