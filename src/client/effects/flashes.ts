// Muzzle flashes and fireballs.
import { lerp } from '#core/math.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import {
  type BufferGeometry,
  Color,
  IcosahedronGeometry,
  type Material,
  Matrix4,
  type Object3D,
  PlaneGeometry,
} from '#scene/three.ts';
import { fireballMaterial } from './fireballMaterial.ts';
import { InstanceBatch } from './instanceBatch.ts';
import { LifetimePool } from './lifetimePool.ts';
import { muzzleFlashMaterial } from './muzzleFlashMaterial.ts';

const MAX_FLASHES = 128;
/** Initial radius, in metres. */
const RADIUS = 0.12;
/** A shot this close to one of the viewer's muzzles is the viewer's, which on a server arrives a little later. */
const OWN_METRES = 1;
/** The size and opacity of the viewer's own flash behind the sights, where it must not hide the target. */
const AIMED = { size: 0.6, opacity: 0.1 };

/** One of a flash's nested shells; `size` is a fraction of the flash's. Colours are HDR, bright enough to bloom. */
interface Shell {
  readonly size: number;
  readonly color: Color;
}
interface FlashStyle {
  /** In seconds. */
  readonly life: number;
  readonly shells: readonly Shell[];
}
const shell = (size: number, color: number, glow: number): Shell => ({
  size,
  color: new Color(color).multiplyScalar(glow),
});
const MUZZLE: FlashStyle = { life: 0.06, shells: [shell(2, 0xff8a2a, 5)] };
const FIREBALL: FlashStyle = {
  life: 0.45,
  shells: [shell(1, 0xff7a1f, 1.5), shell(0.78, 0xffb347, 2), shell(0.5, 0xffe6a0, 3)],
};

export interface Flash {
  style: FlashStyle;
  readonly position: V;
  /** Remaining lifetime, in seconds. */
  life: number;
  /** Growth over the lifetime, as a multiple of the initial size. */
  growth: number;
  readonly axis: V;
  angle: number;
  /** The index of the viewer's muzzle at which it stays, or −1. */
  ownIndex: number;
}

const newFlash = (): Flash => ({
  style: MUZZLE,
  position: new V(),
  life: 0,
  growth: 0,
  axis: new V(),
  angle: 0,
  ownIndex: -1,
});

const transform = new Matrix4();
const scale = new V();

export class Flashes {
  readonly live = new LifetimePool<Flash>(MAX_FLASHES, newFlash);
  /** The muzzles of the viewer's gun in first person, which the recoil has moved since the shot. */
  ownMuzzles: readonly V[] = [];
  /** How far the viewer aims down the sights, 0 to 1. */
  ownAim = 0;
  readonly #flames: InstanceBatch;
  readonly #spheres: InstanceBatch;

  constructor(scene: Object3D) {
    const instances = (geometry: BufferGeometry, material: Material) =>
      new InstanceBatch(scene, geometry, material, MAX_FLASHES * 3);
    this.#flames = instances(new PlaneGeometry(2, 2), muzzleFlashMaterial());
    this.#spheres = instances(new IcosahedronGeometry(1, 3), fireballMaterial());
  }

  /** @param reach metres by which a silencer reaches beyond the muzzle */
  muzzle(at: V, target: V, reach: number): void {
    const flash = this.#add(at, MUZZLE);
    if (!flash) return;
    const distance = at.distanceTo(target);
    if (distance > 0) flash.position.lerp(target, Math.min(1, reach / distance));
    // It always faces the camera.
    flash.axis.set(0, 0, 1);
    const distances = this.ownMuzzles.map((muzzle) => muzzle.distanceTo(at));
    const nearest = Math.min(...distances);
    if (nearest < OWN_METRES) flash.ownIndex = distances.indexOf(nearest);
  }

  fireball(at: V, growth: number): void {
    this.#add(at, FIREBALL, growth);
  }

  show(): void {
    for (const { style, position, life, growth, axis, angle, ownIndex } of this.live.list) {
      const muzzle = this.ownMuzzles[ownIndex];
      if (muzzle) position.copy(muzzle);
      const aim = ownIndex < 0 ? 0 : this.ownAim;
      const left = life / style.life;
      const radius = RADIUS * (1 + growth * (1 - left)) * lerp(1, AIMED.size, aim);
      for (const { size, color } of style.shells) {
        transform
          .makeRotationAxis(axis, angle)
          .scale(scale.setScalar(radius * size))
          .setPosition(position);
        (style === MUZZLE ? this.#flames : this.#spheres).add(
          transform,
          color,
          left * lerp(1, AIMED.opacity, aim),
        );
      }
    }
    this.#flames.show();
    this.#spheres.show();
  }

  dispose(): void {
    this.#flames.dispose();
    this.#spheres.dispose();
  }

  #add(at: V, style: FlashStyle, growth = 0): Flash | undefined {
    const flash = this.live.add();
    if (!flash) return undefined;
    flash.style = style;
    flash.position.copy(at);
    flash.life = style.life;
    flash.growth = growth;
    flash.axis.randomDirection();
    flash.angle = rand(0, Math.PI);
    flash.ownIndex = -1;
    return flash;
  }
}
