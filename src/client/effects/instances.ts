import {
  type BufferGeometry,
  type Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  type Matrix4,
  type Object3D,
} from '#scene/three.ts';

/**
 * Many things of one shape and one material in a single draw. They are written anew for every picture: `add` each of
 * them, then `show` what was added. The material has to take the colours of vertices.
 */
export class Instances {
  readonly mesh: InstancedMesh;
  readonly most: number;
  readonly #colors: InstancedBufferAttribute;
  /** The parts of the buffers that the graphics card has to read again. */
  readonly #places = { start: 0, count: 0 };
  readonly #tints = { start: 0, count: 0 };
  #count = 0;

  constructor(parent: Object3D, geometry: BufferGeometry, material: Material, most: number) {
    this.most = most;
    this.#colors = new InstancedBufferAttribute(new Float32Array(most * 4), 4).setUsage(DynamicDrawUsage);
    this.mesh = new InstancedMesh(geometry.setAttribute('color', this.#colors), material, most);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.count = 0;
    this.mesh.visible = false;
    // Its things are anywhere.
    this.mesh.frustumCulled = false;
    // The sea is drawn before whatever is in the air above it.
    if (material.transparent) this.mesh.renderOrder = 1;
    parent.add(this.mesh);
  }

  /** What there is no room for is not seen. */
  add(place: Matrix4, { r, g, b }: Color, opacity = 1): void {
    if (this.#count === this.most) return;
    place.toArray(this.mesh.instanceMatrix.array, this.#count * 16);
    const colors = this.#colors.array;
    const at = this.#count * 4;
    colors[at] = r;
    colors[at + 1] = g;
    colors[at + 2] = b;
    colors[at + 3] = opacity;
    this.#count++;
  }

  show(): void {
    const { mesh } = this;
    mesh.count = this.#count;
    this.#count = 0;
    mesh.visible = mesh.count > 0;
    if (!mesh.visible) return;
    this.#places.count = mesh.count * 16;
    this.#tints.count = mesh.count * 4;
    mesh.instanceMatrix.updateRanges[0] = this.#places;
    mesh.instanceMatrix.needsUpdate = true;
    this.#colors.updateRanges[0] = this.#tints;
    this.#colors.needsUpdate = true;
  }

  dispose(): void {
    const { mesh } = this;
    mesh.removeFromParent();
    mesh.geometry.dispose();
    for (const material of [mesh.material].flat()) material.dispose();
    mesh.dispose();
  }
}
