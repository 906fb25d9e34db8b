import { WALK_PHASE_RATE } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';

/** Maximum metres between collision checks. */
const SUBSTEP = 0.15;
/** Horizontal metres. A shorter move counts as standing still. */
const MIN_MOVE = 1e-7;

const point = new V();
const next = new V();
const place = { pos: next, radius: 0 };

/** Moves a character by a displacement, with or without collision. */
export function moveBody(character: CharacterState, delta: V, dt: number, collision: boolean): void {
  const { world, pos, radius } = character;
  const height = character.bodyHeight;
  const count = Math.max(1, Math.ceil(delta.length() / SUBSTEP));
  place.radius = radius;
  point.copy(pos);
  for (let n = 0; n < count; n++) {
    next.copy(point).addScaledVector(delta, 1 / count);
    if (collision) {
      world.pushOut(next, height, radius);
      if (!world.canOccupyHeight(place, height)) continue;
    }
    point.copy(next);
  }
  const moved = point.sub(pos);
  pos.add(moved);
  if (dt <= 0) return;
  character.moveVel.addScaledVector(moved, 1 / dt);
  const flat = Math.hypot(moved.x, moved.z);
  if (flat <= MIN_MOVE) return;
  character.moving = true;
  character.walkPhase += (flat / Math.max(0.01, character.walkSpeed)) * WALK_PHASE_RATE;
}
