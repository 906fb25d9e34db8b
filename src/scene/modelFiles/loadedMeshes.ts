// Reads compressed models, which the minimal glTF parser cannot decode, through `ModelLoader`.
import {
  type BufferAttribute,
  type InterleavedBufferAttribute,
  Mesh,
  type MeshStandardMaterial,
  ModelLoader,
} from '#scene/three.ts';
import type { GltfFile } from './gltfFile.ts';
import { materialOf, type SourceMaterial } from './sourceMaterial.ts';
import type { SourceMesh } from './sourceMesh.ts';

/**
 * Hands the file to `ModelLoader` and pairs each mesh it yields with a material that `materialOf`
 * reads from the parsed JSON, so both ways of reading a model give the same kind of result.
 */
export async function loadedMeshes(
  bytes: Uint8Array,
  file: GltfFile,
  address: string,
): Promise<SourceMesh[]> {
  const folder = address.slice(0, address.lastIndexOf('/') + 1);
  // The copy gets a buffer of exactly the model's length; `bytes` may be a view into a larger one,
  // whose `buffer` would include foreign data.
  const { scene, parser } = await new ModelLoader().parseAsync(new Uint8Array(bytes).buffer, folder);
  const materials = new Map<MeshStandardMaterial, SourceMaterial>();
  const found: SourceMesh[] = [];
  // World matrices are stale until computed, and `matrixWorld` is handed out below.
  scene.updateMatrixWorld(true);
  scene.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const mesh = node as Mesh;
    const loaded = mesh.material as MeshStandardMaterial;
    let material = materials.get(loaded);
    if (!material) {
      // Without an association the number is undefined, which gives a nameless white material.
      material = materialOf(file, parser.associations.get(loaded)?.materials, address);
      if (material.texture && loaded.map) material.texture.loaded = loaded.map;
      materials.set(loaded, material);
    }
    const { position, normal, uv } = mesh.geometry.attributes;
    if (!position) return;
    found.push({
      material,
      transform: mesh.matrixWorld,
      position: numbersOf(position, 3),
      normal: normal && numbersOf(normal, 3),
      uv: uv && numbersOf(uv, 2),
      index: mesh.geometry.index?.array,
    });
  });
  return found;
}

function numbersOf(attribute: BufferAttribute | InterleavedBufferAttribute, size: number): Float32Array {
  const numbers = new Float32Array(attribute.count * size);
  // `getComponent` hides interleaving and normalised integers. With size 3, number 7 is component
  // 1 of vertex 2.
  for (let at = 0; at < numbers.length; at++) {
    numbers[at] = attribute.getComponent(Math.floor(at / size), at % size);
  }
  return numbers;
}
