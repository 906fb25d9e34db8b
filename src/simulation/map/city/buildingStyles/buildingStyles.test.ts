/*
 * Checks each building style by simulating it: characters walk through finished houses, a detector
 * looks for flickering shapes, and the stairs' handrail is probed with runners and a ray. Assets
 * are generated and loaded once, before the tests, into one model library that the walking and
 * flicker tests share. Every test builds its own small map through openBuilding, so nothing but
 * that library carries over between them.
 */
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
import { localToWorld } from '../localToWorld.ts';
import { openBuilding } from '../openBuilding/openBuilding.ts';
import { BARE } from './bare.ts';
import { BUILDING_STYLES } from './buildingStyles.ts';

const STYLES = { bare: BARE, ...BUILDING_STYLES };
const root = resolve(import.meta.dirname, '../../../../..');
let lib: ModelLibrary;

// Assets have to be generated before the library reads them. The returned restore function is run
// by Vitest as the teardown once the tests are over.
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
    // Half a metre from the house's centre (1, -2) on both axes, so the goal stays near the middle
    // of the room at every quarter turn.
    const inside = new V(1.5, 0, -1.5);
    // Without a lookout the goal falls back to the origin at height 0, which the check for height
    // 3 then rejects.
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

test.each([0, Math.PI / 2])('the handrail of the stairs stops people, and no shots (turned by %f)', (yaw) => {
  const world = new SmallWorld(
    kitMap((kit) => openBuilding(kit, { x: 0, z: 0, yaw, wall: 0, accent: 0 }, BARE)),
  );
  const at = localToWorld(0, 0, yaw);
  /** The height at which somebody arrives who runs that way. */
  const run = (across: number, height: number, along: number, heading: number): number => {
    const { x, z } = at(across, along);
    const runner = world.character(x, z, height);
    runner.yaw = yaw + heading;
    Object.assign(runner.input, { moveY: 1, sprint: true });
    world.pass(2);
    world.removeCharacter(runner);
    return runner.pos.y;
  };
  // An unchanged height means the runner was held: at 1.5 on the stairs, and at 0 on the ground
  // outside.
  expect(run(4.5, 1.5, 1, -Math.PI / 2)).toBe(1.5);
  expect(run(7.5, 0, 2.5, Math.PI / 2)).toBe(0);
  // It leads people past the end of the landing's parapet.
  expect(run(4.5, 0.3, 3, -Math.PI / 3)).toBe(3);

  // The ray crosses the handrail at height 2.4. Its length of 3 is the distance from 4.5 to 7.5
  // across.
  const [from, to] = [at(4.5, 1), at(7.5, 1)].map(({ x, z }) => new V(x, 2.4, z)) as [V, V];
  expect(world.rayStatic(from, to.clone().sub(from).normalize(), 3)).toBeUndefined();
});
