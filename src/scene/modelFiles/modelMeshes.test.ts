/*
 * Checks what `readModelMeshes` makes of GLB bytes: plain files built by `glbOf`, a packed one
 * from disk, and variants whose JSON `editGlb` changes. The tests go through `read`, whose fetch
 * callback throws, so a model that reads well needed no file beside it. Packed geometry is
 * compared with what `ModelLoader` yields, corner by corner in world space.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { type BufferAttribute, type Mesh, ModelLoader, Vector3 } from '#scene/three.ts';
import { box, glbOf } from '../testing/glbFile.ts';
import { editGlb } from './editGlb.ts';
import { readModelMeshes } from './modelMeshes.ts';

const packedModel = () => readFile(join(import.meta.dirname, '../testing/meshopt.glb'));
const read = async (bytes: Uint8Array) => {
  const { meshes } = await readModelMeshes(bytes, 'assets/models/kit/a.glb', async (address) => {
    throw new Error(`404 ${address}`);
  });
  return meshes;
};

test('reads triangles, materials and where textures lie without a page', async () => {
  const glb = await glbOf(
    { geometry: box(2, 4, 6), material: { name: 'wall', texture: '../palette.png' }, translation: [1, 0, 0] },
    {
      geometry: box(1, 1, 1).toNonIndexed(),
      material: { name: 'paint', color: [1, 0, 0] },
      scale: [2, 1, 1],
    },
  );
  const [wall, paint] = await read(glb);
  // "../" climbs from the model's folder "assets/models/kit/", so the address is resolved though
  // the image is never fetched.
  expect(wall?.material).toMatchObject({ name: 'wall', texture: { source: 'assets/models/palette.png' } });
  // Six faces of two triangles with three corners each.
  expect(wall?.index).toHaveLength(36);
  // The first stored vertex is (1, 4, 3); the node's translation moves it to x = 2. Positions
  // themselves stay untransformed.
  const corner = new Vector3().fromArray(wall?.position ?? []).applyMatrix4(wall?.transform ?? never());
  expect(corner.toArray()).toEqual([2, 4, 3]);
  expect(paint?.material.texture).toBeUndefined();
  expect(paint?.material.color.getHexString()).toBe('ff0000');
  expect(paint?.index).toBeUndefined();
  // Element 0 of the column-major matrix is the scale along x.
  expect(paint?.transform.elements[0]).toBe(2);
});

test('tells an image inside the file by the file and its number', async () => {
  const glb = await glbOf({ geometry: box(1, 1, 1), material: { name: 'a', texture: 'x.png' } });
  // The image loses its `uri` and points at a buffer view, so its source can only be made from the
  // model's address and the image number.
  const inside = editGlb(glb, (description) => {
    description.images = [{ bufferView: 0, mimeType: 'image/png' }];
  });
  const [mesh] = await read(inside);
  expect(mesh?.material.texture).toMatchObject({
    source: 'assets/models/kit/a.glb#image0',
    mimeType: 'image/png',
  });
  expect(mesh?.material.texture?.bytes).toHaveLength(4);
});

test('reads packed geometry as the general loader does', async () => {
  const bytes = await packedModel();
  const { scene } = await new ModelLoader().parseAsync(new Uint8Array(bytes).buffer, '');
  scene.updateMatrixWorld(true);
  const expected: number[] = [];
  scene.traverse((node) => {
    // Groups have no geometry; their count falls back to 0 and they add nothing.
    const position = (node as Mesh).geometry?.getAttribute('position');
    for (let vertex = 0; vertex < (position?.count ?? 0); vertex++) {
      const corner = new Vector3().fromBufferAttribute(position as BufferAttribute, vertex);
      expected.push(...corner.applyMatrix4(node.matrixWorld).toArray());
    }
  });
  const meshes = await read(bytes);
  // Both sides are compared after their transforms, since quantised positions mean little without
  // the node matrix that scales them back.
  const found = meshes.flatMap(({ position, transform }) =>
    Array.from({ length: position.length / 3 }, (_, vertex) =>
      new Vector3()
        .fromArray(position, vertex * 3)
        .applyMatrix4(transform)
        .toArray(),
    ).flat(),
  );
  // The loop below would pass without checking a thing if both lists were empty.
  expect(found.length).toBeGreaterThan(0);
  for (const [at, value] of expected.entries()) expect(found[at]).toBeCloseTo(value, 4);
});

test('reads packed geometry after a damaged file', async () => {
  const bytes = await packedModel();
  const damaged = editGlb(bytes, ({ bufferViews }) => {
    const [view] = bufferViews as { extensions: { EXT_meshopt_compression: { count: number } } }[];
    // Even at one byte an element, 1e9 is beyond 256 MiB (268,435,456 bytes). The intact file is
    // read afterwards to show that the refusal leaves no state behind that spoils the next read.
    if (view) view.extensions.EXT_meshopt_compression.count = 1e9;
  });
  await expect(read(damaged)).rejects.toThrow('compressed data of more than 256 MiB');
  expect(await read(bytes)).toHaveLength(1);
});

test('says in one sentence what is wrong with a file', async () => {
  const glb = await glbOf({ geometry: box(1, 1, 1) });
  // Node 0 as its own child is met twice in the walk. An empty accessor list fails at the indices,
  // which are read before the positions. The last case shows that a buffer's `uri` is resolved
  // beside the model and that the callback's own error comes through.
  const cases: [Uint8Array, string][] = [
    [glb.subarray(0, glb.length - 100), 'The file is cut short'],
    [new TextEncoder().encode('<!doctype html><title>Not found</title>'), 'The file is no glTF model'],
    [new Uint8Array(), 'The file is no glTF model'],
    [edited('nodes', [{ children: [0] }]), "The file's nodes form no tree at node 0"],
    [edited('accessors', []), 'The file has no accessor 3'],
    [edited('buffers', [{ byteLength: 9e9 }]), 'The file lacks a part of buffer 0'],
    [edited('buffers', [{ byteLength: 8, uri: 'gone.bin' }]), '404 assets/models/kit/gone.bin'],
  ];
  for (const [bytes, message] of cases) await expect(read(bytes)).rejects.toThrow(message);

  function edited(member: string, value: unknown): Uint8Array {
    return editGlb(glb, (description) => {
      description[member] = value;
    });
  }
});

/**
 * Its return type lets it stand after `??` without widening the type of the value before it.
 */
function never(): never {
  throw new Error('missing');
}
