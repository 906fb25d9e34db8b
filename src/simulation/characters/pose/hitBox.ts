// Character hitboxes.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../characterState.ts';
import { slopeUnder, stanceValue } from './stances.ts';

/** Metres: how far the box's base is below the seat, and its height. */
const SEATED = { drop: 0.3, height: 1.4 };
/** Metres relative to the water surface. */
export const SWIMMING = { bottom: -0.4, top: 0.55 };
/** Metres below the box's base that still count as a hit. */
const BASE_MARGIN = 0.1;
/** The lean offset starts `from` metres above the feet and ramps in `over` metres. */
const LEAN_RAMP = { from: 0.7, over: 0.6 };
/** Where the head of a standing body begins, as a fraction of its height. */
const HEAD_START = 0.87;
/** Metres by which the head is lower in the box while bent forward, and for each metre of leaning. */
const HEAD_DROP = { bent: 0.08, lean: 0.25 };

export function updateHitbox(character: CharacterState): void {
  const { state, pos, boat, seat, hitBase } = character;
  character.hitTop = -Infinity;
  character.hitSlope = character.prone > 0 ? slopeUnder(character) : 0;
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
  'state' | 'hitBase' | 'hitTop' | 'hitSlope' | 'moving' | 'lean' | 'prone' | 'stanceDrop' | 'worldYaw'
>;

/** Converts between offsets in world axes and in the body's own: `x` to the right, `z` forward. */
export function turn(yaw: number, x: number, z: number, out: V): V {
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

/** Turns an offset in the body's own axes from level to a slope that rises ahead. */
function tilt(offset: V, slope: number): V {
  const { x, y, z } = offset;
  return offset
    .set(x, y + slope * z, z - slope * y)
    .divideScalar(Math.hypot(1, slope))
    .setX(x);
}

/**
 * Writes a point's offset from the feet in the body's own axes, allowing for lean and for the slope that it lies on: `x` to
 * the right, `y` up, `z` forward.
 */
export function offsetInBody(pose: HitPose, { x, y, z }: V, out: V): V {
  const { hitBase, hitSlope, prone } = pose;
  turn(pose.worldYaw(), x - hitBase.x, z - hitBase.z, out).y = y - hitBase.y;
  out.x -= leanAt(pose, y);
  return prone > 0.5 ? tilt(out, -hitSlope) : out;
}

/** Where the back of a lying body ends, and where its shoulders begin, as fractions of its height and length. */
const LYING = { back: 0.7, shoulders: 0.75 };

/** Whether a height above the feet is above the back of a lying body, where only the head is. */
export const isAboveBack = ({ hitBase, hitTop }: HitPose, y: number): boolean =>
  y > LYING.back * (hitTop - hitBase.y);

const place = new V();

export function hitTest(character: CharacterState, point: V, pose: HitPose = character): boolean {
  if (!character.alive) return false;
  const { x, y, z } = offsetInBody(pose, point, place);
  if (!(y > -BASE_MARGIN && y < pose.hitTop - pose.hitBase.y)) return false;
  if (pose.prone > 0.5) {
    const length = stanceValue(character, 'length');
    const isInside = Math.abs(z) < length / 2 && Math.abs(x) < stanceValue(character, 'width') / 2;
    return isInside && (z > (LYING.shoulders - 0.5) * length || !isAboveBack(pose, y));
  }
  const box = character.body.hitbox;
  if (!box) return x * x + z * z < character.radius * character.radius;
  return Math.abs(x) < box.width / 2 && Math.abs(z - (box.offsetZ ?? 0)) < box.length / 2;
}

/** How high the head begins above the hitbox's base. Whatever lowers the box compresses the legs and trunk only. */
function headStart({ body }: CharacterState, pose: HitPose): number {
  const { hitBase, hitTop, moving, stanceDrop, lean } = pose;
  const height = hitTop - hitBase.y;
  const isBent = moving || stanceDrop > 0;
  const drop = (isBent ? HEAD_DROP.bent : 0) + HEAD_DROP.lean * Math.abs(lean);
  return Math.max(height / 2, height - (1 - HEAD_START) * body.height - drop);
}

/** How far up an upright body a height is: 0 at the feet, 1 at the top of the head. */
export const shareOfHeight = (character: CharacterState, pose: HitPose, y: number): number =>
  (HEAD_START * (y - pose.hitBase.y)) / headStart(character, pose);

/** Writes where a point of the body in another pose is now. */
export function followBody(character: CharacterState, pose: HitPose, point: V, out: V): V {
  const { hitBase, hitTop } = character;
  const offset = offsetInBody(pose, point, place);
  const length = stanceValue(character, 'length');
  const wasLying = pose.prone > 0.5;
  if (character.prone > 0.5) {
    if (!wasLying) {
      // What was at the top of a standing body is ahead in a lying one.
      offset.z = (shareOfHeight(character, pose, point.y) - 0.5) * length;
      offset.y = (hitTop - hitBase.y) / 2;
    }
    tilt(offset, character.hitSlope);
  } else {
    const share = wasLying ? offset.z / length + 0.5 : shareOfHeight(character, pose, point.y);
    if (wasLying) offset.z = 0;
    offset.y = (share * headStart(character, character)) / HEAD_START;
  }
  const { x, y, z } = offset;
  // Whichever way a round body has turned since, the same side of it faces the shooter.
  const isRound = !wasLying && character.prone <= 0.5 && !character.body.hitbox;
  return turn((isRound ? pose : character).worldYaw(), x + leanAt(character, hitBase.y + y), z, out)
    .setY(y)
    .add(hitBase);
}
