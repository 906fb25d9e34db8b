// Clouds of smoke. Each is a dozen puffs around its middle; all puffs of all clouds are a single draw.
import { V } from '#core/vector.ts';
import {
  Color,
  DoubleSide,
  IcosahedronGeometry,
  Matrix4,
  MeshLambertMaterial,
  type Object3D,
} from '#scene/three.ts';
import { type SmokeCloud, SmokeField } from '#simulation/smoke/smokeField.ts';
import { Instances } from './instances.ts';

const PUFFS = 12;
const FIRST_ROOM = 8 * PUFFS;
const OPACITY = 0.48;
/** Radians a second. */
const TURNS = 0.035;

const color = new Color(0xaeb5b4);
const cloudPlace = new Matrix4();
const place = new Matrix4();
const size = new V();

/** Where the puffs are in a cloud of radius 1. */
const puffs = Array.from({ length: PUFFS }, (_, i) => {
  const angle = 2.4 * i;
  return new Matrix4()
    .makeScale(0.6, 0.45, 0.6)
    .setPosition(0.45 * Math.cos(angle), 0.22 * Math.sin(1.7 * i), 0.45 * Math.sin(angle));
});

/** Draws the clouds in its list, its own or those of a world. */
export class Smoke extends SmokeField {
  readonly #scene: Object3D;
  #instances: Instances;

  constructor(scene: Object3D) {
    super();
    this.#scene = scene;
    this.#instances = this.#make(FIRST_ROOM);
  }

  override update(dt: number): void {
    super.update(dt);
    this.updateVisuals();
  }

  /** Shows the clouds as they are now. */
  updateVisuals(): void {
    const { clouds } = this;
    if (clouds.length * PUFFS > this.#instances.most) {
      this.#instances.dispose();
      this.#instances = this.#make(clouds.length * 2 * PUFFS);
    }
    for (const cloud of clouds) this.#draw(cloud);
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
    cloudPlace
      .makeRotationY(TURNS * age)
      .scale(size.setScalar(radius))
      .setPosition(pos.x, pos.y, pos.z);
    for (const puff of puffs) {
      this.#instances.add(place.multiplyMatrices(cloudPlace, puff), color, OPACITY * density);
    }
  }

  #make(most: number): Instances {
    const look = {
      vertexColors: true,
      transparent: true,
      depthWrite: false,
      side: DoubleSide,
      forceSinglePass: true,
    };
    const material = new MeshLambertMaterial(look);
    return new Instances(this.#scene, new IcosahedronGeometry(1, 1), material, most);
  }
}
