import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterEach, expect, it } from 'vitest';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { MapDefinition } from '#simulation/map/mapDefinition.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { createFromDefinition, createOnMap, createWorld } from '../createWorld.ts';
import { SmallWorld } from './testing/smallWorld.ts';

afterEach(() => {
  for (const id of Object.keys(MAPS)) delete MAPS[id];
});

it('uses the requested map, else the default, else any', async () => {
  await expect(createWorld('town')).rejects.toThrow('No maps installed. Install a map package in maps/.');
  const made: string[] = [];
  for (const id of ['first', 'city', 'town']) {
    const build: MapDefinition['build'] = () => {
      made.push(id);
      return kitMap((kit) => kit.spot({ x: 0, z: 0 }));
    };
    Object.assign(MAPS, { [id]: { id, label: id, blocks: {}, build } });
  }
  for (const id of ['town', 'nowhere', 'constructor']) (await createWorld(id)).dispose();
  delete MAPS.city;
  (await createWorld('nowhere')).dispose();
  expect(made).toEqual(['town', 'city', 'city', 'first']);
});

it('starts empty, and reports its loading progress', async () => {
  const told: string[] = [];
  const map = kitMap((kit) => kit.spot({ x: 0, z: 0 }));
  const definition = { ...map.def, build: () => map };
  const world = await createFromDefinition(definition, { onProgress: (text) => told.push(text) });
  expect(told).toEqual(['Working out where people can walk...', 'Starting physics...']);
  const { state, time, tick, characters, mode, physics, nav, tankNav } = world;
  expect({ state, time, tick, characters, mode }).toEqual({
    state: 'menu',
    time: 0,
    tick: 0,
    characters: [],
    mode: undefined,
  });
  expect([physics?.ready, nav.bodyHigh, tankNav.cell]).toEqual([true, 1.95, 2]);
  world.dispose();
  expect(() => world.simulate(0.01)).toThrow('Cannot simulate a disposed world');
});

it('takes its lighting from the map document, and restores it after a round', () => {
  const map = kitMap(() => {});
  map.def.mapDocument = { data: { atmosphere: { light: 3 } } };
  const { lighting } = new SmallWorld(map);
  lighting.configure({ sun: 1 });
  expect(() => lighting.configure({ sun: 9 })).toThrow('Lighting sun must be 0–5');
  expect([lighting.inspect().sun, lighting.reset().sun]).toEqual([1, 3]);
  map.def.mapDocument = { data: { atmosphere: { light: 30 } } };
  expect(() => new SmallWorld(map)).toThrow('Invalid atmosphere light');
});

it('moves the spots of its map onto open ground, and drops those without any', () => {
  const map = kitMap((kit) => {
    kit.solid(5, 0, 2, 2, 0, 0, 3);
    kit.solid(-8, -8, 14, 14, 0, 0, 3);
    kit.spot({ x: 4.2, z: 0 });
    kit.spot({ x: -9, z: -9 });
    kit.anchor('shed', { x: 5, z: 0 });
  });
  const { spawnPoints } = map;
  const { nav } = new SmallWorld(map);
  expect(map.spawnPoints).toBe(spawnPoints);
  expect([spawnPoints.length, map.interest.length, map.places('shed').length]).toEqual([1, 1, 1]);
  for (const { x, y, z } of [...spawnPoints, ...map.places('shed')]) expect(nav.walkable(x, z, y)).toBe(true);
});

it('keeps the named points of an authored map where nobody can stand', () => {
  const map = kitMap((kit) => kit.anchor('drop', { x: 5, y: 30, z: 0 }));
  map.def.mapDocument = { data: {} };
  new SmallWorld(map);
  expect(map.places('drop')).toEqual([new V(5, 30, 0)]);
});

it.each([0, 2])('keeps a start spot when the only spawn point is %d m up inside a large block', (height) => {
  const map = kitMap((kit) => kit.solid(0, 0, 16, 16, 0, 0, 4), {
    size: 40,
    spawnPoints: [new V(0, height, 0)],
  });
  const { nav } = new SmallWorld(map);
  const { x, y, z } = map.startSpot() ?? new V();
  expect(nav.walkable(x, z, y)).toBe(true);
});

it('tracks membership, however its lists were changed', () => {
  const world = new SmallWorld();
  const [a, b] = [world.character(), world.character()];
  expect([a, b, undefined, {}].map((who) => world.hasCharacter(who))).toEqual([true, true, false, false]);
  world.characters = world.characters.filter((actor) => actor !== a);
  expect([a, b].map((who) => world.hasCharacter(who))).toEqual([false, true]);
  (world.characters as unknown[]).push(a);
  expect(world.hasCharacter(a)).toBe(true);
});

it('reports a provoked NPC once per attacker, if it has a controller', () => {
  const world = new SmallWorld();
  const [victim, dummy] = [world.character(), world.character(4)];
  victim.brain = { release() {} };
  const [first, second] = ['Ada', 'Bea'].map((name) => world.character(2, 0, 0, { name, team: name }));
  const told: unknown[] = [];
  world.onProvoked = (who, by) => told.push([who === victim, (by as Character).name, who.provokedBy?.size]);
  for (const attacker of [first, first, second])
    for (const target of [victim, dummy]) target.damage(1, undefined, attacker);
  expect(told).toEqual([
    [true, 'Ada', 1],
    [true, 'Bea', 2],
  ]);
});

it("drives a character with its participant's controller, else the local one", () => {
  const world = new SmallWorld();
  const devices = { update() {} };
  world.drivePlayer = () => devices;
  const body = world.character();
  expect(world.createPlayerController(body)).not.toBe(devices);
  world.join({ name: 'You', local: true });
  expect(world.createPlayerController(body)).toBe(devices);
  world.possess(world.join({ name: 'Guest' }), body);
  expect(world.createPlayerController(body)).not.toBe(devices);
});

/** A round with one of everything. */
async function liveIn(map = kitMap(() => {})): Promise<SmallWorld> {
  const world = (await createOnMap(map, { guard: new Guard(() => {}) })) as SmallWorld;
  const definition = { label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mass: 1 } };
  world.objects.create(definition, { position: [3, 2, 3] });
  world.doors.create(testDoor());
  world.physics?.addProp('crate', new V(5, 0, 5));
  world.addCharacter({ team: 'a', shirt: 0 }).placeOnGround(new V(0, 0, 3));
  world.paths.request(0, 3, 8, 8, () => {});
  for (let n = 0; n < 5; n++) world.simulate(0.02);
  return world;
}

it('disposes everything, then reports the failures', async () => {
  const world = await liveIn();
  const [driver] = world.characters;
  const tank = world.addVehicle('tank', driver!.team, 0, new V()) as Vehicle;
  expect(tank.enter(driver!)).toBe(true);
  world.objects.clear = () => {
    throw new Error('an object stayed');
  };
  world.effects.clear = () => {
    throw new Error('a spark stayed');
  };
  expect(() => world.dispose()).toThrow(/an object stayed; a spark stayed/);
  expect([tank.crew.length, tank.removed, driver?.removed]).toEqual([0, true, true]);
  expect([world.scene.children.length, world.physics?.ready, world.doors.list.length]).toEqual([0, false, 0]);
  expect([world.map.doorSystem, world.paths.pending, world.replication.records.size]).toEqual([
    undefined,
    0,
    0,
  ]);
  expect(() => world.dispose()).not.toThrow();
});

it('is created and disposed a hundred times without leaks', async () => {
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const map = kitMap((kit) => kit.solid(5, 0, 2, 2, 0, 0, 3));
  const solids = [...map.solidIndex.cells.values()].flat().length;
  const left: WeakRef<object>[] = [];
  const memory: number[] = [];
  // A separate function, so that no locals retain the world afterwards.
  const comeAndGo = async (): Promise<void> => {
    const world = await liveIn(map);
    world.dispose();
    left.push(new WeakRef(world));
  };
  for (let n = 0; n < 100; n++) {
    await comeAndGo();
    if (n % 50 !== 49) continue;
    // Weak references are only cleared once the current task has ended.
    await new Promise((resolve) => setTimeout(resolve, 0));
    // Buffers only count as freed once the next garbage collection starts.
    collect();
    collect();
    memory.push(process.memoryUsage().arrayBuffers + process.memoryUsage().heapUsed);
  }
  expect(left.filter((world) => world.deref())).toEqual([]);
  expect([...map.solidIndex.cells.values()].flat().length).toBe(solids);
  expect((memory[1]! - memory[0]!) / 50).toBeLessThan(20_000);
});
