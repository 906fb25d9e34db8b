// Keeps the head and hair of any skinned model inside its headwear.
import { V } from '#core/vector.ts';
import {
  BufferAttribute,
  BufferGeometry,
  type Matrix4,
  type Mesh,
  type Object3D,
  type SkinnedMesh,
} from '#scene/three.ts';
import { TriangleTree } from '#scene/triangles/triangleTree.ts';
import { dominantSlot } from './gearFit.ts';

/** How far from the head's centre a tucked vertex lies, as a fraction of the headwear's distance. */
const INSIDE = 0.95;

const results = new WeakMap<BufferGeometry, Map<string, BufferGeometry>>();

/**
 * The result of `tuckHair`, cached by the mesh's geometry and by `key`, which must identify the headwear and its fit. It is
 * shared, and disposed together with the mesh's geometry.
 */
export function tuckedHair(key: string, ...input: Parameters<typeof tuckHair>): BufferGeometry {
  const [{ geometry }] = input;
  const known = results.get(geometry) ?? new Map<string, BufferGeometry>();
  results.set(geometry, known);
  let tucked = known.get(key);
  if (!tucked) {
    const made = tuckHair(...input);
    if (made !== geometry) geometry.addEventListener('dispose', () => made.dispose());
    known.set(key, made);
    tucked = made;
  }
  return tucked;
}

/**
 * Returns the mesh's geometry with every vertex that would show through the headwear moved to its inside. All other
 * attributes are shared. The headwear must be on the head; `center` is the head's centre in its frame.
 */
function tuckHair(mesh: SkinnedMesh, headwear: Mesh, head: Object3D, center: V): BufferGeometry {
  const { geometry } = mesh;
  const { position, skinIndex, skinWeight } = geometry.attributes;
  if (!position || !skinIndex || !skinWeight) return geometry;
  const shell = new TriangleTree(cornersOf(headwear.geometry));
  const toHeadwear = headBoneTransforms(mesh, headwear, head);
  const positions = new Float32Array(position.count * 3);
  const point = new V();
  for (let vertex = 0; vertex < position.count; vertex++) {
    point.fromBufferAttribute(position, vertex);
    const transform = toHeadwear.get(skinIndex.getComponent(vertex, dominantSlot(skinWeight, vertex)));
    if (transform) {
      const { x, y, z } = point.applyMatrix4(transform.forward).sub(center);
      // Not the face, which shows through the openings of a mask.
      const isHair = y > 0.5 * z;
      const hit = isHair && shell.ray(center.x, center.y, center.z, x, y, z, 1);
      if (hit) point.multiplyScalar(hit.distance * INSIDE);
      point.add(center).applyMatrix4(transform.back);
    }
    point.toArray(positions, vertex * 3);
  }
  return withPositions(geometry, positions);
}

/** Transforms between the mesh's vertices and the headwear, by the index of each bone of the head. */
function headBoneTransforms(
  { skeleton, bindMatrix }: SkinnedMesh,
  headwear: Mesh,
  head: Object3D,
): Map<number, { readonly forward: Matrix4; readonly back: Matrix4 }> {
  const transforms = new Map<number, { forward: Matrix4; back: Matrix4 }>();
  const toHeadwear = headwear.matrixWorld.clone().invert();
  skeleton.bones.forEach((bone, i) => {
    const inverse = skeleton.boneInverses[i];
    if (!inverse || !head.getObjectById(bone.id)) return;
    const forward = toHeadwear.clone().multiply(bone.matrixWorld).multiply(inverse).multiply(bindMatrix);
    transforms.set(i, { forward, back: forward.clone().invert() });
  });
  return transforms;
}

function cornersOf(geometry: BufferGeometry): Float32Array {
  const loose = geometry.index ? geometry.toNonIndexed() : geometry;
  return loose.getAttribute('position').array as Float32Array;
}

function withPositions(source: BufferGeometry, positions: Float32Array): BufferGeometry {
  const geometry = new BufferGeometry();
  for (const [name, attribute] of Object.entries(source.attributes)) geometry.setAttribute(name, attribute);
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setIndex(source.index);
  geometry.morphAttributes = source.morphAttributes;
  geometry.morphTargetsRelative = source.morphTargetsRelative;
  for (const { start, count, materialIndex } of source.groups) geometry.addGroup(start, count, materialIndex);
  return geometry;
}
