import { beforeEach, describe, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

let game: ModeServices;
let round: ServiceRound;
let ann: Character;
let tank: Vehicle;
let boat: Boat;

beforeEach(() => {
  round = new ServiceRound();
  game = round.game;
  const { world } = round;
  ann = world.character(0, 0, 0, { team: 'red' });
  tank = world.tank(3, 0, 'red');
  boat = world.rowboat(-3, 0);
});

describe('vehicles', () => {
  test('and boats are found alike', () => {
    const { vehicles } = game;
    expect([vehicles.all(), vehicles.all({ kind: 'boat' }), vehicles.all({ team: 'red' })]).toEqual([
      [tank, boat],
      [boat],
      [tank],
    ]);
    expect(vehicles.all({ team: null, kind: null } as never)).toEqual([tank, boat]);
    tank.alive = false;
    boat.speed = 1;
    expect(vehicles.all({ alive: true })).toEqual([boat]);
    expect(vehicles.inspect(tank)).toMatchObject({
      type: 'tank',
      kind: 'tank',
      alive: false,
      speed: 0,
      position: { x: 3, y: 0, z: 0 },
      seats: [{ label: 'Driver and main gun' }, { label: 'Machine gunner', occupied: false }],
    });
    expect(vehicles.inspect(boat)).toMatchObject({ speed: 1, seats: [{ index: 0, label: 'Helm' }] });
    expect(() => vehicles.inspect(new SmallWorld().tank(0, 0))).toThrow(
      'Vehicle does not belong to this round',
    );
  });

  test('take in who is near, where there is a seat', () => {
    const { vehicles, actors } = game;
    expect([vehicles.enter(ann, tank, { reach: 2 }), vehicles.enter(ann, tank, { seat: 1 })]).toEqual([
      false,
      true,
    ]);
    expect([tank.seats[1]?.occupant, ann.seated, vehicles.enter(ann, boat)]).toEqual([ann, true, false]);
    tank.vel.x = 9;
    expect(vehicles.exit(ann)).toBe(false);
    tank.vel.x = 0;
    expect([vehicles.exit(ann), vehicles.exit(ann), ann.state]).toEqual([true, false, 'ground']);
    actors.place(ann, { x: 0, y: 0, z: 0 });
    expect([vehicles.enter(ann, boat), ann.state, ann.driving, ann.seated]).toEqual([
      true,
      'seat',
      true,
      true,
    ]);
    expect(actors.near(boat.pos, 2)).toEqual([ann]);
    const bob = round.world.character();
    expect(vehicles.enter(bob, boat)).toBe(false);
    boat.speed = -5;
    expect(vehicles.exit(ann)).toBe(false);
    boat.speed = 3;
    expect([vehicles.exit(ann), ann.state, boat.passengers.size]).toEqual([true, 'ground', 0]);
    expect(() => vehicles.enter(ann, tank, { reach: 11 })).toThrow(
      'Vehicle boarding reach is at most 10 meters',
    );
    expect(() => vehicles.enter(ann, tank, { seat: 2 })).toThrow('Unknown vehicle seat');
  });

  test('leave the world without those aboard', () => {
    const { vehicles } = game;
    vehicles.enter(ann, tank);
    vehicles.remove(tank);
    vehicles.remove(boat);
    expect([vehicles.all(), ann.state, ann.vehicle, tank.removed]).toEqual([[], 'ground', undefined, true]);
    expect(() => vehicles.remove(tank)).toThrow('Vehicle does not belong to this round');
  });

  test('take in whoever was just placed beside a boat on deep water', () => {
    round = new ServiceRound(kitMap(() => {}, { heightAt: () => -20, ocean: true }));
    boat = round.world.rowboat(0, 0);
    const { vehicles, actors } = round.game;
    const sailor = actors.place(round.world.character(), { x: 2, y: 0, z: 0 });
    expect([sailor.pos.y, vehicles.enter(sailor, boat), sailor.driving]).toEqual([-20, true, true]);
  });

  test('do not take in divers from far below', () => {
    round = new ServiceRound(kitMap(() => {}, { heightAt: () => -20, ocean: true }));
    boat = round.world.rowboat(0, 0);
    const { vehicles, actors } = round.game;
    round.world.packages.controls.define('movement', 'dive', { apiVersion: 1, step() {} }, 'test');
    const diver = actors.place(round.world.character(), { x: 2, y: 0, z: 0 });
    diver.movementController = 'dive';
    round.world.pass(0.1);
    expect([diver.pos.y, vehicles.enter(diver, boat)]).toEqual([-20, false]);
  });

  test('leave those aboard on the deck of the boat that carries them', () => {
    tank.pos.copy(boat.toWorld(new V(0, boat.type.deckY, 0), new V()));
    game.vehicles.enter(ann, tank);
    game.vehicles.remove(tank);
    expect([ann.state, ann.boat]).toEqual(['deck', boat]);
  });

  test('of kinds that nobody knows can’t be had', async () => {
    const { vehicles } = game;
    expect(vehicles.list()).toEqual(['tank', 'heli', 'jet', 'rowboat']);
    expect(() => vehicles.create('constructor')).toThrow(
      'Unknown vehicle type: constructor. Use game.catalog.list("vehicles")',
    );
    expect(() => vehicles.definition('sledge')).toThrow('Unknown vehicle: sledge');
    await expect(vehicles.ready('sledge')).rejects.toThrow('Unknown vehicle: sledge');
  });
});

describe('vitals', () => {
  test('tell people from vehicles', () => {
    const { vitals, actors } = game;
    expect(vitals.get(actors.reference(ann))).toEqual({
      health: 100,
      maxHealth: 100,
      stamina: 100,
      armor: { value: 0, max: 0 },
    });
    expect(vitals.get(boat)).toEqual({ health: 100, maxHealth: 100, alive: true, kind: 'vehicle' });
    for (const other of [{ health: 1, maxHealth: 9 }, new SmallWorld().tank(0, 0), undefined]) {
      expect(() => vitals.heal(other as never, 5)).toThrow('Actor does not belong to this round');
    }
  });

  test('go down by what comes through, and up to what is full', () => {
    const { vitals, factions } = game;
    const bob = round.world.character(0, 3, 0, { team: 'blue' });
    expect(vitals.damage(ann, 80, { kind: 'bullet', attacker: bob })).toBe(80);
    expect([factions.holdsGrudge(ann, bob), ann.lastAttacker]).toEqual([true, bob]);
    expect([vitals.heal(ann, 30), vitals.restore(ann), vitals.restore(ann)]).toEqual([30, 50, 0]);
    expect([factions.holdsGrudge(ann, bob), ann.lastAttacker]).toEqual([false, undefined]);
    vitals.protect(ann, true);
    expect(vitals.damage(ann, 30)).toBe(0);
    vitals.protect(ann, false);
    vitals.setHealth(ann, 20);
    expect([vitals.damage(ann, 30), ann.alive]).toEqual([20, false]);
    expect([vitals.heal(ann, 5), vitals.restore(ann), vitals.setHealth(ann, 50), ann.health]).toEqual([
      0,
      0,
      false,
      0,
    ]);
    expect([vitals.damage(tank, 50), vitals.damage(boat, 120), vitals.restore(boat)]).toEqual([50, 100, 0]);
    expect([vitals.setHealth(bob, 0), bob.alive]).toEqual([true, false]);
  });

  test('are checked', () => {
    const { vitals } = game;
    for (const points of [-1, Number.NaN, '5' as never]) {
      expect(() => vitals.damage(ann, points)).toThrow('Health amount must be finite and nonnegative');
      expect(() => vitals.armor(ann, points)).toThrow('Expected a nonnegative amount');
    }
    expect(() => vitals.damage(ann, 5, { kind: 'crush' as never })).toThrow('Unknown damage kind');
    expect(() => vitals.damage(ann, 5, { attacker: {} as never })).toThrow('Actor does not belong');
    expect(() => vitals.protect(ann, 1 as never)).toThrow('Protection needs a Yes/No value');
    expect(ann.health).toBe(100);
  });

  test.each([
    [200, false, 50, true],
    [200, true, 100, true],
    [20, false, 20, true],
    [20, true, 10, true],
  ])('a vehicle at 50 of 100 that can have %d, by its share: %s', (most, preserveFraction, health, done) => {
    boat.health = 50;
    expect(game.vitals.setMaxHealth(boat, most, { preserveFraction })).toBe(done);
    expect([boat.health, boat.maxHealth]).toEqual([health, most]);
    for (const points of [0, 1e10]) {
      expect(() => game.vitals.setMaxHealth(boat, points)).toThrow('at most 1000000000');
    }
    expect(() => game.vitals.setMaxHealth(ann as never, 5)).toThrow('Vehicle does not belong to this round');
  });

  test('armour is at least what was given', () => {
    const { vitals } = game;
    vitals.armor(ann, 30);
    vitals.armor(ann, 10);
    expect([ann.armor, ann.armorMax]).toEqual([30, 30]);
    vitals.armor(ann, 10, { atLeast: false });
    expect([ann.armor, ann.armorMax]).toEqual([10, 10]);
  });
});
