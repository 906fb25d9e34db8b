// Where a body can be hit.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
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

/** Writes how far a point is to the right of the middle of the body (`x`) and ahead of it (`z`), as it leans. */
export function fromMiddle(person: Person, point: V, out: V): V {
  const { hitBase, lean, prone } = person;
  const yaw = person.worldYaw();
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  const dx = point.x - hitBase.x;
  const dz = point.z - hitBase.z;
  out.set(cos * dx - sin * dz, 0, -sin * dx - cos * dz);
  if (lean !== 0 && prone <= 0.5 && person.state === 'ground') {
    const above = point.y - hitBase.y - LEANS.from + person.stanceDrop;
    out.x -= lean * clamp(above / LEANS.over, 0, 1);
  }
  return out;
}

const place = new V();

export function hitTest(person: Person, point: V): boolean {
  const { hitBase, hitTop, radius } = person;
  if (!person.alive || !(point.y > hitBase.y - SOLE && point.y < hitTop)) return false;
  const { x, z } = fromMiddle(person, point, place);
  if (person.prone > 0.5) {
    return Math.abs(z) < stanceValue(person, 'length') / 2 && Math.abs(x) < stanceValue(person, 'width') / 2;
  }
  const box = person.body.hitbox;
  if (!box) return x * x + z * z < radius * radius;
  return Math.abs(x) < box.width / 2 && Math.abs(z - (box.offsetZ ?? 0)) < box.length / 2;
}
