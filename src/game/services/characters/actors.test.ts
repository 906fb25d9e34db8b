import { beforeEach, describe, expect, test } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Kit } from '#simulation/map/kit.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { ModeServices } from '../modeServices.ts';

class Skirmish extends GameMode {
  static override readonly roles = {
    scout: {
      about: 'Looks ahead',
      loadout: ['glock'],
      class: { limit: 2 },
      abilities: { spot: { range: 9 } },
    },
    medic: { extends: 'scout', label: 'Medic', abilities: { spot: false, heal: { rate: 3 } } },
  };
}

let world: SmallWorld;
let game: ModeServices;

const begin = (): ModeServices => {
  world.reset();
  return (world.mode as GameMode).game;
};

beforeEach(() => {
  world = new SmallWorld(kitMap((kit) => kit.solid(12, 0, 2, 10, 0, 0, 3)));
  world.dedicated = true;
  world.modes = { skirmish: Skirmish };
  game = begin();
});

describe('a handle', () => {
  test('identifies one character in every service', () => {
    const character = world.character(3, 4);
    const handle = game.actors.reference(character);
    expect([game.actors.reference(handle), Object.isFrozen(handle)]).toEqual([handle, true]);
    expect(game.actors.reference(handle)).toBe(handle);
    expect(handle.id).toBe(world.replication.id(character));
    expect(game.actors.references({ alive: true })).toEqual([handle]);
    expect(game.actors.position(handle)).toEqual(new V(3, 0, 4));
    expect(game.actors.near({ x: 3, y: 0, z: 4 }, 5, { exclude: handle })).toEqual([]);
    expect(() => game.actors.position({ id: handle.id })).toThrow('Actor does not belong to this round');
  });

  test('is invalid once its character or its round is gone', () => {
    const [ann, bob] = [world.character(), world.character()].map((character) =>
      game.actors.reference(character),
    );
    game.actors.remove(ann!);
    expect([game.actors.has(ann), game.actors.has(bob), game.actors.has('constructor')]).toEqual([
      false,
      true,
      false,
    ]);
    const before = game;
    game = begin();
    expect(() => game.actors.eye(bob!)).toThrow('Actor handle belongs to a different round');
    for (const ask of [() => before.actors.all(), () => before.spawn.open(new V()), () => before.time]) {
      expect(ask).toThrow('Mode API belongs to an inactive round');
    }
    expect(before.version).toBe(1);
  });
});

describe('a character', () => {
  test('created by a mode is registered, with defaults for omitted options', () => {
    const plain = game.actors.create();
    const guard = game.actors.create({ team: 'red', name: 'Ann', role: 'vendor', shirt: 0xff0000 });
    expect([plain.role, plain.brain, plain.isPlayer]).toEqual([undefined, undefined, false]);
    expect([guard.role, guard.modelId]).toEqual(['vendor', 'suit']);
    expect(game.actors.inspect(guard)).toMatchObject({ name: 'Ann', team: 'red', alive: true, health: 100 });
    expect(world.replication.snapshot().entities.filter(({ type }) => type === 'character')).toHaveLength(2);
    const wrong = [{ team: 5 }, { shirt: 'red' }, { name: () => 'Ann' }, { role: {} }, { modelId: {} }];
    for (const options of wrong) {
      expect(() => game.actors.create(options as object)).toThrow('Invalid actor team');
    }
  });

  test('looks in a given direction, within the pitch limits', () => {
    const character = world.character();
    game.actors.face(character, 1, { pitch: Math.PI / 2 });
    expect([character.yaw, character.pitch]).toEqual([1, Math.PI / 2]);
    expect(() => game.actors.face(character, 1, { pitch: 1.6 })).toThrow('Invalid look pitch');
    expect(() => game.actors.face(character, Number.NaN)).toThrow('Invalid heading');
  });

  test('is teleported; out of a vehicle only when forced', () => {
    const character = world.character();
    character.enterVehicle(world.tank(0, 0), 0);
    const spot = { x: 5, y: 0, z: 5 };
    expect(() => game.actors.teleport(character, spot)).toThrow('Choose a living character on foot.');
    expect(() => game.actors.place(character, spot, { face: { x: 1, z: Infinity } })).toThrow(
      'Invalid facing point',
    );
    expect(game.actors.place(character, spot, { face: { x: 0, z: 5 } })).toBe(character);
    expect([character.state, character.pos.x, character.yaw]).toEqual(['ground', 5, Math.PI / 2]);
    game.actors.teleport(character, { x: 1, y: 0, z: 1 });
    expect(character.pos).toEqual(new V(1, 0, 1));
    character.die();
    game.actors.place(character, spot);
    expect([character.alive, character.pos.x]).toEqual([false, 5]);
  });

  test('is found by position and team', () => {
    const center = new V();
    const red = world.character(3, 0, 0, { team: 'red' });
    const blue = world.character(0, 3, 0, { team: 'blue' });
    const flier = world.character(1, 0, 0, { team: 'blue' });
    flier.pos.y = 2;
    flier.setState('air');
    const fallen = world.character(1, 1, 0, { team: 'red' });
    fallen.die();
    const { near, all } = game.actors;
    expect(near(center, 4)).toEqual([red, blue, flier]);
    expect(near(center, 3)).toEqual([flier]);
    expect(near(center, 4, { team: 'red' })).toEqual([red]);
    expect(near(center, 4, { enemyOf: 'red', grounded: true })).toEqual([blue]);
    expect(near(center, 4, { maxHeight: 2, exclude: red })).toEqual([blue]);
    expect([all({ team: 'red' }), all({ alive: true, team: 'red' })]).toEqual([[red, fallen], [red]]);
    expect(all({ team: null as never })).toEqual(all());
    expect(() => near(center, -1)).toThrow('Expected a nonnegative duration');
    expect(() => near({ x: 0, y: 0, z: Number.NaN }, 1)).toThrow('Expected a finite world position');
  });

  test('has the kit, the class and the abilities of its role', () => {
    const character = world.character();
    const { ability, isRole, equipRole } = game.actors;
    expect([game.actors.weaponName(character), game.actors.classLabel(character)]).toEqual(['Rocks', '']);
    expect(equipRole(character, 'medic')).toBe('medic');
    expect([game.actors.weaponName(character), game.actors.classLabel(character)]).toEqual(['Glock', 'SCO']);
    expect(['spot', 'heal', 'constructor'].map((name) => ability(character, name))).toEqual([
      false,
      true,
      false,
    ]);
    expect(game.actors.abilitySettings(character, 'heal')).toEqual({ rate: 3 });
    expect([isRole(character, 'scout'), isRole(character, 'vendor')]).toEqual([true, false]);
    expect(() => equipRole(character, 'constructor')).toThrow('No role "constructor"');
    expect(() => equipRole(character, 'medic', { rng: 4 as never })).toThrow(
      'Role randomness must be a function',
    );
  });

  test('has mode data, which is cleared with the round', () => {
    const character = world.character();
    game.actors.data(character).captures = 2;
    expect(game.actors.data(character)).toEqual({ captures: 2 });
    expect(game.actors.data(world.character())).toEqual({});
  });
});

test("lists the mode's roles, or the named ones, for menus", () => {
  const [scout, medic] = game.roles.definitions();
  expect(scout).toEqual({
    id: 'scout',
    label: 'Scout',
    short: 'SCO',
    about: 'Looks ahead',
    class: { limit: 2 },
    abilities: { spot: { range: 9 } },
  });
  expect(medic?.label).toBe('Medic');
  expect(game.roles.definitions(['medic'])).toEqual([medic]);
  for (const ids of ['scout', [5], new Array(257).fill('scout')]) {
    expect(() => game.roles.definitions(ids as string[])).toThrow('Role metadata requires a bounded list');
  }
  expect(() => game.roles.definitions(['nobody'])).toThrow('No role "nobody"');
});

describe('a spawn position', () => {
  const inWall = { x: 12, y: 0, z: 0 };

  test('is on open ground', () => {
    expect(game.spawn.nearest({ x: 1, y: 0, z: 1 }, 0)).toEqual(new V(1, 0, 1));
    expect(game.spawn.nearest(inWall, 0)).toBeUndefined();
    const beside = game.spawn.nearest(inWall);
    expect(beside?.distanceTo(new V(12, 0, 0))).toBeLessThan(3);
    expect(game.spawn.open(inWall)).toEqual(beside);
  });

  test('is spread around a point, clear of other characters', () => {
    const rng = mulberry32(1);
    const center = new V();
    const taken: V[] = [];
    for (let n = 0; n < 6; n++) {
      const spot = game.spawn.spread(center, { min: 5, max: 5, attempts: 100, rng });
      expect(spot?.distanceTo(center)).toBeCloseTo(5);
      for (const other of taken) expect(spot?.distanceTo(other)).toBeGreaterThanOrEqual(2.5);
      world.character(spot?.x, spot?.z);
      taken.push(spot!);
    }
    expect(game.spawn.spread(center, { clearance: 50 })).toBeUndefined();
    for (const options of [{ attempts: 0 }, { attempts: 101 }, { attempts: 1.5 }, { min: 9 }]) {
      expect(() => game.spawn.spread(center, options)).toThrow('Invalid spawn search');
    }
  });

  test('is not inside a vehicle', () => {
    const tank = world.tank();
    const options = { min: 0, max: 5, attempts: 100, rng: mulberry32(1) };
    const spots = Array.from({ length: 20 }, () => game.spawn.spread(tank.pos, options)!);
    expect(spots.filter(({ x, z }) => tank.hitTest(new V(x, 1, z)))).toEqual([]);
  });

  test('is found below a hilltop, but not below a roof', () => {
    const heightAt = (x: number, z: number) => 10 - Math.hypot(x, z) / 2;
    const hut = (kit: Kit) => kit.platform(0, 0, 6, 6, 0, 14);
    world = new SmallWorld(kitMap(hut, { heightAt }));
    world.modes = { skirmish: Skirmish };
    game = begin();
    const spot = game.spawn.spread({ x: 0, y: 10, z: 0 }, { min: 8, max: 12 });
    expect(spot?.y).toBeCloseTo(heightAt(spot!.x, spot!.z));
    expect(game.spawn.spread({ x: 0, y: 14, z: 0 }, { min: 8, max: 12 })).toBeUndefined();
  });
});
