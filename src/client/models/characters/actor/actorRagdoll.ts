// Poses an imported skeleton from the eleven points of a ragdoll.
import { isGenericHumanoid } from '#content/characters/characterModels.ts';
import { recordKeys } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import { ClipPose } from '../clips/clipPose.ts';
import type { BodyPoint, BodyPoints } from '../motion/ragdollPose.ts';
import type { Actor, ActorSide } from './actor.ts';
import {
  aimBone,
  limb,
  localPosition,
  positionBone,
  positionOf,
  relativeRotation,
  rotationOf,
  worldRotation,
} from './boneMath.ts';

type Solver = (points: BodyPoints) => void;

const POINT_BONES = {
  head: 'Head',
  neck: 'Neck',
  pelvis: 'Hips',
  shL: 'UpperArmL',
  shR: 'UpperArmR',
  handL: 'PalmL',
  handR: 'PalmR',
  hipL: 'UpperLegL',
  hipR: 'UpperLegR',
  footL: 'LowerLegL_end',
  footR: 'LowerLegR_end',
} satisfies Record<BodyPoint, string>;

const up = new V();
const across = new V();
const forward = new V();
const basis = new Matrix4();
const rotation = new Quaternion();
const target = new V();
const hint = new V();

/** The current ragdoll points, in the space of `parent`. */
export function actorPoints({ visual, bones }: Actor, parent: Object3D): Record<BodyPoint, V> {
  visual.updateWorldMatrix(true, true);
  parent.updateWorldMatrix(true, false);
  const points = Object.entries(POINT_BONES).map(([name, bone]) => [
    name,
    localPosition(bones[bone] ?? visual, parent, new V()),
  ]);
  return Object.fromEntries(points);
}

/** Call once the actor's `visual` is a child of `parent`, in whose space the points are. */
export const ragdollSolver = (actor: Actor, parent: Object3D): Solver =>
  isGenericHumanoid(actor.def) ? humanoidSolver(actor, parent) : stockRigSolver(actor, parent);

/** Writes the torso's orientation to `out`. Returns false if coincident points define none. */
function torsoFrame({ neck, pelvis, hipL, hipR }: BodyPoints, out: Quaternion): boolean {
  up.subVectors(neck, pelvis).normalize();
  forward.crossVectors(across.subVectors(hipL, hipR), up).normalize();
  if (!(forward.lengthSq() > 0.5)) return false;
  out.setFromRotationMatrix(basis.makeBasis(across.crossVectors(up, forward), up, forward));
  return true;
}

/** A point on the side to which a leg bends: ahead of one that hangs down, above one that points ahead. */
const kneeHint = ({ hipL, hipR }: BodyPoints, hip: V, ankle: V): V =>
  hint.subVectors(ankle, hip).cross(across.subVectors(hipL, hipR)).add(hip);

/** Parent chains differ between rigs, so each frame turns the whole pose at death and then only rotates joints. */
function humanoidSolver(actor: Actor, parent: Object3D): Solver {
  const { visual, bones, left, right } = actor;
  const start = actorPoints(actor, parent);
  const startInverse = new Quaternion();
  if (!torsoFrame(start, startInverse)) return () => {};
  startInverse.invert();
  const poseAtDeath = new ClipPose(Object.values(bones).filter((bone) => bone !== undefined));
  const startRotation = visual.quaternion.clone();
  const startOffset = visual.position.clone().sub(start.pelvis);
  const arms = (
    [
      [left.arm, 'handL'],
      [right.arm, 'handR'],
    ] as const
  ).map(([chain, end]) => {
    const bend = localPosition(chain.lower ?? visual, parent, new V()).sub(start.pelvis);
    return { chain, end, bend };
  });
  const legs = [
    { chain: left.leg, hip: 'hipL', ankle: 'footL' },
    { chain: right.leg, hip: 'hipR', ankle: 'footR' },
  ] as const;

  return (points) => {
    if (!torsoFrame(points, rotation)) return;
    const delta = rotation.multiply(startInverse);
    poseAtDeath.restore();
    visual.quaternion.multiplyQuaternions(delta, startRotation);
    visual.position.copy(startOffset).applyQuaternion(delta).add(points.pelvis);
    visual.updateWorldMatrix(true, true);
    for (const { chain, end, bend } of arms) {
      hint.copy(bend).applyQuaternion(delta).add(points.pelvis).applyMatrix4(parent.matrixWorld);
      limb(chain, target.copy(points[end]).applyMatrix4(parent.matrixWorld), hint);
    }
    for (const { chain, hip, ankle } of legs) {
      kneeHint(points, points[hip], points[ankle]).applyMatrix4(parent.matrixWorld);
      limb(chain, target.copy(points[ankle]).applyMatrix4(parent.matrixWorld), hint);
    }
    aimBone(bones.Neck, bones.Head, target.copy(points.head).applyMatrix4(parent.matrixWorld));
  };
}

/** The stock rig hangs both legs and waist from `Body`, so that bone carries the whole figure. */
function stockRigSolver(actor: Actor, parent: Object3D): Solver {
  const { visual, bones, left, right } = actor;
  const { Body = visual, Hips = visual } = bones;
  const world = actorPoints(actor, parent);
  const names = recordKeys(world);
  const bodyRest = relativeRotation(Body, visual, new Quaternion());
  const footRest = ({ foot = visual, leg }: ActorSide) =>
    relativeRotation(foot, leg.lower ?? visual, new Quaternion());
  const sides = [
    {
      ...left,
      rest: footRest(left),
      shoulder: world.shL,
      hand: world.handL,
      hip: world.hipL,
      ankle: world.footL,
    },
    {
      ...right,
      rest: footRest(right),
      shoulder: world.shR,
      hand: world.handR,
      hip: world.hipR,
      ankle: world.footR,
    },
  ];

  return (points) => {
    visual.updateWorldMatrix(true, true);
    for (const name of names) world[name].copy(points[name]).applyMatrix4(parent.matrixWorld);
    if (torsoFrame(world, rotation)) worldRotation(Body, rotation.multiply(bodyRest));
    positionBone(Body, positionOf(Body, target).add(world.pelvis).sub(positionOf(Hips, hint)));
    aimBone(Hips, bones.Abdomen, world.neck);
    aimBone(bones.Torso, bones.Neck, world.neck);
    aimBone(bones.Neck, bones.Head, world.head);
    for (const { out, arm, leg, foot, rest, shoulder, hand, hip, ankle } of sides) {
      limb(arm, hand, hint.set(0.2 * out, -0.3, 0.2).add(shoulder));
      limb(leg, ankle, kneeHint(world, hip, ankle));
      if (!foot || !leg.lower || !leg.end) continue;
      // The foot may be a separate control bone. It goes to the ankle, not to a point beyond the leg's reach.
      positionBone(foot, positionOf(leg.end, target));
      worldRotation(foot, rotationOf(leg.lower, rotation).multiply(rest));
    }
  };
}
