// Smoke clouds. Each is a dozen puffs around its centre; all puffs share one draw call.
import { V } from '#core/vector.ts';
import {
  Color,
  DoubleSide,
  DynamicDrawUsage,
  IcosahedronGeometry,
  InstancedBufferAttribute,
  Matrix4,
  type Object3D,
} from '#scene/three.ts';
import { CENTRE_HEIGHT, type SmokeCloud, SmokeField } from '#simulation/smoke/smokeField.ts';
import { InstanceBatch } from './instanceBatch.ts';
import { smokeMaterial } from './smokeMaterial.ts';

const PUFFS = 12;
const INITIAL_CAPACITY = 8 * PUFFS;
const OPACITY = 0.48;
const SPIN_RADIANS_PER_SECOND = 0.035;

const color = new Color(0xaeb5b4);
const cloudTransform = new Matrix4();
const transform = new Matrix4();
const size = new V();

/** Puff transforms within a cloud of radius 1. */
const puffs = Array.from({ length: PUFFS }, (_, i) => {
  const angle = 2.4 * i;
  return (
    new Matrix4()
      .makeScale(0.6, 0.45, 0.6)
      // Seen from different sides, the puffs' billows differ.
      .multiply(new Matrix4().makeRotationX(angle))
      .setPosition(0.45 * Math.cos(angle), 0.22 * Math.sin(1.7 * i), 0.45 * Math.sin(angle))
  );
});

/** Renders the clouds in `clouds`: its own list or a world's. */
export class Smoke extends SmokeField {
  readonly #scene: Object3D;
  #instances: InstanceBatch;
  /** The height of the ground below each puff. */
  #ground = new InstancedBufferAttribute(new Float32Array(0), 1);

  constructor(scene: Object3D) {
    super();
    this.#scene = scene;
    this.#instances = this.#make(INITIAL_CAPACITY);
  }

  override update(dt: number): void {
    super.update(dt);
    this.updateVisuals();
  }

  /** Syncs the instances with the clouds' current state. */
  updateVisuals(): void {
    const { clouds } = this;
    if (clouds.length * PUFFS > this.#instances.capacity) {
      this.#instances.dispose();
      this.#instances = this.#make(clouds.length * 2 * PUFFS);
    }
    clouds.forEach((cloud, n) => {
      this.#draw(cloud);
      this.#ground.array.fill(cloud.pos.y - CENTRE_HEIGHT, n * PUFFS, (n + 1) * PUFFS);
    });
    this.#ground.needsUpdate = clouds.length > 0;
    this.#instances.show();
  }

  override clear(): void {
    super.clear();
    this.updateVisuals();
  }

  dispose(): void {
    super.clear();
    this.#instances.dispose();
  }

  #draw({ pos, size: radius, density, age }: SmokeCloud): void {
    cloudTransform
      .makeRotationY(SPIN_RADIANS_PER_SECOND * age)
      .scale(size.setScalar(radius))
      .setPosition(pos.x, pos.y, pos.z);
    for (const puff of puffs) {
      this.#instances.add(transform.multiplyMatrices(cloudTransform, puff), color, OPACITY * density);
    }
  }

  #make(capacity: number): InstanceBatch {
    // Both sides, so that a cloud is still there when the camera is inside it.
    const material = Object.assign(smokeMaterial({ onGround: true }), {
      side: DoubleSide,
      forceSinglePass: true,
    });
    this.#ground = new InstancedBufferAttribute(new Float32Array(capacity), 1).setUsage(DynamicDrawUsage);
    const geometry = new IcosahedronGeometry(1, 3).setAttribute('smokeGround', this.#ground);
    return new InstanceBatch(this.#scene, geometry, material, capacity);
  }
}
