import { afterEach, beforeEach, expect, it } from 'vitest';
import { setAssetFiles } from '#content/packages/assetTable.ts';
import { CreatorModels, creatorPropVisual } from './creatorModels.ts';
import { Box3, BoxGeometry, Mesh, type Object3D, Vector3 } from './three.ts';

/** A 3 × 2 × 1 box with its left back corner at the model's origin. */
class Boxes extends CreatorModels {
  override copy(): Promise<Object3D> {
    return Promise.resolve(new Mesh(new BoxGeometry(3, 2, 1).translate(1.5, 1, 0.5)));
  }
}
const creator = { label: 'Box', size: [3, 2, 1], offset: [1.5, 0, 0.5], footprint: [] } as const;

beforeEach(() => setAssetFiles(new Map([['a:box', { type: 'model', url: 'box.glb', creator }]]), new Map()));
afterEach(() => setAssetFiles(new Map(), new Map()));

it.each([0, Math.PI / 2, Math.PI, -Math.PI / 2])('a model rotated by %d fills its box', async (assetYaw) => {
  const visual = await creatorPropVisual({ asset: 'a:box', size: [6, 4, 1], assetYaw }, new Boxes());
  // The caller positions and rotates the whole visual.
  expect([visual.position.length(), visual.rotation.y]).toEqual([0, 0]);
  const box = new Box3().setFromObject(visual);
  expect(box.getSize(new Vector3()).distanceTo(new Vector3(6, 4, 1))).toBeLessThan(1e-9);
  expect(box.getCenter(new Vector3()).length()).toBeLessThan(1e-9);
});

it('refuses a file of more than 40 MiB', async () => {
  const url = URL.createObjectURL(new Blob([new Uint8Array(40 * 1024 * 1024 + 1)]));
  setAssetFiles(new Map([['a:huge', { type: 'model', url, creator }]]), new Map());
  await expect(creatorPropVisual({ asset: 'a:huge', size: [1, 1, 1] })).rejects.toThrow('exceeds 40 MiB');
  URL.revokeObjectURL(url);
});
