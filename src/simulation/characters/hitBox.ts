// Where a body can be hit.
import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { Person } from './person.ts';
import { stanceValue } from './stances.ts';

/** Metres, from the seat: the foot of the box, and its height. */
const SEATED = { drop: 0.3, height: 1.4 };
/** Metres from the waves. */
const SWIMMING = { bottom: -0.4, top: 0.55 };
/** Metres below its foot where the box still counts. */
const SOLE = 0.1;
/** Metres above the feet where leaning begins to move the body, and over how many it grows. */
const LEANS = { from: 0.7, over: 0.6 };

export function placeHitBox(person: Person): void {
  const { state, pos, boat, seat, hitBase } = person;
  person.hitTop = -Infinity;
  if (state === 'ground' || state === 'air') {
    hitBase.copy(pos);
    person.hitTop = pos.y + person.bodyHeight;
  } else if (state === 'deck' && boat) {
    boat.toWorld(person.local, hitBase);
    person.hitTop = hitBase.y + person.bodyHeight;
  } else if (state === 'seat' && boat && seat) {
    boat.toWorld(seat.pos, hitBase);
    hitBase.y -= SEATED.drop;
    person.hitTop = hitBase.y + SEATED.height;
  } else if (state === 'swim') {
    const waves = person.world.waveHeight(pos.x, pos.z);
    hitBase.set(pos.x, waves + SWIMMING.bottom, pos.z);
    person.hitTop = waves + SWIMMING.top;
  }
}

export function hitTest(person: Person, point: V): boolean {
  const { hitBase, hitTop, radius } = person;
  if (!person.alive || !(point.y > hitBase.y - SOLE && point.y < hitTop)) return false;
  const yaw = person.worldYaw();
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  let dx = point.x - hitBase.x;
  let dz = point.z - hitBase.z;
  if (person.prone > 0.5) {
    const along = -sin * dx - cos * dz;
    const side = -cos * dx + sin * dz;
    return (
      Math.abs(along) < stanceValue(person, 'length') / 2 && Math.abs(side) < stanceValue(person, 'width') / 2
    );
  }
  if (person.lean !== 0 && person.state === 'ground') {
    const above = point.y - hitBase.y - LEANS.from + person.stanceDrop;
    const shift = person.lean * clamp(above / LEANS.over, 0, 1);
    dx -= cos * shift;
    dz += sin * shift;
  }
  const box = person.body.hitbox;
  if (!box) return dx * dx + dz * dz < radius * radius;
  const x = -cos * dx + sin * dz;
  const z = -sin * dx - cos * dz;
  return Math.abs(x) < box.width / 2 && Math.abs(z - (box.offsetZ ?? 0)) < box.length / 2;
}
