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
  'state' | 'hitBase' | 'hitTop' | 'moving' | 'lean' | 'prone' | 'stanceDrop' | 'worldYaw'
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

/** Where the back of a lying body ends, and where its shoulders begin, as fractions of its height and length. */
const LYING = { back: 0.7, shoulders: 0.75 };

/** Whether a height is above the back of a lying body, where only the head is. */
export const isAboveBack = ({ hitBase, hitTop }: HitPose, y: number): boolean =>
  y - hitBase.y > LYING.back * (hitTop - hitBase.y);

const isWithinHeight = ({ hitBase, hitTop }: HitPose, y: number): boolean =>
  y > hitBase.y - BASE_MARGIN && y < hitTop;

const place = new V();

export function hitTest(character: CharacterState, point: V, pose: HitPose = character): boolean {
  if (!character.alive) return false;
  const { x, z } = offsetFromAxis(pose, point, place);
  if (pose.prone > 0.5) {
    const length = stanceValue(character, 'length');
    if (!(Math.abs(z) < length / 2 && Math.abs(x) < stanceValue(character, 'width') / 2)) return false;
    const y = point.y - slopeUnder(character) * z;
    return isWithinHeight(pose, y) && (z > (LYING.shoulders - 0.5) * length || !isAboveBack(pose, y));
  }
  if (!isWithinHeight(pose, point.y)) return false;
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
  const { x, z } = offsetFromAxis(pose, point, place);
  const length = stanceValue(character, 'length');
  const wasLying = pose.prone > 0.5;
  const isLying = character.prone > 0.5;
  let { y } = point;
  let ahead = z;
  if (isLying && wasLying) {
    y += hitBase.y - pose.hitBase.y;
  } else if (isLying) {
    // What was at the top of a standing body is ahead in a lying one.
    ahead = (shareOfHeight(character, pose, y) - 0.5) * length;
    y = (hitBase.y + hitTop) / 2 + slopeUnder(character) * ahead;
  } else {
    const share = wasLying ? z / length + 0.5 : shareOfHeight(character, pose, y);
    if (wasLying) ahead = 0;
    y = hitBase.y + (share * headStart(character, character)) / HEAD_START;
  }
  return turn(character.worldYaw(), x + leanAt(character, y), ahead, out)
    .add(hitBase)
    .setY(y);
}
