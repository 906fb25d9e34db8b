import { describe, expect, it } from 'vitest';
import { MODELS } from '#content/stock/models.ts';
import { Scene } from '#scene/three.ts';
import type { CityMapDefinition } from '../mapDefinition.ts';
import type { MapRecord } from '../mapRecord.ts';
import { createCityMap } from './cityMap.ts';
import { smallTown, stubLibrary } from './testing/stubs.ts';

const build = async (changes: Partial<CityMapDefinition> = {}, scene?: Scene, library = stubLibrary()) =>
  createCityMap(scene, smallTown(changes), MODELS, undefined, { library });

/** Everything that the simulation reads from a map. */
const contentOf = (map: MapRecord) => ({
  solids: [...map.solidIndex.cells],
  colliders: [...map.colliderIndex.cells],
  platforms: [...map.platformIndex.cells],
  spots: [map.spawnPoints, map.interest, [...map.anchors], map.lamps, map.benches, map.boatSpots],
  roads: map.layout.roads,
  heights: [0, 30, 60, 90].map((x) => map.heightAt(x, x / 2)),
  stats: { ...map.stats, meshes: 0 },
});

describe('a town', () => {
  it('is the same with and without a scene, and another with another seed', async () => {
    const scene = new Scene();
    const [drawn, headless, other] = [await build({}, scene), await build(), await build({ seed: 8 })];
    expect(contentOf(headless)).toEqual(contentOf(drawn));
    expect(contentOf(other).solids).not.toEqual(contentOf(headless).solids);
    expect(headless.chunks).toEqual([]);
    expect(drawn.stats.meshes).toBeGreaterThan(0);
    expect(scene.children).toHaveLength(1);
  });

  it('knows its districts, its coast and its middle', async () => {
    const map = await build();
    expect(map.regionAt(-64, -64)).toBe('shops');
    expect(map.regionAt(0, 5000)).toBe('sea');
    expect(map.heightAt(-64, -64)).toBeCloseTo(2);
    expect(map.bounds).toEqual({ minX: -156, maxX: 156, minZ: -156, maxZ: 172 });
    // Three northern blocks, and three whose shore shifts their centres 8 m south.
    expect(map.center).toEqual({ x: 0, z: expect.closeTo(-28) });
  });

  it('keeps its roads level where districts rise beside them', async () => {
    const homes = { name: 'homes', builder: 'suburb', height: 4 };
    const { heightAt } = await build({ blocks: { ...smallTown().blocks, S: homes } });
    // Across the street between two blocks of homes, 16 m wide, and in the middle of one.
    for (const x of [24.1, 28, 32, 36, 39.9]) expect(heightAt(x, -64)).toBeCloseTo(2);
    expect(heightAt(64, -64)).toBeCloseTo(4);
  });

  it('leaves places for vehicles and boats', async () => {
    const { anchors, boatSpots } = await build();
    const runways = anchors.get('runway')?.map(({ x, z, heading }) => ({ x, z, heading }));
    expect(runways).toEqual([-96, 96].map((x) => ({ x, z: 0, heading: Math.PI })));
    expect(anchors.get('helipad')).toHaveLength(1);
    expect(anchors.get('tankPark')?.map(({ heading }) => heading)).toEqual([Math.PI / 2, 0, 0]);
    // Two jetties at the port and one at the shore.
    expect(anchors.get('pier')).toHaveLength(3);
    expect(boatSpots).toHaveLength(6);
  });
});

describe('a town that cannot be built', () => {
  const blocks = { ...smallTown().blocks, C: { name: 'shops', builder: 'constructor' } };
  const incomplete = stubLibrary();
  incomplete.models.delete('suburban/planter');

  it.each([
    ['an unknown district builder', { blocks }, undefined, 'No district builder "constructor" (block C)'],
    [
      'a letter without a block',
      { layout: ['CXC'] },
      undefined,
      'MAP.layout uses "X" but MAP.blocks has no entry',
    ],
    ['cells of no size', { cell: -2 }, undefined, 'MAP.cell must be above 0'],
    ['half a tile', { blockTiles: 2.5 }, undefined, 'MAP.blockTiles must be a whole number of tiles'],
    ['a missing model', {}, incomplete, 'Model "suburban/planter" was not loaded'],
  ])('says what is wrong and leaves no trace: %s', async (_, changes, library, sentence) => {
    const scene = new Scene();
    await expect(build(changes, scene, library)).rejects.toThrow(sentence);
    expect(scene.children).toEqual([]);
  });
});
