import { expect, test, vi } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { anglesTo } from '#testing/sandbox/intentPlayer.ts';
import { createTestWorld, type TestWorldOptions } from '#testing/testWorld.ts';
import type { SpawnEntry } from '../catalog/spawnEntry.ts';
import { spawnRegistry } from '../catalog/spawnRegistry.ts';
import { entryTilt } from './groundTilt.ts';
import { entrySpot, placementProblem, toolSurface } from './placement.ts';
import type { SandboxHooks } from './sandboxHooks.ts';
import { SandboxTools } from './sandboxTools.ts';
import { outlineOf } from './vehicleOutline.ts';

/** A block whose near face is 5 m ahead of the player, and whose roof is 3 m high. */
const BLOCK = {
  type: 'block' as const,
  position: [0, 1.5, -8] as Vector3Tuple,
  size: [6, 3, 6] as Vector3Tuple,
};

async function setUp(hooks: Partial<SandboxHooks> = {}, creatorModes?: string[], options?: TestWorldOptions) {
  const game = await createTestWorld({ mapData: { objects: [BLOCK] }, ...options });
  const { world, player } = game;
  const [say, spawn] = [vi.fn(), vi.fn()];
  const mode = { world, say, spawn, toolsHolding: () => false, constructor: { creatorModes }, ...hooks };
  const tools = new SandboxTools(mode, world.viewer ?? world.join());
  player.placeOnGround({ x: 0, y: 0, z: 0 });
  player.give('creatorTool');
  player.select('tool');
  Object.assign(player, anglesTo(player, [0, 0, 4]));
  return { ...game, tools, spawn, said: () => say.mock.lastCall?.[1] };
}

test('the tool aims at the ground, just in front of a wall, or 10 m ahead under the sky', async () => {
  const { world, player } = await setUp();
  const aimAt = (point: Vector3Tuple): V =>
    toolSurface(world, Object.assign(player, anglesTo(player, point)));
  for (const x of [3, 3.1, 3.2]) expect(aimAt([x, 0, 4]).distanceTo(new V(x, 0, 4))).toBeLessThan(0.001);
  expect(aimAt([0, player.eyeWorld(new V()).y, -5]).z).toBeCloseTo(-4.9, 2);
  Object.assign(player, { yaw: Math.PI, pitch: 0.5 });
  expect(toolSurface(world, player).toArray()).toEqual(
    [0, 0, 10 * Math.cos(0.5)].map((n) => expect.closeTo(n, 1)),
  );
});

test('on a roof that people only jump onto, things, people and pieces are placed on the roof', async () => {
  const roof = { ...BLOCK, size: [30, 3, 30] as Vector3Tuple, properties: { walkable: false } };
  const { world, player } = await setUp({}, undefined, { mapData: { objects: [roof] } });
  player.placeOnGround({ x: 0, y: 3, z: 0 });
  for (const [id, pitch] of [
    ['prop:crate', 0.3],
    ['npc:civilian', 0.3],
    ['object:fixtures.wall', -0.8],
  ] as const) {
    Object.assign(player, { yaw: 0, pitch });
    const entry = spawnRegistry.get(id) as SpawnEntry;
    const { base } = entrySpot(world, player, entry);
    expect([id, base.y, placementProblem(world, entry, base)]).toEqual([id, 3, '']);
  }
});

test('a piece that is aimed at a wall stands in front of it, and not in the air beside a ledge', async () => {
  const ledge = {
    ...BLOCK,
    position: [0, 0.5, -4.85] as Vector3Tuple,
    size: [6, 1, 0.3] as Vector3Tuple,
    properties: { walkable: false },
  };
  const { world, player } = await setUp({}, undefined, { mapData: { objects: [BLOCK, ledge] } });
  const post = spawnRegistry.get('object:fixtures.post') as SpawnEntry;
  Object.assign(player, anglesTo(player, [0, 1.1, -5]));
  expect(entrySpot(world, player, post).base.y).toBe(0);
});

test('placement names what is in the way', async () => {
  // Sea from z = 8.
  const heights = Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 0 : -8));
  const terrain = { ...newMap({ size: 128 }).data.terrain, heights };
  const water = [{ x: -30, z: -5, width: 10, depth: 10, level: 1 }];
  const jetty = { ...BLOCK, position: [20, 0.6, 20] as Vector3Tuple, size: [4, 0.4, 20] as Vector3Tuple };
  const { world } = await setUp({}, undefined, {
    mapData: { objects: [BLOCK, jetty], ocean: true, terrain, water },
  });
  world.addVehicle('tank', 'red', 0, new V(20, 0, -20));
  world.addBoat('rowboat', { wood: 0, trim: 0 }, -20, 20, 0);
  const cases: [id: string, point: Vector3Tuple, problem: string, yaw?: number][] = [
    ['prop:crate', [4, 0, -2], ''],
    ['prop:crate', [world.bounds.maxX - 0.5, 0, 0], 'Outside map'],
    ['prop:crate', [0, 0, -4.6], 'Too close to a wall'],
    ['prop:crate', [0.8, 0, 0], 'Too close to a person'],
    ['prop:crate', [21, 0, -20], 'Too close to a vehicle'],
    // It is wider than deep.
    ['prop:pallet', [0, 0, -4.45], ''],
    ['prop:pallet', [0, 0, -4.45], 'Too close to a wall', Math.PI / 2],
    ['prop:pallet', [0, 0, -1], ''],
    ['prop:pallet', [1, 0, 0], 'Too close to a person'],
    ['vehicle:heli', [20, 0, -11], 'Too close to a vehicle'],
    ['vehicle:heli', [0, 0, -0.5], 'Too close to a wall'],
    ['vehicle:heli', [-15, 0, -0.5], ''],
    ['vehicle:heli', [0, -8, 20], 'This vehicle would sink here'],
    ['vehicle:tank', [0, -8, 20], ''],
    ['boat:rowboat', [20, 0, -5], 'Rowboats need water'],
    ['boat:rowboat', [0, 0, 20], ''],
    ['boat:rowboat', [20, 0.8, 20], 'Rowboats need water'],
    ['boat:rowboat', [24, 0, 20], ''],
    ['boat:rowboat', [24, 0, 20], 'Too close to a wall', Math.PI / 2],
    ['boat:rowboat', [-30, 0, -5], ''],
    ['boat:rowboat', [-19, 0, 20], 'Too close to a vehicle'],
    ['boat:rowboat', [-17, 0, 20], ''],
    ['npc:civilian', [0, 3, -8], ''],
    ['npc:civilian', [8, 1, -2], 'NPCs need a walkable floor'],
    ['npc:civilian', [0, -8, 20], 'NPCs need a walkable floor'],
    ['npc:bear', [0, 0, -4.6], 'Not enough room for this body'],
  ];
  for (const [id, point, problem, yaw] of cases) {
    const entry = spawnRegistry.get(id) as SpawnEntry;
    expect(placementProblem(world, entry, new V(...point), yaw), `${id} at ${point}`).toBe(problem);
  }
});

test('boats go onto the water that is aimed at, and not into dry hollows', async () => {
  const heights = Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 0 : -8));
  const terrain = { ...newMap({ size: 128 }).data.terrain, heights };
  const boat = spawnRegistry.get('boat:rowboat') as SpawnEntry;
  for (const ocean of [true, false]) {
    const { world, player } = await setUp({}, undefined, { mapData: { objects: [BLOCK], ocean, terrain } });
    player.placeOnGround({ x: 0, y: 0, z: 0 });
    Object.assign(player, anglesTo(player, [0, 0, 20]));
    const { base: spot } = entrySpot(world, player, boat);
    expect({ ocean, z: Math.round(spot.z), problem: placementProblem(world, boat, spot) }).toEqual(
      ocean
        ? { ocean, z: 20, problem: '' }
        : { ocean, z: expect.any(Number), problem: 'Rowboats need water' },
    );
  }
});

test('loose things go onto the sea that is aimed at, also between two waves while swimming', async () => {
  const heights = Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 0 : (17 * 9 - n) / 17));
  const terrain = { ...newMap({ size: 128 }).data.terrain, heights };
  const { world, player, step } = await setUp({}, undefined, { mapData: { ocean: true, terrain } });
  const spots = (z: number): V[] => {
    Object.assign(player, anglesTo(player, [0, 0, z]));
    return ['prop:crate', 'item:rifle', 'object:fixtures.board'].map((id) => {
      const entry = spawnRegistry.get(id) as SpawnEntry;
      const { base } = entrySpot(world, player, entry);
      expect([id, placementProblem(world, entry, base)]).toEqual([id, '']);
      expect(entryTilt(world, entry, base).w, 'flat').toBeCloseTo(1);
      return base;
    });
  };
  for (const spot of spots(20)) expect(spot.distanceTo(new V(0, 0, 20))).toBeLessThan(0.1);
  player.placeOnGround({ x: 0, y: 0, z: 25 });
  for (let second = 0; second < 20; second++) {
    step(1);
    for (const { y } of spots(35)) expect(Math.abs(y)).toBeLessThan(0.6);
  }
});

test('a helicopter is refused on the sea, also between two waves, and its preview stays above the water', async () => {
  const heights = Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 0 : -8));
  const terrain = { ...newMap({ size: 128 }).data.terrain, heights };
  const { world, player, tools, spawn, said, step } = await setUp({}, undefined, {
    mapData: { ocean: true, terrain },
  });
  tools.selected = 'vehicle:heli';
  for (let second = 0; second < 20; second++) {
    Object.assign(player, anglesTo(player, [0, 0, 20]));
    tools.place();
    expect([said(), spawn.mock.calls]).toEqual(['This vehicle would sink here', []]);
    expect(entrySpot(world, player, spawnRegistry.get('vehicle:heli') as SpawnEntry).base.y).toBe(0);
    step(1);
  }
});

test('the outline of a boat lies where its hull will be', async () => {
  const { world } = await setUp();
  const [base, yaw] = [new V(10, 0, -5), 1];
  const entry = spawnRegistry.get('boat:rowboat') as SpawnEntry;
  const outline = outlineOf(world, entry, base, yaw);
  const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, base.x, base.z, yaw);
  const { hull } = boat.type;
  const middle = boat.toWorld(new V(0, 0, (hull.minZ + hull.maxZ) / 2), new V());
  expect(outline?.centre.setY(0).distanceTo(middle.setY(0))).toBeLessThan(0.05);
  expect(outline?.size).toMatchObject({ x: hull.maxX - hull.minX, z: hull.maxZ - hull.minZ });
});

test('a held button places once', async () => {
  const { tools, player, spawn } = await setUp();
  for (const useTool of [true, true, false, true]) {
    player.input.useTool = useTool;
    tools.update();
  }
  expect(spawn).toHaveBeenCalledTimes(2);
  expect(spawn).toHaveBeenCalledWith(tools.participant, 'prop:crate', expect.any(V), tools.options);
});

test('a rower places nothing', async () => {
  const { tools, player, spawn, world } = await setUp();
  const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, 0, 8, 0);
  const [seat] = boat.seats;
  const uses = [() => seat && player.board(boat, seat.standSpot), () => seat && player.sit(seat)].map(
    (move) => {
      expect(move()).toBe(true);
      Object.assign(player, anglesTo(player, [0, 0, 16]));
      for (const useTool of [false, true]) {
        player.input.useTool = useTool;
        tools.update();
      }
      return spawn.mock.calls.length;
    },
  );
  // On deck, but not at the oars.
  expect(uses).toEqual([1, 1]);
});

test('the class grants modes, and the hook can withdraw them at any time', async () => {
  let ruling: unknown;
  const { tools, said } = await setUp({ creatorAllows: () => ruling }, ['spawn', 'terrain']);
  expect(tools.availableModes()).toEqual(['spawn']);
  expect([tools.setMode('manipulate'), said()]).toEqual([false, 'That tool gun mode is unavailable here']);
  expect(() => tools.setConstruction('weld')).toThrow('Construction is unavailable here');
  ruling = 0;
  expect([tools.place(), said()]).toEqual([undefined, 'Spawning is unavailable here']);
});

test("the mode's refusals are said, and its broken hooks are reported", async () => {
  const fail = (text: string) => (): never => {
    throw new Error(text);
  };
  const spawnProblem = vi.fn().mockReturnValueOnce('Not here').mockImplementation(fail('Typo'));
  const { tools, said, problems } = await setUp({ spawnProblem, spawn: fail('Sold out') });
  expect([tools.place(), said()]).toEqual([undefined, 'Not here']);
  expect([tools.place(), said()]).toEqual([undefined, 'Sold out']);
  expect(problems.splice(0)).toEqual([expect.stringMatching(/spawnProblem.*Typo/)]);
});
