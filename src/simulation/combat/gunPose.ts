// Where a gun in hand is. Shots leave from there and drawn hands reach for it, so it follows from numbers alone, on
// every host: never from bones or pictures.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import { eyeWorld, lookQuaternion } from '../characters/eyes.ts';
import type { Person } from '../characters/person.ts';
import { type HeldDefinition, heldGunScale, muzzlePoint, weaponBlock, weaponView } from './gunView.ts';

/** The place of a gun in some space. */
export interface GunFrame {
  readonly position: V;
  readonly quaternion: Quaternion;
  scale: number;
}

/** The place of a gun in the world, and of its muzzle. */
export interface GunPose extends GunFrame {
  readonly muzzle: V;
}

/** What of a person moves the gun in front of their eyes. */
export interface GunHolder
  extends Pick<Person, 'aimT' | 'fireAnim' | 'reloadT' | 'moving'>,
    Partial<Pick<Person, 'state' | 'walkPhase'>> {
  readonly item: { readonly def: HeldDefinition };
}

/** Metres from the eye, in other people's hands; who reloads lowers it, and a shot pushes it back. */
const HELD = { right: 0.23, up: -0.24, reloading: -0.47, back: -0.46, kick: 0.12 };

const gunFrame = (): GunFrame => ({ position: new V(), quaternion: new Quaternion(), scale: 1 });
export const newGunPose = (): GunPose => ({ ...gunFrame(), muzzle: new V() });

const angles = new Euler();
const straight = new Quaternion();

/** How an authored gun is turned in the hand; aimed, its sight stands square to the view. */
export function gripRotation(def: HeldDefinition, aimT = 0, out = new Quaternion()): Quaternion {
  const weapon = weaponBlock(def);
  if (!weapon) return out.identity();
  out.setFromEuler(angles.set(...weapon.primaryGrip.rotation)).invert();
  return weapon.sight && aimT > 0 ? out.slerp(straight, Math.min(1, aimT)) : out;
}

const grip = new Quaternion();
const toGrip = new V();

/** Moves an authored gun so that its grip is where its frame says the hand is. */
function placeGrip(frame: GunFrame, def: HeldDefinition, aimT: number): GunFrame {
  const weapon = weaponBlock(def);
  if (!weapon) return frame;
  frame.quaternion.multiply(gripRotation(def, aimT, grip));
  toGrip.set(...weapon.primaryGrip.position).multiplyScalar(frame.scale);
  frame.position.sub(toGrip.applyQuaternion(frame.quaternion));
  return frame;
}

/** In front of the eyes of who holds it. */
export function firstPersonGunPose(holder: GunHolder, out = gunFrame()): GunFrame {
  const { item, aimT, fireAnim: kick, reloadT, moving, state = 'ground', walkPhase = 0 } = holder;
  const { def } = item;
  const { hip, ads, scale } = weaponView(def);
  const reloadTime = def.kind === 'gun' ? def.reloadTime : 0;
  const done = reloadT > 0 && reloadTime > 0 ? clamp(1 - reloadT / reloadTime, 0, 1) : 0;
  const reload = Math.min(1, Math.sin(Math.PI * done) * 1.5);
  const bob = moving && state === 'ground' ? Math.sin(walkPhase) * 0.012 * (1 - 0.8 * aimT) : 0;
  out.position
    .set(...hip)
    .lerp(toGrip.set(...ads), aimT)
    .add(toGrip.set(0, bob - 0.12 * reload, 0.05 * kick));
  angles.set(kick * (0.25 - 0.15 * aimT) - 0.6 * reload, 0, 0.5 * reload);
  out.quaternion.setFromEuler(angles);
  out.scale = scale;
  return placeGrip(out, def, aimT);
}

function thirdPersonFrame({ item, reloadT, fireAnim }: Person, out: GunFrame): GunFrame {
  out.position.set(HELD.right, reloadT > 0 ? HELD.reloading : HELD.up, HELD.back + HELD.kick * fireAnim);
  out.quaternion.identity();
  out.scale = heldGunScale(item.def);
  return placeGrip(out, item.def, 0);
}

const eye = new V();
const look = new Quaternion();

/** In the world, as the view that the person aims with has it, or another one. */
export function gunPose(
  person: Person,
  view: string = person.firingView || (person.isPlayer ? 'first' : 'third'),
  out = newGunPose(),
): GunPose {
  if (view === 'first') firstPersonGunPose(person, out);
  else thirdPersonFrame(person, out);
  lookQuaternion(person, look);
  out.position.applyQuaternion(look).add(eyeWorld(person, eye));
  out.quaternion.premultiply(look);
  out.muzzle
    .set(...muzzlePoint(person.item.def))
    .multiplyScalar(out.scale)
    .applyQuaternion(out.quaternion)
    .add(out.position);
  return out;
}

const held = newGunPose();
const place = new Matrix4();
const toParent = new Matrix4();
const size = new V();

/** Puts a drawn gun where others see it, whatever it hangs on. */
export function placeHeldGun(gun: Object3D, person: Person): void {
  const { position, quaternion, scale } = gunPose(person, 'third', held);
  place.compose(position, quaternion, size.setScalar(scale));
  if (gun.parent) {
    gun.parent.updateWorldMatrix(true, false);
    place.premultiply(toParent.copy(gun.parent.matrixWorld).invert());
  }
  place.decompose(gun.position, gun.quaternion, gun.scale);
  gun.updateWorldMatrix(false, true);
}
