// Muzzle flashes and fireballs: they light up, fade and are gone.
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
import { Instances } from './instances.ts';
import { ShortLived } from './shortLived.ts';

const MOST = 128;
/** Metres, before it grows. */
const RADIUS = 0.12;

/** One shell within the other, each a share of the flash's size. They outshine white paper in the sun, and glow. */
interface Shell {
  readonly size: number;
  readonly color: Color;
}
interface FlashLook {
  /** Seconds. */
  readonly life: number;
  readonly shells: readonly Shell[];
}
const shell = (size: number, color: number, glow: number): Shell => ({
  size,
  color: new Color(color).multiplyScalar(glow),
});
const MUZZLE: FlashLook = { life: 0.06, shells: [shell(1, 0xffd27a, 5)] };
const FIREBALL: FlashLook = {
  life: 0.45,
  shells: [shell(1, 0xff7a1f, 1.5), shell(0.78, 0xffb347, 2), shell(0.5, 0xffe6a0, 3)],
};

export interface Flash {
  look: FlashLook;
  readonly position: V;
  /** Seconds left. */
  life: number;
  /** Until its end it gets bigger by so many times its first size. */
  growth: number;
  readonly axis: V;
  angle: number;
}

const newFlash = (): Flash => ({
  ...{ look: MUZZLE, position: new V(), life: 0, growth: 0, axis: new V(), angle: 0 },
});

const place = new Matrix4();
const scale = new V();

export class Flashes {
  readonly live = new ShortLived<Flash>(MOST, newFlash);
  readonly #stars: Instances;
  readonly #balls: Instances;

  constructor(scene: Object3D) {
    const instances = (geometry: BufferGeometry) => {
      const look = { vertexColors: true, transparent: true, depthWrite: false };
      return new Instances(scene, geometry, new MeshBasicMaterial(look), MOST * 3);
    };
    this.#stars = instances(star());
    this.#balls = instances(new IcosahedronGeometry(1, 1));
  }

  muzzle(at: V): void {
    this.#add(at, MUZZLE, 0);
  }

  fireball(at: V, growth: number): void {
    this.#add(at, FIREBALL, growth);
  }

  show(): void {
    for (const { look, position, life, growth, axis, angle } of this.live.list) {
      const left = life / look.life;
      const radius = RADIUS * (1 + growth * (1 - left));
      for (const { size, color } of look.shells) {
        place
          .makeRotationAxis(axis, angle)
          .scale(scale.setScalar(radius * size))
          .setPosition(position);
        (look === MUZZLE ? this.#stars : this.#balls).add(place, color, left);
      }
    }
    this.#stars.show();
    this.#balls.show();
  }

  dispose(): void {
    this.#stars.dispose();
    this.#balls.dispose();
  }

  #add(at: V, look: FlashLook, growth: number): void {
    const flash = this.live.add();
    if (!flash) return;
    flash.look = look;
    flash.position.copy(at);
    flash.life = look.life;
    flash.growth = growth;
    flash.axis.randomDirection();
    flash.angle = rand(0, Math.PI);
  }
}

/** A ball with twelve spikes. */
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
