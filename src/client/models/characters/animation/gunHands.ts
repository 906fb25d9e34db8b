// Hand IK targets on a gun. The simulation positions the gun; the arms reach for it.
import type { WeaponAuthoring } from '#content/definitions/weapons/weaponDefinition.ts';
import type { GunModelId } from '#content/stock/weaponMuzzles.ts';
import { clamp, smoothstep } from '#core/math.ts';
import { ownValue } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { gunPose, newGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { weaponBlock, weaponView } from '#simulation/combat/weapons/gunView.ts';
import type { CharacterModel } from '../characterModel.ts';
import { shownLean } from '../motion/shownLean.ts';
import { shownYaw } from '../motion/shownYaw.ts';
import { type JointTransform, newJointTransform } from '../motion/twoBoneIK.ts';

/** A hand's IK target in figure space: wrist position, hand rotation and elbow hint (pole vector). */
export interface HandTarget extends JointTransform {
  readonly hint: V;
}

/** Elbows point down and out, in chest space. */
export const newHandTarget = (side: number): HandTarget => ({
  ...newJointTransform(),
  hint: new V(side * 0.45, -0.42, 0.02),
});

const RIFLE_GRIP: Vector3Tuple = [0, -0.048, 0.112];
/** Centre of the grip by model, in metres in gun space. */
const GRIPS: Readonly<Record<GunModelId, Vector3Tuple>> = {
  revolver: [0, -0.048, 0.106],
  snubnose: [0, -0.042, 0.084],
  glock: [0, -0.045, 0.024],
  smg: [0, -0.042, 0.066],
  rifle: RIFLE_GRIP,
  fal: RIFLE_GRIP,
  ak: RIFLE_GRIP,
  m4: RIFLE_GRIP,
  shotgun: [0, -0.03, 0.13],
  lmg: RIFLE_GRIP,
  dmr: RIFLE_GRIP,
  sniper50: RIFLE_GRIP,
  rpg: [0, -0.022, 0.066],
};

/** Metres from an authored gun's grip point, where the palm touches the gun, down to the middle of the hand. */
export const HAND_BELOW_GRIP = 0.035;

const fromAxes = (x: V, y: V, z: V): Quaternion =>
  new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(x, y, z));

/** Hand rotation on a raked grip: fingers towards the muzzle, thumb up. */
const ON_GRIP = fromAxes(new V(-1, 0, 0), new V(0, 0.26, 0.966), new V(0, 0.966, -0.26));
/** Hand rotation under the barrel: fingers pointing across it. */
const UNDER_BARREL = fromAxes(new V(0, -1, 0), new V(-1, 0, 0), new V(0, 0, -1)).premultiply(
  new Quaternion().setFromAxisAngle(new V(0, 1, 0), 0.75),
);
/** Offset from the wrist to the held point, in metres. */
export const PALM = { L: new V(-0.032, -0.082, 0.004), R: new V(0.032, -0.082, 0.004) };
/** The same offset for a support hand cupped over the other. */
const CUPPED_PALM = new V(-0.062, -0.07, 0.006);
/** Metres from the shoulder to the wrist. */
const SUPPORT_ARM_REACH = 0.53;
/** Offset from the hips to the spare magazines on the belt, in figure space. */
const POUCH = new V(0.13, 0.04, 0.17);

/** The height of a grown-up's shoulders, as a fraction of the body's. */
const SHOULDERS = 0.72;

const pose = newGunPose();
const gunMatrix = new Matrix4();
const toFigure = new Matrix4();
const size = new V();
const gun = { position: new V(), rotation: new Quaternion(), scale: 1 };
const from = new V();
const to = new V();
const move = new Matrix4();

/** Metres below the simulation's gun at which a body with low shoulders holds it, instead of before its face. */
export function gunDrop({ body, model, crouch }: CharacterState): number {
  const { shoulderHeight = Infinity } = model as CharacterModel;
  // Short legs lower the shoulders by less than the simulation does.
  return Math.max(0, SHOULDERS * body.height - shoulderHeight) * (1 - crouch / 2);
}

/** Moves a gun from its place in the simulation to where the model holds it. In the model's frame; valid until the next call. */
export const moveWithModel = (character: CharacterState): Matrix4 =>
  move
    .makeRotationY(shownYaw(character) - character.yaw)
    .setPosition(character.lean - shownLean(character), -gunDrop(character), 0);

/**
 * Writes the IK targets of both hands.
 * @param shoulder position of the left shoulder, in figure space
 * @param hips their position, in figure space
 */
export function handsOnGun(
  character: CharacterState,
  figure: Object3D,
  shoulder: V,
  hips: V,
  left: HandTarget,
  right: HandTarget,
): void {
  const { def } = character.item;
  gunPose(character, 'third', pose);
  gunMatrix.compose(pose.position, pose.quaternion, size.setScalar(pose.scale));
  gunMatrix.premultiply(toFigure.copy(figure.matrixWorld).invert()).premultiply(moveWithModel(character));
  gunMatrix.decompose(gun.position, gun.rotation, size);
  gun.scale = size.x;

  const weapon = weaponBlock(def);
  const grip = weapon ? authoredGrip(weapon) : (ownValue(GRIPS, def.model) ?? RIFLE_GRIP);
  right.rotation.copy(gun.rotation).multiply(ON_GRIP);
  onGun(grip, right.position);
  awayFromPalm(right, PALM.R);

  const { support } = weaponView(def);
  if (support) {
    left.rotation.copy(gun.rotation).multiply(UNDER_BARREL);
    const [x, y, z] = support;
    // Stock guns are held from below, whereas an author may put the grip on one side.
    const aside = weapon ? x : 0;
    onGun([aside, y, z], from);
    onGun([aside, y, grip[2] - 0.14], to);
    from.sub(to);
    // Slide the hand forward as far as the arm reaches.
    left.position.copy(to);
    awayFromPalm(left, PALM.L);
    left.position.addScaledVector(from, reachableFraction(left.position, from, shoulder));
  } else {
    left.rotation.copy(right.rotation);
    onGun([grip[0], grip[1] - 0.012, grip[2] - 0.012], left.position);
    awayFromPalm(left, CUPPED_PALM);
  }
  if (character.reloadT > 0) changeMagazine(character, hips, left, support !== undefined);
}

function authoredGrip({ primaryGrip }: WeaponAuthoring): Vector3Tuple {
  const [x, y, z] = primaryGrip.position;
  return [x, y - HAND_BELOW_GRIP, z];
}

function onGun([x, y, z]: Vector3Tuple, out: V): V {
  return out.set(x, y, z).multiplyScalar(gun.scale).applyQuaternion(gun.rotation).add(gun.position);
}

/** Moves a target from the held point to the wrist. */
export function awayFromPalm({ position, rotation }: HandTarget, palm: V): void {
  position.sub(size.copy(palm).applyQuaternion(rotation));
}

/** The fraction of `segment` that is within the arm's reach, from a reachable `start` (ray-sphere intersection). */
function reachableFraction(start: V, segment: V, shoulder: V): number {
  size.copy(start).sub(shoulder);
  const a = segment.dot(segment);
  const b = size.dot(segment);
  const c = size.dot(size) - SUPPORT_ARM_REACH * SUPPORT_ARM_REACH;
  const root = b * b - a * c;
  return root <= 0 || a === 0 ? 0 : clamp((Math.sqrt(root) - b) / a, 0, 1);
}

/** Reload animation: the support hand removes the magazine, fetches another from the belt and inserts it. */
function changeMagazine({ item, reloadT }: CharacterState, hips: V, left: HandTarget, isLong: boolean): void {
  const { def } = item;
  const reloadTime = def.kind === 'gun' ? def.reloadTime : 0;
  if (reloadTime <= 0) return;
  const done = clamp(1 - reloadT / reloadTime, 0, 1);
  const atMagazine = smoothstep(0.05, 0.2, done) * (1 - smoothstep(0.86, 1, done));
  const atBelt = smoothstep(0.26, 0.42, done) * (1 - smoothstep(0.52, 0.72, done));
  onGun(isLong ? [0, -0.14, -0.05] : [0, -0.15, 0.05], to);
  to.x += 0.05;
  left.position.lerp(to, atMagazine).lerp(from.copy(hips).add(POUCH), atBelt);
}
