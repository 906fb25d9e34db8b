// Where the hands are on a gun. The gun is where the simulation has it; the arms reach for it.
import { clamp, smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { gunPose, newGunPose } from '#simulation/combat/gunPose.ts';
import { weaponBlock, weaponView } from '#simulation/combat/gunView.ts';
import type { Frame } from './limbs.ts';

type Point = readonly [x: number, y: number, z: number];

/** Where a hand is wanted, in the space of the figure: the wrist, how the hand is turned, and where the elbow points. */
export interface Task extends Frame {
  readonly hint: V;
}

/** Metres in the gun's space: the middle of the grip. */
const GRIPS: ReadonlyMap<string, Point> = new Map<string, Point>([
  ['revolver', [0, -0.048, 0.106]],
  ['snubnose', [0, -0.042, 0.084]],
  ['glock', [0, -0.045, 0.024]],
  ['smg', [0, -0.042, 0.066]],
  ['rpg', [0, -0.022, 0.066]],
  ['shotgun', [0, -0.03, 0.13]],
]);
const RIFLE_GRIP: Point = [0, -0.048, 0.112];

const turned = (x: V, y: V, z: V): Quaternion =>
  new Quaternion().setFromRotationMatrix(new Matrix4().makeBasis(x, y, z));

/** How a hand is turned around a raked grip, its fingers to the muzzle and its thumb up. */
const ON_GRIP = turned(new V(-1, 0, 0), new V(0, 0.26, 0.966), new V(0, 0.966, -0.26));
/** Under the barrel, the fingers to the other side. */
const UNDER_BARREL = turned(new V(0, -1, 0), new V(-1, 0, 0), new V(0, 0, -1)).premultiply(
  new Quaternion().setFromAxisAngle(new V(0, 1, 0), 0.75),
);
/** Metres from the wrist to what a hand holds. */
export const PALM = { L: new V(-0.032, -0.082, 0.004), R: new V(0.032, -0.082, 0.004) };
/** A hand that lies over the other one. */
const OVER = new V(-0.062, -0.07, 0.006);
/** Metres that the free arm reaches, its hand aside. */
const REACH = 0.53;
/** Where spare magazines are, in the space of the figure. */
const POUCH = new V(0.13, 1.04, 0.17);

const pose = newGunPose();
const place = new Matrix4();
const toFigure = new Matrix4();
const size = new V();
const gun = { position: new V(), rotation: new Quaternion(), scale: 1 };
const from = new V();
const to = new V();

/** Writes where both hands go. @param shoulder of the left arm, in the space of the figure */
export function handsOnGun(person: Person, figure: Object3D, shoulder: V, left: Task, right: Task): void {
  const { def } = person.item;
  gunPose(person, 'third', pose);
  place.compose(pose.position, pose.quaternion, size.setScalar(pose.scale));
  place.premultiply(toFigure.copy(figure.matrixWorld).invert());
  place.decompose(gun.position, gun.rotation, size);
  gun.scale = size.x;

  const weapon = weaponBlock(def);
  const grip = weapon?.primaryGrip.position ?? GRIPS.get(def.model ?? '') ?? RIFLE_GRIP;
  right.rotation.copy(gun.rotation).multiply(ON_GRIP);
  onGun(grip, right.position);
  awayFromPalm(right, PALM.R);

  const { support } = weaponView(def);
  if (support) {
    left.rotation.copy(gun.rotation).multiply(UNDER_BARREL);
    onGun([0, support[1], support[2]], from);
    onGun([0, support[1], grip[2] - 0.14], to);
    from.sub(to);
    // As far out as the arm reaches.
    left.position.copy(to);
    awayFromPalm(left, PALM.L);
    left.position.addScaledVector(from, farthest(left.position, from, shoulder));
  } else {
    left.rotation.copy(right.rotation);
    onGun([grip[0], grip[1] - 0.012, grip[2] - 0.012], left.position);
    awayFromPalm(left, OVER);
  }
  if (person.reloadT > 0) changeMagazine(person, left, support !== undefined);
}

function onGun([x, y, z]: Point, out: V): V {
  return out.set(x, y, z).multiplyScalar(gun.scale).applyQuaternion(gun.rotation).add(gun.position);
}

function awayFromPalm({ position, rotation }: Task, palm: V): void {
  position.sub(size.copy(palm).applyQuaternion(rotation));
}

/** How much of the way an arm can go, from a point that it reaches. */
function farthest(start: V, way: V, shoulder: V): number {
  size.copy(start).sub(shoulder);
  const a = way.dot(way);
  const b = size.dot(way);
  const c = size.dot(size) - REACH * REACH;
  const root = b * b - a * c;
  return root <= 0 || a === 0 ? 0 : clamp((Math.sqrt(root) - b) / a, 0, 1);
}

/** The free hand takes the magazine out, gets another one from the belt and pushes it in. */
function changeMagazine({ item, reloadT }: Person, left: Task, isLong: boolean): void {
  const { def } = item;
  const reloadTime = def.kind === 'gun' ? def.reloadTime : 0;
  if (reloadTime <= 0) return;
  const done = clamp(1 - reloadT / reloadTime, 0, 1);
  const atMagazine = smoothstep(0.05, 0.2, done) * (1 - smoothstep(0.86, 1, done));
  const atBelt = smoothstep(0.26, 0.42, done) * (1 - smoothstep(0.52, 0.72, done));
  onGun(isLong ? [0, -0.14, -0.05] : [0, -0.15, 0.05], to);
  to.x += 0.05;
  left.position.lerp(to, atMagazine).lerp(POUCH, atBelt);
}
