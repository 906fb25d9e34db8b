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

/** What the place and shape of a character's hitbox follow from: the character itself, or its pose at another time. */
export type HitPose = Pick<
  CharacterState,
  'state' | 'hitBase' | 'hitTop' | 'lean' | 'prone' | 'stanceDrop' | 'worldYaw'
>;

/** Converts between offsets in world axes and in the body's own: `x` to the right, `z` forward. */
function turn(yaw: number, x: number, z: number, out: V): V {
  const sin = Math.sin(yaw);
  const cos = Math.cos(yaw);
  return out.set(cos * x - sin * z, 0, -sin * x - cos * z);
}

/** Metres by which leaning moves the body to the right at a height. */
function leanAt(pose: HitPose, y: number): number {
  const { state, hitBase, lean, prone } = pose;
  if (lean === 0 || prone > 0.5 || state !== 'ground') return 0;
  return lean * clamp((y - hitBase.y - LEAN_RAMP.from + pose.stanceDrop) / LEAN_RAMP.over, 0, 1);
}

/** Writes a point's offset from the body's axis, allowing for lean: `x` to the right, `z` forward. */
export function offsetFromAxis(pose: HitPose, { x, y, z }: V, out: V): V {
  turn(pose.worldYaw(), x - pose.hitBase.x, z - pose.hitBase.z, out);
  out.x -= leanAt(pose, y);
  return out;
}

const place = new V();

export function hitTest(character: CharacterState, point: V, pose: HitPose = character): boolean {
  const { hitBase, hitTop, prone } = pose;
  if (!character.alive || !(point.y > hitBase.y - BASE_MARGIN && point.y < hitTop)) return false;
  const { x, z } = offsetFromAxis(pose, point, place);
  if (prone > 0.5) {
    return (
      Math.abs(z) < stanceValue(character, 'length') / 2 && Math.abs(x) < stanceValue(character, 'width') / 2
    );
  }
  const box = character.body.hitbox;
  if (!box) return x * x + z * z < character.radius * character.radius;
  return Math.abs(x) < box.width / 2 && Math.abs(z - (box.offsetZ ?? 0)) < box.length / 2;
}

/** Writes where a point of the body in another pose is now. */
export function followBody(character: CharacterState, pose: HitPose, point: V, out: V): V {
  const { hitBase, hitTop } = character;
  const { x, z } = offsetFromAxis(pose, point, place);
  const length = stanceValue(character, 'length');
  let share = (point.y - pose.hitBase.y) / (pose.hitTop - pose.hitBase.y);
  let ahead = z;
  // What was at the top of a standing body is ahead in a lying one.
  const isLying = character.prone > 0.5;
  if (isLying !== pose.prone > 0.5) {
    ahead = isLying ? (share - 0.5) * length : 0;
    share = isLying ? 0.5 : z / length + 0.5;
  }
  const y = hitBase.y + share * (hitTop - hitBase.y);
  return turn(character.worldYaw(), x + leanAt(character, y), ahead, out)
    .add(hitBase)
    .setY(y);
}
