import { V } from '#core/vector.ts';
import type { Person } from '../characters/person.ts';

/** Metres: no body goes further before the next look at what is in its way. */
const SUBSTEP = 0.15;
/** Strides a second at walking speed. */
const STRIDE = 9;
/** Metres over the ground: less is no movement. */
const STILL = 1e-7;

const point = new V();
const next = new V();
const place = { pos: next, radius: 0 };

/** Moves a body along a way, through everything or as far as there is room. */
export function moveBody(person: Person, way: V, dt: number, collision: boolean): void {
  const { world, pos, radius } = person;
  const height = person.bodyHeight;
  const count = Math.max(1, Math.ceil(way.length() / SUBSTEP));
  place.radius = radius;
  point.copy(pos);
  for (let n = 0; n < count; n++) {
    next.copy(point).addScaledVector(way, 1 / count);
    if (collision) {
      world.pushOut(next, height, radius);
      if (world.canOccupyHeight?.(place, height) === false) continue;
    }
    point.copy(next);
  }
  const moved = point.sub(pos);
  pos.add(moved);
  if (dt <= 0) return;
  person.moveVel.addScaledVector(moved, 1 / dt);
  const flat = Math.hypot(moved.x, moved.z);
  if (flat <= STILL) return;
  person.moving = true;
  person.walkPhase += (flat / Math.max(0.01, person.walkSpeed)) * STRIDE;
}
