// Samples procedural postures into keyframes.
import { BodyPose } from '#client/models/characters/animation/bodyPose.ts';
import { type HandTarget, newHandTarget } from '#client/models/characters/animation/gunHands.ts';
import { type Posture, resetPosture, restPosture } from '#client/models/characters/animation/posture.ts';
import { createRig } from '#client/models/characters/animation/rig.ts';
import { BUILDS } from '#client/models/characters/figure/build.ts';
import { JOINTS, type Joint } from '#client/models/characters/figure/joints.ts';
import { GroundLocomotion, type Walker } from '#client/models/characters/motion/groundLocomotion.ts';
import { V } from '#core/vector.ts';

const FRAMES_PER_SECOND = 30;
/** Simulation steps for each keyframe. */
const SUBSTEPS = 4;
/** Cycles that a loop runs before it is recorded, so that its end meets its start. */
const WARM_UP_CYCLES = 6;

export interface Frame {
  /** Starts as the standing or walking posture. */
  readonly posture: Posture;
  readonly legs: GroundLocomotion;
  /** IK targets, used as far as the posture's `ikWeight` says. */
  readonly leftHand: HandTarget;
  readonly rightHand: HandTarget;
}

export interface Motion {
  readonly seconds: number;
  /** Ground speed in m/s of a gait; `seconds` must then be one stride. */
  readonly speed?: number;
  /** @param progress 0 to 1 */
  pose?(frame: Frame, progress: number): void;
}

export interface RecordedClip {
  readonly times: number[];
  /** Positions of `Body`, in metres. */
  readonly root: number[];
  readonly rotations: ReadonlyMap<Joint, number[]>;
}

export function recordClip({ seconds, speed = 0, pose }: Motion): RecordedClip {
  const rig = createRig(BUILDS.plain);
  const body = new BodyPose(rig);
  const frame: Frame = {
    posture: restPosture(),
    legs: new GroundLocomotion(),
    leftHand: newHandTarget(1),
    rightHand: newHandTarget(-1),
  };
  const pos = new V();
  const world = { landingHeight: () => 0 };
  const walker: Walker = { pos, local: pos, aboard: false, yaw: -Math.PI, crouch: 0, state: 'ground', world };
  const steps = Math.round(seconds * FRAMES_PER_SECOND) * SUBSTEPS;
  const dt = seconds / steps;
  const clip = {
    times: [] as number[],
    root: [] as number[],
    rotations: new Map(JOINTS.map((joint) => [joint, [] as number[]])),
  };

  for (let step = speed > 0 ? -WARM_UP_CYCLES * steps : 0; step <= steps; step++) {
    const { posture, legs } = frame;
    pos.z += speed * dt;
    legs.stand(resetPosture(posture), dt, walker, 0, 1);
    pose?.(frame, step / steps);
    body.apply(posture, legs.left, legs.right, dt);
    body.bendArm(posture.left, rig.left, frame.leftHand);
    body.bendArm(posture.right, rig.right, frame.rightHand);
    if (step < 0 || step % SUBSTEPS !== 0) continue;
    clip.times.push(step * dt);
    clip.root.push(...rig.bones.Body.position);
    for (const [joint, values] of clip.rotations) values.push(...rig.bones[joint].quaternion.normalize());
  }
  return clip;
}
