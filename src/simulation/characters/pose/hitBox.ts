// Character hitboxes.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { stanceValue } from './stances.ts';

/** Metres: how far the box's base is below the seat, and its height. */
const SEATED = { drop: 0.3, height: 1.4 };
/** Metres relative to the water surface. */
const SWIMMING = { bottom: -0.4, top: 0.55 };
/** Metres below the box's base that still count as a hit. */
const BASE_MARGIN = 0.1;
/** The lean offset starts `from` metres above the feet and ramps in `over` metres. */
const LEAN_RAMP = { from: 0.7, over: 0.6 };

export function updateHitbox(character: CharacterState): void {
  const { state, pos, boat, seat, hitBase } = character;
  character.hitTop = -Infinity;
  if (state === 'ground' || state === 'air') {
    hitBase.copy(pos);
    character.hitTop = pos.y + character.bodyHeight;
  } else if (state === 'deck' && boat) {
    boat.toWorld(character.local, hitBase);
    character.hitTop = hitBase.y + character.bodyHeight;
  } else if (state === 'seat' && boat && seat) {
    boat.toWorld(seat.pos, hitBase);
    hitBase.y -= SEATED.drop;
    character.hitTop = hitBase.y + SEATED.height;
  } else if (state === 'swim') {
    const waves = character.world.waveHeight(pos.x, pos.z);
    hitBase.set(pos.x, waves + SWIMMING.bottom, pos.z);
    character.hitTop = waves + SWIMMING.top;
  }
}

/** Writes a point's offset from the body's axis, allowing for lean: `x` to the right, `z` forward. */
export function offsetFromAxis(character: CharacterState, point: V, out: V): V {
  const { hitBase, lean, prone } = character;
  const yaw = character.worldYaw();
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  const dx = point.x - hitBase.x;
  const dz = point.z - hitBase.z;
  out.set(cos * dx - sin * dz, 0, -sin * dx - cos * dz);
  if (lean !== 0 && prone <= 0.5 && character.state === 'ground') {
    const above = point.y - hitBase.y - LEAN_RAMP.from + character.stanceDrop;
    out.x -= lean * clamp(above / LEAN_RAMP.over, 0, 1);
  }
  return out;
}

const place = new V();

export function hitTest(character: CharacterState, point: V): boolean {
  const { hitBase, hitTop, radius } = character;
  if (!character.alive || !(point.y > hitBase.y - BASE_MARGIN && point.y < hitTop)) return false;
  const { x, z } = offsetFromAxis(character, point, place);
  if (character.prone > 0.5) {
    return (
      Math.abs(z) < stanceValue(character, 'length') / 2 && Math.abs(x) < stanceValue(character, 'width') / 2
    );
  }
  const box = character.body.hitbox;
  if (!box) return x * x + z * z < radius * radius;
  return Math.abs(x) < box.width / 2 && Math.abs(z - (box.offsetZ ?? 0)) < box.length / 2;
}
