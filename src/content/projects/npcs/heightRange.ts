// The vertical extent of a posed mesh. Linear blend skinning with one matrix row per bone, straight on the vertex
// buffers, is many times faster than `SkinnedMesh.getVertexPosition`.
import {
  type BufferAttribute,
  Float32BufferAttribute,
  InterleavedBufferAttribute,
  MathUtils,
  Matrix4,
  Mesh,
  type Object3D,
  SkinnedMesh,
  Vector3,
} from 'three';

type Attribute = BufferAttribute | InterleavedBufferAttribute;

/** Component `c` of vertex `v` is `array[v * stride + offset + c] * scale`. */
interface VertexBuffer {
  readonly array: ArrayLike<number>;
  readonly stride: number;
  readonly offset: number;
  readonly scale: number;
}

/** The skin of a mesh without bones: every vertex follows the first matrix. */
const RIGID = {
  joints: { array: [0, 0, 0, 0], stride: 0, offset: 0, scale: 1 },
  weights: { array: [1, 0, 0, 0], stride: 0, offset: 0, scale: 1 },
};

function bufferOf(attribute: Attribute): VertexBuffer {
  const { array, normalized } = attribute;
  const scale = normalized ? MathUtils.denormalize(1, array as Uint8Array) : 1;
  return attribute instanceof InterleavedBufferAttribute
    ? { array, stride: attribute.data.stride, offset: attribute.offset, scale }
    : { array, stride: attribute.itemSize, offset: 0, scale };
}

/** The positions with the mesh's morph targets applied, but no skinning. */
function morphed({ geometry, material, morphTargetInfluences }: Mesh, position: Attribute): Attribute {
  if (!morphTargetInfluences?.some(Boolean)) return position;
  const unskinned = Object.assign(new Mesh(geometry, material), { morphTargetInfluences });
  const result = new Float32BufferAttribute(3 * position.count, 3);
  const point = new Vector3();
  for (let vertex = 0; vertex < position.count; vertex++) {
    unskinned.getVertexPosition(vertex, point).toArray(result.array, 3 * vertex);
  }
  return result;
}

function skinOf(mesh: Mesh, transform: Matrix4) {
  const { skinIndex, skinWeight } = mesh.geometry.attributes;
  if (!(mesh instanceof SkinnedMesh && skinIndex && skinWeight)) return { ...RIGID, matrices: [transform] };
  const { bones, boneInverses } = mesh.skeleton;
  const matrices = bones.map((bone, i) => {
    const posed = transform.clone().multiply(mesh.bindMatrixInverse).multiply(bone.matrixWorld);
    return posed.multiply(boneInverses[i] ?? new Matrix4()).multiply(mesh.bindMatrix);
  });
  return { joints: bufferOf(skinIndex), weights: bufferOf(skinWeight), matrices };
}

/**
 * The lowest and highest y of a mesh's vertices in their current pose, under `transform`. Vertices that mainly follow a
 * bone of `ignored` don't count.
 */
export function heightRange(
  mesh: Mesh,
  transform: Matrix4,
  ignored: ReadonlySet<Object3D> = new Set(),
): [lowest: number, highest: number] {
  const { position } = mesh.geometry.attributes;
  let [lowest, highest] = [Infinity, -Infinity];
  if (!position) return [lowest, highest];
  const points = bufferOf(morphed(mesh, position));
  const { joints, weights, matrices } = skinOf(mesh, transform);
  const rows = Float64Array.from(matrices.flatMap(({ elements: m }) => [m[1], m[5], m[9], m[13]]));
  const bones = mesh instanceof SkinnedMesh ? mesh.skeleton.bones : [];
  const isIgnored = Uint8Array.from(bones, (bone) => Number(ignored.has(bone)));
  for (let vertex = 0, { count } = position; vertex < count; vertex++) {
    const at = vertex * points.stride + points.offset;
    const x = (points.array[at] ?? 0) * points.scale;
    const y = (points.array[at + 1] ?? 0) * points.scale;
    const z = (points.array[at + 2] ?? 0) * points.scale;
    let height = 0;
    let ignoredWeight = 0;
    for (let slot = 0; slot < 4; slot++) {
      const weight = (weights.array[vertex * weights.stride + weights.offset + slot] ?? 0) * weights.scale;
      if (weight === 0) continue;
      const joint = joints.array[vertex * joints.stride + joints.offset + slot] ?? 0;
      const row = 4 * joint;
      if (isIgnored[joint]) ignoredWeight += weight;
      height +=
        weight *
        ((rows[row] ?? 0) * x + (rows[row + 1] ?? 0) * y + (rows[row + 2] ?? 0) * z + (rows[row + 3] ?? 0));
    }
    if (ignoredWeight > 0.5) continue;
    lowest = Math.min(lowest, height);
    highest = Math.max(highest, height);
  }
  return [lowest, highest];
}
