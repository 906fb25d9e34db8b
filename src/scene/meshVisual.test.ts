/*
 * Checks how a map object's stored geometry becomes a mesh, and who owns the materials and images
 * it uses. `object` builds triangles that can be told apart by their numbers, and `library`
 * supplies three materials, two of which share one image. Image decoding is stubbed before each
 * test and restored after it, so the image data needn't be a real picture.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { MeshGeometry } from '#content/documents/meshGeometry.ts';
import { MeshMaterials } from './meshMaterials.ts';
import { meshVisual } from './meshVisual.ts';
import type { MeshStandardMaterial } from './three.ts';

const image = { mime: 'image/png', data: btoa('picture') } as const;
const library = (): MeshMaterials =>
  new MeshMaterials({
    images: { a: image },
    materials: {
      wall: { color: 0xff0000, texture: 'a' },
      roof: { color: 0x00ff00, texture: 'a', roughness: 0.2 },
      glass: { color: 0x0000ff, opacity: 0.5 },
    },
  });

beforeEach(() => {
  // Every call returns a new bitmap with its own `close` spy, so the tests can count both decodes
  // and closes.
  vi.stubGlobal(
    'createImageBitmap',
    vi.fn(async () => ({ close: vi.fn() })),
  );
});
afterEach(() => vi.unstubAllGlobals());

/** One triangle per material, each a metre above the last. */
const object = (...materials: string[]) => {
  // All three corners of triangle `y` have the height `y`, and below also the u coordinate `y`, so
  // either number tells where a triangle went after reordering.
  const heights = materials.flatMap((_, y) => [0, y, 0, 1, y, 0, 0, y, 1]);
  const geometry: MeshGeometry = {
    positions: heights,
    uv: materials.flatMap((_, y) => [y, 0, y, 0, y, 0]),
    groups: materials.map((material, n) => ({ start: n * 3, count: 3, material })),
  };
  return { id: 'shed', color: 0x123456, geometry, positions: Float32Array.from(heights) };
};

it('uses one draw call per material, however its triangles are interleaved', () => {
  const shed = object('wall', 'roof', 'wall', 'glass', 'roof');
  const materials = library();
  const { geometry, material, userData } = meshVisual(shed, shed.positions, materials);
  // Wall has triangles 0 and 2, roof 1 and 4, glass 3. Counted in vertices, that makes runs of 6,
  // 6 and 3, in order of first appearance.
  expect(geometry.groups).toEqual([
    { start: 0, count: 6, materialIndex: 0 },
    { start: 6, count: 6, materialIndex: 1 },
    { start: 12, count: 3, materialIndex: 2 },
  ]);
  // Reads one number of each triangle's first vertex. For positions the index is 9n + 1, the
  // height; for uv it is 6n, the u coordinate.
  const ofTriangles = (name: string, size: number, part: number): number[] =>
    [0, 1, 2, 3, 4].map((n) => geometry.getAttribute(name).array[n * 3 * size + part] ?? NaN);
  expect(ofTriangles('position', 3, 1)).toEqual([0, 2, 1, 4, 3]);
  expect(ofTriangles('uv', 2, 0)).toEqual([0, 2, 1, 4, 3]);
  expect(material).toEqual(['wall', 'roof', 'glass'].map((id) => materials.get(id, 0)));
  expect(userData).toEqual({ id: 'shed', structuralShadow: true });
});

it('shares materials between static meshes, and gives doors their own', () => {
  const shed = object('wall');
  const materials = library();
  const draw = (door: boolean): MeshStandardMaterial =>
    (meshVisual(shed, shed.positions, materials, { door }).material as MeshStandardMaterial[])[0]!;
  expect(draw(false)).toBe(draw(false));
  // A door's material is a copy, but the copy still refers to the same texture. The defines are
  // compared because cloning alone would drop them.
  expect(draw(true)).not.toBe(draw(false));
  expect(draw(true).map).toBe(draw(false).map);
  expect(draw(true).defines).toEqual(draw(false).defines);
});

it('wears the object’s colour where the map has no material', () => {
  // A plain object inherits a member named `constructor`, so looking the id up there would find
  // something. The library uses a `Map`, where the id is unknown and the fallback colour applies.
  const shed = object('constructor');
  for (const { material } of [
    meshVisual(shed, shed.positions, library()),
    meshVisual({ id: 'a', color: 0x123456 }, shed.positions),
  ]) {
    // Geometry with groups yields an array of materials and geometry without them a single one;
    // `flat` handles both.
    expect([material].flat().map(({ color }) => color.getHex())).toEqual([0x123456]);
  }
});

it('decodes an image once, waits for it and disposes it', async () => {
  const materials = library();
  await expect(new MeshMaterials().ready()).resolves.toBeUndefined();
  const texture = materials.get('wall', 0).map;
  expect(materials.get('roof', 0).map).toBe(texture);
  await materials.ready();
  expect(createImageBitmap).toHaveBeenCalledTimes(1);
  const bitmap = texture?.image as { close(): void };
  materials.dispose();
  expect(bitmap.close).toHaveBeenCalledTimes(1);
});

it('frees an image that is decoded only after its map is gone', async () => {
  const close = vi.fn();
  vi.stubGlobal('createImageBitmap', async () => ({ close }));
  const materials = library();
  materials.get('wall', 0);
  // The decode has started but not finished, so the texture has no bitmap for `dispose` to close.
  // The decode's own callback must notice the disposal and close it, which `ready` waits for.
  materials.dispose();
  await materials.ready();
  expect(close).toHaveBeenCalledTimes(1);
});

it('disables depth writes only for transparent materials', () => {
  const { transparent, depthWrite } = library().get('glass', 0);
  expect([transparent, depthWrite]).toEqual([true, false]);
  expect(library().get('wall', 0)).toMatchObject({ transparent: false, depthWrite: true });
});
