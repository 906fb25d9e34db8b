// Muzzle flashes and fireballs.
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import {
  type BufferGeometry,
  Color,
  IcosahedronGeometry,
  Matrix4,
  MeshBasicMaterial,
  type Object3D,
  Vector3,
} from '#scene/three.ts';
import { InstanceBatch } from './instanceBatch.ts';
import { LifetimePool } from './lifetimePool.ts';

const MAX_FLASHES = 128;
/** Initial radius, in metres. */
const RADIUS = 0.12;
/** A shot this close to the viewer's muzzle is the viewer's, which on a server arrives a little later. */
const OWN_METRES = 1;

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
const MUZZLE: FlashStyle = { life: 0.06, shells: [shell(1, 0xffd27a, 5)] };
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
  /** Whether it stays at the viewer's muzzle. */
  isOwn: boolean;
}

const newFlash = (): Flash => ({
  style: MUZZLE,
  position: new V(),
  life: 0,
  growth: 0,
  axis: new V(),
  angle: 0,
  isOwn: false,
});

const transform = new Matrix4();
const scale = new V();

export class Flashes {
  readonly live = new LifetimePool<Flash>(MAX_FLASHES, newFlash);
  /** The muzzle of the viewer's gun in first person, which the recoil has moved since the shot. */
  ownMuzzle: V | undefined;
  readonly #stars: InstanceBatch;
  readonly #spheres: InstanceBatch;

  constructor(scene: Object3D) {
    const instances = (geometry: BufferGeometry) => {
      const style = { vertexColors: true, transparent: true, depthWrite: false };
      return new InstanceBatch(scene, geometry, new MeshBasicMaterial(style), MAX_FLASHES * 3);
    };
    this.#stars = instances(star());
    this.#spheres = instances(new IcosahedronGeometry(1, 1));
  }

  muzzle(at: V): void {
    this.#add(at, MUZZLE, 0, (this.ownMuzzle?.distanceTo(at) ?? Number.POSITIVE_INFINITY) < OWN_METRES);
  }

  fireball(at: V, growth: number): void {
    this.#add(at, FIREBALL, growth);
  }

  show(): void {
    for (const { style, position, life, growth, axis, angle, isOwn } of this.live.list) {
      if (isOwn && this.ownMuzzle) position.copy(this.ownMuzzle);
      const left = life / style.life;
      const radius = RADIUS * (1 + growth * (1 - left));
      for (const { size, color } of style.shells) {
        transform
          .makeRotationAxis(axis, angle)
          .scale(scale.setScalar(radius * size))
          .setPosition(position);
        (style === MUZZLE ? this.#stars : this.#spheres).add(transform, color, left);
      }
    }
    this.#stars.show();
    this.#spheres.show();
  }

  dispose(): void {
    this.#stars.dispose();
    this.#spheres.dispose();
  }

  #add(at: V, style: FlashStyle, growth: number, isOwn = false): void {
    const flash = this.live.add();
    if (!flash) return;
    flash.style = style;
    flash.position.copy(at);
    flash.life = style.life;
    flash.growth = growth;
    flash.axis.randomDirection();
    flash.angle = rand(0, Math.PI);
    flash.isOwn = isOwn;
  }
}

/** A sphere with twelve spikes. */
function star(): BufferGeometry {
  const tips = new IcosahedronGeometry(1, 0).getAttribute('position');
  const geometry = new IcosahedronGeometry(1, 1);
  const points = geometry.getAttribute('position');
  const point = new Vector3();
  const tip = new Vector3();
  for (let i = 0; i < points.count; i++) {
    point.fromBufferAttribute(points, i);
    let nearest = -1;
    for (let n = 0; n < tips.count; n++)
      nearest = Math.max(nearest, point.dot(tip.fromBufferAttribute(tips, n)));
    point.multiplyScalar(nearest > 0.99 ? 1.35 : 0.4);
    points.setXYZ(i, point.x, point.y, point.z);
  }
  return geometry;
}
