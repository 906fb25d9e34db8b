// The eleven stock clips. The gaits record the game's own locomotion at the game's speeds, so feet don't slide.
import { strideAt } from '#client/models/characters/animation/feet.ts';
import { mix, type Posture, restPosture } from '#client/models/characters/animation/posture.ts';
import { inAir } from '#client/models/characters/animation/postures/inAir.ts';
import { onBench } from '#client/models/characters/animation/postures/sitting.ts';
import { type AnimationKey, STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { lerp, smoothstep } from '#core/math.ts';
import { clap, death, punch, slash } from './gestures.ts';
import { type Frame, type Motion, type RecordedClip, recordClip } from './recordClip.ts';

/**
 * Lasts exactly one stride: 1.5 m at 3 m/s would take 0.5 s.
 */
const gait = (speed: number): Motion => ({ speed, seconds: strideAt(speed, 0) / speed });

/**
 * Adds to the posture it is given, so it must run after the base pose is set. The sine is zero at
 * progress 0 and 1, which lets the loop close.
 */
function breathe(posture: Posture, progress: number): void {
  const breath = Math.sin(2 * Math.PI * progress);
  posture.bend += 0.018 * breath;
  posture.nod -= 0.012 * breath;
  posture.left.spread += 0.012 * breath;
  posture.right.spread += 0.012 * breath;
}

/**
 * Vertical speed falls evenly from take-off to landing, as under constant gravity, and is zero at
 * progress 0.5.
 */
function leap({ posture, legs }: Frame, progress: number): void {
  for (const foot of [legs.left, legs.right]) Object.assign(foot, { isOnGround: false, toes: 0.2 });
  inAir(posture, lerp(CHARACTER.jumpSpeed, -CHARACTER.jumpSpeed, progress));
}

const MOTIONS: Readonly<Record<AnimationKey, Motion>> = {
  idle: { seconds: 3.6, pose: ({ posture }, progress) => breathe(posture, progress) },
  walk: gait(CHARACTER.walkSpeed),
  run: gait(CHARACTER.walkSpeed * CHARACTER.sprintMultiplier),
  sit: {
    seconds: 3.6,
    pose({ posture }, progress) {
      onBench(posture);
      breathe(posture, progress);
    },
  },
  standUp: {
    seconds: 1,
    pose({ posture }, progress) {
      const seated = restPosture();
      onBench(seated);
      // The seated weight is 1 up to progress 0.2, 0.5 at 0.55 and 0 from 0.9 on.
      mix(posture, seated, 1 - smoothstep(0.2, 0.9, progress));
      // The chest goes over the feet before the hips rise.
      const forward = Math.sin(Math.PI * smoothstep(0, 1, progress));
      // `forward` is zero at both ends and 1 halfway, so the lean leaves the seated start and the
      // standing end untouched. The nod takes back 0.4 of the 0.7 radians added by pitch and bend.
      posture.pitch += 0.4 * forward;
      posture.bend += 0.3 * forward;
      posture.nod -= 0.4 * forward;
    },
  },
  jump: { seconds: 0.7, pose: leap },
  runningJump: {
    seconds: 0.7,
    pose(frame, progress) {
      leap(frame, progress);
      const { posture } = frame;
      // Stays at 1 until halfway, then eases to 0.4, so the legs draw together for landing without
      // closing fully. At progress 0.75 it is 0.7.
      const stride = 1 - 0.6 * smoothstep(0.5, 1, progress);
      posture.pitch += 0.12;
      posture.left.footZ += 0.25 * stride;
      posture.right.footZ -= 0.3 * stride;
      posture.right.footY += 0.15 * stride;
      // The feet above are shifted from where `leap` put them, but the arms are overwritten, so
      // `leap` has to run first.
      posture.left.lift = -0.6 * stride;
      posture.right.lift = 1.1 * stride;
      posture.left.spread = posture.right.spread = 0.3;
      posture.left.elbow = posture.right.elbow = 1.2;
    },
  },
  death,
  slash,
  punch,
  clap,
};

/** The clips by their names in the file. */
export const stockClips = (): Map<string, RecordedClip> =>
  new Map(
    Object.entries(MOTIONS).map(([key, motion]) => [STOCK_CLIPS[key as AnimationKey], recordClip(motion)]),
  );
