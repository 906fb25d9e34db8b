// The city that ships with the program, built from its real model files.
import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { readAssetsWith } from '#scene/modelFiles/assetFiles.ts';
import { Scene } from '#scene/three.ts';
import { generateAssets } from '#testing/generatedAssets.ts';
import CITY from '../../../../bundled/maps/city/city.js';
import { NavGrid } from '../../navigation/navGrid.ts';
import { kitMap } from '../../testing/kitMap.ts';
import type { BuiltMap } from '../builtMap.ts';
import { buildMap } from '../mapCatalogue.ts';
import type { CityMapDefinition } from '../mapDefinition.ts';

const root = resolve(import.meta.dirname, '../../../..');
const MAP = CITY as unknown as CityMapDefinition;
let city: BuiltMap;
let restore = (): void => {};

beforeAll(async () => {
  await generateAssets(root, resolve(root, 'dist/assets'), resolve(root, '.cache/assets.json'));
  restore = readAssetsFrom(resolve(root, 'dist'));
  city = await buildMap(MAP);
});
afterAll(() => restore());

it('has everything that its definition promises', () => {
  expect(city.missing(MAP.menuFeatures)).toEqual([]);
  expect(city.objectiveSites).toHaveLength(MAP.objectives?.length ?? 0);
  expect(city.bases).toHaveLength(2);
  for (const { at, item } of MAP.pickups ?? []) {
    expect([item, Object.hasOwn(ITEMS, item)]).toEqual([item, true]);
    expect(city.places(at).length).toBeGreaterThan(0);
  }
});

it('puts people on land and boats on deep water', () => {
  const { heightAt, regionAt, platformsAt } = city;
  for (const { x, z } of city.spawnPoints) expect(heightAt(x, z)).toBeGreaterThan(0.3);
  for (const { x, z } of city.boatSpots) {
    expect(regionAt(x, z)).toBe('sea');
    expect(heightAt(x, z)).toBeLessThan(-0.8);
    expect(platformsAt(x, z).some(({ rect }) => rect.contains(x, z, 1))).toBe(false);
  }
});

it('can be walked through from its start to every spot', () => {
  const nav = new NavGrid(city);
  const start = city.startSpot();
  const first = start && nav.nearestOpen(start.x, start.z, 6);
  const reached = new Set([first?.k ?? -1]);
  for (const node of reached) {
    const { to, count } = nav.neighbors(node);
    for (let way = 0; way < count; way++) reached.add(to[way] ?? -1);
  }
  const spots = [...city.spawnPoints, ...city.interest, ...city.benches, ...city.anchors.values()].flat();
  const cutOff = spots.filter(({ x, y, z }) => !reached.has(nav.nearestOpen(x, z, 6, y)?.k ?? -2));
  expect(cutOff).toEqual([]);
});

it.each([
  ['refinery', 'industrial/building-l', new V(-3.4, 0, 2.2), -Math.PI / 2, 3.16],
  ['site office', 'industrial/building-d', new V(3.48, 0, 3.4), 0, 2.72],
  ['harbour office', 'industrial/building-k', new V(2.65, 0, 4.2), 0, 3.3],
])('has a %s whose outside stairs people climb, and NPCs too', (_, id, foot, yaw, height) => {
  const map = kitMap((kit) => kit.place(id, 0, 0), { lib: city.lib });
  const world = new SmallWorld(map);
  const character = world.character(foot.x, foot.z);
  character.yaw = yaw;
  character.input.moveY = 1;
  world.pass(5);
  // At the far end, a railing or a wall stops them.
  expect(character.pos.y).toBeCloseTo(height);

  const { x, y, z } = character.pos;
  const routes = [foot, new V(x, y, z)].map((from, way, ends) => {
    const to = ends[1 - way] ?? from;
    const found: unknown[] = [];
    world.paths.request(from.x, from.z, to.x, to.z, (route) => found.push(route), {
      fromY: from.y,
      toY: to.y,
    });
    while (world.paths.pending > 0) world.paths.update();
    return found[0];
  });
  expect(routes).toEqual([expect.any(Array), expect.any(Array)]);
});

it('keeps its carriageways free from end to end', () => {
  const { roads = [] } = city.layout;
  const blocked = roads.flatMap(({ x, z }) =>
    city.solidIndex
      .within(x - 4, z - 4, x + 4, z + 4)
      .filter(({ rect, minY }) => minY < 5 && rect.contains(x, z, 4)),
  );
  expect(blocked).toEqual([]);
});

it.each([
  ['missing', () => Promise.reject(new Error('404 Not Found')), ': 404 Not Found'],
  ['cut short', async (bytes: Uint8Array) => bytes.subarray(0, bytes.length / 2), ': '],
])('is not built at all when one model file is %s', async (_, damage, cause) => {
  const file = 'assets/models/suburban/fence.glb';
  const undo = readAssetsWith(async (address) => {
    const bytes = await readFile(resolve(root, 'dist', address));
    return address === file ? damage(bytes) : bytes;
  });
  const scene = new Scene();
  try {
    await expect(buildMap(MAP, scene)).rejects.toThrow(`Could not load model ${file}${cause}`);
  } finally {
    undo();
  }
  expect(scene.children).toEqual([]);
});
