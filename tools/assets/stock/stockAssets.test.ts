/*
 * Checks the generated stock models against the catalogue and their placement data. The first test
 * reads GLB files from dist, so the assets must be built beforehand; the others use asset records,
 * a test map and the palette image. Tests that look up creator assets await createTestWorld first.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { inflateSync } from 'node:zlib';
import { getBounds, NodeIO } from '@gltf-transform/core';
import { validateBytes } from 'gltf-validator';
import { expect, test } from 'vitest';
import { creatorAsset, creatorAssets } from '#content/documents/creatorProps.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { COLORS } from '../palette/colors.ts';
import { paletteImage } from '../palette/image.ts';
import { STOCK_MODELS } from './catalogue.ts';

test('every stock asset is a valid, self-contained model that fills the box of its placement data', async () => {
  await createTestWorld();
  expect(creatorAssets()).toHaveLength(STOCK_MODELS.length);
  for (const { id } of creatorAssets()) {
    const { url, creator } = creatorAsset(id);
    const bytes = new Uint8Array(readFileSync(resolve(import.meta.dirname, '../../../dist', url)));
    expect((await validateBytes(bytes)).issues.messages, id).toEqual([]);
    const root = (await new NodeIO().readBinary(bytes)).getRoot();
    const { min, max } = getBounds(root.listScenes()[0]!);
    // Eaves and sills of the building kit reach beyond the box that they take on the grid.
    const overhang = id.startsWith('construction:') ? 0.5 : 0;
    for (const axis of [0, 1, 2] as const) {
      // The offset gives the centre of the box in x and z but its underside in y. With a size of 2
      // and an offset of 0, x runs from -1 to 1 and y from 0 to 2.
      const low = creator.offset[axis] - (axis === 1 ? 0 : creator.size[axis] / 2);
      const high = low + creator.size[axis];
      // Paving floats a few centimetres above the ground.
      expect(min[axis], id).toBeLessThan(low + 0.04);
      expect(min[axis], id).toBeGreaterThan(low - overhang - 0.04);
      expect(max[axis], id).toBeGreaterThan(high - 0.012);
      expect(max[axis], id).toBeLessThan(high + overhang + 0.005);
    }
    if (!/road-|path|driveway/.test(id)) expect(creator.footprint, id).not.toEqual([]);
    const materials = root.listMaterials().map((material) => material.getName());
    if (/:lamp-|:light-/.test(id)) expect(materials, `${id} lights up`).toContain('bulb');
  }
});

test('a map accepts every stock asset at its natural size', async () => {
  await createTestWorld();
  // Everything stands on one spot, so a single lookup at 30, 30 meets the solids of the whole
  // catalogue.
  const objects = creatorAssets().map(({ id, creator: { size } }) => ({
    type: 'prop' as const,
    asset: id,
    position: [30, size[1] / 2, 30] as Vector3Tuple,
    size: [...size] as Vector3Tuple,
  }));
  const furnished = await createTestWorld({ mapData: { objects } });
  expect(furnished.world.map.solidsAt(30, 30).length).toBeGreaterThan(objects.length / 2);
});

test('trees keep the sizes that saved maps store for them', async () => {
  await createTestWorld();
  const sizeOf = (id: string) => creatorAsset(id).creator.size;
  expect(sizeOf('suburban:tree-large')).toEqual([5.083, 7.51, 5.168]);
  expect(sizeOf('suburban:tree-small')).toEqual([2.679, 5.487, 2.82]);
});

test('the palette stores each colour as sRGB, as a glTF viewer reads it', () => {
  const png = Buffer.from(paletteImage());
  const data = png.indexOf('IDAT');
  // A PNG chunk has its length in the four bytes before its type, and its data right after. The
  // first byte of an inflated row is the filter type, which is skipped.
  const topRow = inflateSync(png.subarray(data + 4, data + 4 + png.readUInt32BE(data - 4))).subarray(1);
  // A colour spans 8 pixels of 3 bytes, so column 2 starts at byte 48. The three bytes read as one
  // number compare directly with hex.
  expect(COLORS.map((_, column) => topRow.readUIntBE(column * 8 * 3, 3))).toEqual(
    COLORS.map(({ hex }) => hex),
  );
});
