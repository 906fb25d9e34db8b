// The pose of a held gun. Both shots and hand IK use it, so it is computed from simulation state on every host, never
// from bones or rendered frames.
import { DOT_HEIGHT } from '#content/stock/attachmentSlots.ts';
import { ITEMS } from '#content/stock/items.ts';
import { clamp, lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld, lookQuaternion } from '#simulation/characters/pose/eyes.ts';
import { type HeldDefinition, heldGunScale, muzzlePoint, weaponBlock, weaponView } from './gunView.ts';

/** A gun's transform. */
export interface GunTransform {
  readonly position: V;
  readonly quaternion: Quaternion;
  scale: number;
}

/** A gun's world transform and muzzle position. */
export interface GunPose extends GunTransform {
  readonly muzzle: V;
}

/** The character state that affects the first-person gun pose. */
interface GunHolder
  extends Pick<CharacterState, 'aimT' | 'fireAnim' | 'reloadT' | 'moving'>,
    Partial<Pick<CharacterState, 'state' | 'walkPhase'>> {
  readonly item: { readonly def: HeldDefinition };
}

/**
 * Third-person offsets from the eye in metres. Reloading lowers the gun, less so for a single round, after which it comes
 * up again; recoil pushes it back.
 */
const HELD = { right: 0.23, up: -0.24, reloading: -0.47, loadingRound: -0.33, back: -0.46, kick: 0.12 };

/** Metres above the water at which a swimmer holds the muzzle: waves ahead may be higher than the one below it. */
const MUZZLE_ABOVE_WATER = 0.12;

const newGunTransform = (): GunTransform => ({ position: new V(), quaternion: new Quaternion(), scale: 1 });
export const newGunPose = (): GunPose => ({ ...newGunTransform(), muzzle: new V() });

const angles = new Euler();
const straight = new Quaternion();

/** An authored gun's rotation in the hand. Aiming blends it towards aligning the sight with the view. */
export function gripRotation(def: HeldDefinition, aimT = 0, out = new Quaternion()): Quaternion {
  const weapon = weaponBlock(def);
  if (!weapon) return out.identity();
  out.setFromEuler(angles.set(...weapon.primaryGrip.rotation)).invert();
  return weapon.sight && aimT > 0 ? out.slerp(straight, Math.min(1, aimT)) : out;
}

const grip = new Quaternion();
const toGrip = new V();

/** Offsets an authored gun so that its grip is at the transform's position. */
function placeGrip(frame: GunTransform, def: HeldDefinition, aimT: number): GunTransform {
  const weapon = weaponBlock(def);
  if (!weapon) return frame;
  frame.quaternion.multiply(gripRotation(def, aimT, grip));
  toGrip.set(...weapon.primaryGrip.position).multiplyScalar(frame.scale);
  frame.position.sub(toGrip.applyQuaternion(frame.quaternion));
  return frame;
}

function isOptic(id: string): boolean {
  const definition = ITEMS[id];
  return definition?.kind === 'attachment' && definition.fits === 'optic';
}

/** Metres. A front sight may be so close to the eye that an optic would be behind it. */
const MIN_DOT_DISTANCE = 0.15;

const aimed = new V();

/** The hand position when aiming. On an authored sight mount, an optic's dot takes the place of the gun's own sight. */
function aimedPosition(def: HeldDefinition): V {
  const { ads, scale } = weaponView(def);
  const weapon = def.kind === 'gun' && def.attachmentIds?.some(isOptic) ? weaponBlock(def) : undefined;
  if (!weapon?.sockets.optic) return aimed.set(...ads);
  const [x, y, z] = weapon.sockets.optic.position;
  aimed.set(x, y + DOT_HEIGHT, z).sub(toGrip.set(...weapon.primaryGrip.position));
  aimed.applyQuaternion(gripRotation(def, 1, grip)).multiplyScalar(-scale);
  return aimed.setZ(Math.min(ads[2], aimed.z - MIN_DOT_DISTANCE));
}

/** How far the gun is lowered to reload: 0 to 1, and back to 0 at the end. */
function reloadDip({ item: { def }, reloadT }: Pick<GunHolder, 'item' | 'reloadT'>): number {
  const reloadTime = def.kind === 'gun' ? def.reloadTime : 0;
  const done = reloadT > 0 && reloadTime > 0 ? clamp(1 - reloadT / reloadTime, 0, 1) : 0;
  return Math.min(1, Math.sin(Math.PI * done) * 1.5);
}

/** The gun's transform in view space. */
export function firstPersonGunPose(holder: GunHolder, out = newGunTransform()): GunTransform {
  const { item, aimT, fireAnim: kick, moving, state = 'ground', walkPhase = 0 } = holder;
  const { def } = item;
  const { hip, scale } = weaponView(def);
  const reload = reloadDip(holder);
  const bob = moving && state === 'ground' ? Math.sin(walkPhase) * 0.012 * (1 - 0.8 * aimT) : 0;
  out.position
    .set(...hip)
    .lerp(aimedPosition(def), aimT)
    .add(toGrip.set(0, bob - 0.12 * reload, 0.05 * kick));
  angles.set(kick * (0.25 - 0.15 * aimT) - 0.6 * reload, 0, 0.5 * reload);
  out.quaternion.setFromEuler(angles);
  out.scale = scale;
  return placeGrip(out, def, aimT);
}

function thirdPersonTransform(character: CharacterState, out: GunTransform): GunTransform {
  const { item, fireAnim, prone } = character;
  const low = item.def.kind === 'gun' && item.def.reloadPerRound ? HELD.loadingRound : HELD.reloading;
  // Someone who lies has the ground right below the gun.
  const up = lerp(HELD.up, low, reloadDip(character) * (1 - prone));
  out.position.set(HELD.right, up, HELD.back + HELD.kick * fireAnim);
  out.quaternion.identity();
  out.scale = heldGunScale(item.def);
  return placeGrip(out, item.def, 0);
}

const eye = new V();
const look = new Quaternion();

/** The gun's world pose for a view, by default the one that the character aims with. */
export function gunPose(
  character: CharacterState,
  view: string = character.firingView || (character.isPlayer ? 'first' : 'third'),
  out = newGunPose(),
): GunPose {
  if (view === 'first') firstPersonGunPose(character, out);
  else thirdPersonTransform(character, out);
  lookQuaternion(character, look);
  out.position.applyQuaternion(look).add(eyeWorld(character, eye));
  out.quaternion.premultiply(look);
  out.muzzle
    .set(...muzzlePoint(character.item.def))
    .multiplyScalar(out.scale)
    .applyQuaternion(out.quaternion)
    .add(out.position);
  if (view !== 'first' && character.state === 'swim') liftAboveWater(character, out);
  return out;
}

function liftAboveWater({ world }: CharacterState, { position, muzzle }: GunPose): void {
  const missing = world.waveHeight(muzzle.x, muzzle.z) + MUZZLE_ABOVE_WATER - muzzle.y;
  if (missing <= 0) return;
  position.y += missing;
  muzzle.y += missing;
}

const held = newGunPose();
const place = new Matrix4();
const toParent = new Matrix4();
const size = new V();

/** Moves a gun model to its third-person pose, whatever its parent node. */
export function placeHeldGun(gun: Object3D, character: CharacterState): void {
  const { position, quaternion, scale } = gunPose(character, 'third', held);
  place.compose(position, quaternion, size.setScalar(scale));
  if (gun.parent) {
    gun.parent.updateWorldMatrix(true, false);
    place.premultiply(toParent.copy(gun.parent.matrixWorld).invert());
  }
  place.decompose(gun.position, gun.quaternion, gun.scale);
  gun.updateWorldMatrix(false, true);
}
