import {
  type Camera,
  DynamicDrawUsage,
  Frustum,
  type InstancedMesh,
  LOD,
  Matrix4,
  Sphere,
} from '#scene/three.ts';
import type { PropMesh } from '#simulation/physics/physicsWorld.ts';

/** A prop this far outside the view is still drawn, as its shadow may reach into it. In metres. */
const SHADOW_REACH = 12;
const MATRIX = 16;

const frustum = new Frustum();
const matrix = new Matrix4();
const bounds = new Sphere();

/** The props of one type. They are spread over the map, so each view draws only those near it. */
export class PropBatch extends LOD implements PropMesh {
  override count = 0;
  readonly instanceMatrix: { readonly array: Float32Array };
  readonly mesh: InstancedMesh;

  /** Takes an empty mesh with room for all props. */
  constructor(mesh: InstancedMesh) {
    super();
    this.instanceMatrix = { array: new Float32Array(mesh.instanceMatrix.array.length) };
    this.mesh = mesh;
    mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    mesh.frustumCulled = false;
    mesh.geometry.computeBoundingSphere();
    this.add(mesh);
  }

  /** Called by the renderer before it renders a view. */
  override update(camera: Camera): void {
    matrix.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    frustum.setFromProjectionMatrix(matrix, camera.coordinateSystem);
    const { array } = this.instanceMatrix;
    const { mesh } = this;
    bounds.radius = SHADOW_REACH + (mesh.geometry.boundingSphere?.radius ?? 0);
    let drawn = 0;
    for (let at = 0; at < this.count * MATRIX; at += MATRIX) {
      bounds.center.fromArray(array, at + 12);
      if (!frustum.intersectsSphere(bounds)) continue;
      matrix.fromArray(array, at).toArray(mesh.instanceMatrix.array, drawn * MATRIX);
      drawn++;
    }
    mesh.visible = drawn > 0;
    if (drawn === 0) return;
    mesh.count = drawn;
    mesh.instanceMatrix.clearUpdateRanges();
    mesh.instanceMatrix.addUpdateRange(0, drawn * MATRIX);
    mesh.instanceMatrix.needsUpdate = true;
  }
}
