import { resolve } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { MODELS } from '#content/stock/models.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { flickeringShapes } from '#testing/flicker/flickeringShapes.ts';
import { generateAssets } from '#testing/generatedAssets.ts';
import { walkTo } from '#testing/routeWalker.ts';
import { kitMap } from '../../../testing/kitMap.ts';
import { openBuilding } from '../openBuilding/openBuilding.ts';
import { BARE } from './bare.ts';
import { BUILDING_STYLES } from './buildingStyles.ts';

const STYLES = { bare: BARE, ...BUILDING_STYLES };
const root = resolve(import.meta.dirname, '../../../../..');
let lib: ModelLibrary;

beforeAll(async () => {
  await generateAssets(root, resolve(root, 'dist/assets'), resolve(root, '.cache/assets.json'));
  const restore = readAssetsFrom(resolve(root, 'dist'));
  lib = await ModelLibrary.load(
    MODELS,
    Object.values(STYLES).flatMap(({ models }) => models),
  );
  return restore;
});

test.each(
  Object.entries(STYLES).flatMap(([name, style]) => [0, 1, 2, 3].map((turns) => ({ name, style, turns }))),
)(
  'people walk into a $name house, up to its terrace and out again ($turns quarter turns)',
  ({ style, turns }) => {
    const yaw = (turns * Math.PI) / 2;
    const map = kitMap((kit) => openBuilding(kit, { x: 1, z: -2, yaw, wall: 0, accent: 0 }, style), { lib });
    const world = new SmallWorld(map);
    const walk = { world, player: world.character(-12, 9) };
    const inside = new V(1.5, 0, -1.5);
    const [terrace = new V()] = map.places('lookout');
    const walked = [inside, terrace, new V(9, 0, -13), terrace, inside].map((goal) => walkTo(walk, goal));
    expect(walked).toEqual(walked.map(() => undefined));
    expect(terrace.y).toBe(3);
    expect(world.problems).toEqual([]);
  },
);

test.each(Object.entries(STYLES))('nothing of a %s house flickers', (_, style) => {
  const house = { x: 0, z: 0, wall: 0xd9a066, accent: 0x2f6db0 };
  expect(flickeringShapes((kit) => openBuilding(kit, house, style), lib)).toEqual([]);
});
