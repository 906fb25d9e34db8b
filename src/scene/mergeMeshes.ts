import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { type BufferGeometry, type Material, Matrix4, Mesh, type Object3D } from './three.ts';

interface Batch {
  readonly material: Material;
  readonly members: { readonly mesh: Mesh; readonly matrix: Matrix4 }[];
}

/**
 * Static batching for a model that isn't uploaded yet: below the root and below each of the `moving` nodes, meshes that
 * share an opaque material become one, to save draw calls.
 */
export function mergeMeshes(root: Object3D, moving: ReadonlySet<Object3D>): void {
  for (const owner of new Set([root, ...moving])) {
    const batches = new Map<string, Batch>();
    const visit = (node: Object3D, toOwner: Matrix4): void => {
      if (moving.has(node) || !node.visible) return;
      node.updateMatrix();
      const matrix = toOwner.clone().multiply(node.matrix);
      // A mirrored mesh would turn inside out.
      if (isMergeable(node) && matrix.determinant() > 0) {
        const key = `${node.material.uuid} ${layoutOf(node.geometry)}`;
        const batch = batches.get(key) ?? { material: node.material, members: [] };
        batch.members.push({ mesh: node, matrix });
        batches.set(key, batch);
      }
      for (const child of node.children) visit(child, matrix);
    };
    for (const child of owner.children) visit(child, new Matrix4());
    for (const { material, members } of batches.values()) {
      if (members.length < 2) continue;
      const merged = mergeGeometries(
        members.map(({ mesh, matrix }) => mesh.geometry.clone().applyMatrix4(matrix)),
      );
      if (!merged) continue;
      for (const { mesh } of members) mesh.removeFromParent();
      owner.add(new Mesh(merged, material));
    }
  }
}

/** Transparent meshes must be sorted one by one, and quantised positions can't hold a transform. */
function isMergeable(node: Object3D): node is Mesh<BufferGeometry, Material> {
  if (node.children.length > 0 || node.constructor !== Mesh) return false;
  const { geometry, material, morphTargetInfluences } = node as Mesh;
  return (
    !Array.isArray(material) &&
    !material.transparent &&
    !morphTargetInfluences &&
    geometry.attributes.position?.array instanceof Float32Array
  );
}

const layoutOf = ({ attributes, index }: BufferGeometry): string =>
  Object.entries(attributes)
    .map(([name, { itemSize, normalized, array }]) =>
      [name, itemSize, normalized, array.constructor.name].join(),
    )
    .sort()
    .concat(index ? 'indexed' : [])
    .join(' ');
