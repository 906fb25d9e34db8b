import {
  type BufferGeometry,
  type Color,
  CustomBlending,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  type Matrix4,
  NormalBlending,
  type Object3D,
  OneFactor,
  OneMinusSrcAlphaFactor,
  ZeroFactor,
} from '#scene/three.ts';

/**
 * Lowers the alpha of the post-processing's render target by what the instances cover, where no haze is added later. The
 * screen's own alpha must stay 1.
 */
function hideHaze(mesh: InstancedMesh, material: Material): void {
  if (material.premultipliedAlpha) material.blendSrc = OneFactor;
  material.blendSrcAlpha = ZeroFactor;
  material.blendDstAlpha = OneMinusSrcAlphaFactor;
  mesh.onBeforeRender = (renderer) => {
    material.blending = renderer.getRenderTarget() ? CustomBlending : NormalBlending;
  };
}

/**
 * An instanced draw batch of one geometry and material, refilled every frame: `add` each instance, then call `show`.
 * The material must use vertex colours.
 */
export class InstanceBatch {
  readonly mesh: InstancedMesh;
  readonly capacity: number;
  readonly #colors: InstancedBufferAttribute;
  /** The buffer ranges to upload to the GPU. */
  readonly #matrixRange = { start: 0, count: 0 };
  readonly #colorRange = { start: 0, count: 0 };
  #count = 0;

  constructor(parent: Object3D, geometry: BufferGeometry, material: Material, capacity: number) {
    this.capacity = capacity;
    this.#colors = new InstancedBufferAttribute(new Float32Array(capacity * 4), 4).setUsage(DynamicDrawUsage);
    this.mesh = new InstancedMesh(geometry.setAttribute('color', this.#colors), material, capacity);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.count = 0;
    this.mesh.visible = false;
    // Instances can be anywhere.
    this.mesh.frustumCulled = false;
    if (material.transparent) {
      // Render after the transparent sea.
      this.mesh.renderOrder = 1;
      // What writes depth gets the haze of its own distance.
      if (!material.depthWrite) hideHaze(this.mesh, material);
    }
    parent.add(this.mesh);
  }

  /** Instances beyond the capacity are dropped. */
  add(transform: Matrix4, { r, g, b }: Color, opacity = 1): void {
    if (this.#count === this.capacity) return;
    transform.toArray(this.mesh.instanceMatrix.array, this.#count * 16);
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
    this.#matrixRange.count = mesh.count * 16;
    this.#colorRange.count = mesh.count * 4;
    mesh.instanceMatrix.updateRanges[0] = this.#matrixRange;
    mesh.instanceMatrix.needsUpdate = true;
    this.#colors.updateRanges[0] = this.#colorRange;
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
