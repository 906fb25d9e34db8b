import { beforeEach, describe, expect, test } from 'vitest';
import { Cart, Raft } from '#game/world/testing/testCraft.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

let game: ModeServices;
let round: ServiceRound;
let ann: Character;
let cart: Cart;
let raft: Raft;

beforeEach(() => {
  round = new ServiceRound();
  game = round.game;
  const { world } = round;
  ann = world.person(0, 0, 0, { team: 'red' });
  cart = new Cart(3, 0);
  raft = new Raft(-3, 0);
  world.vehicles = [cart];
  world.boats = [raft];
});

describe('vehicles', () => {
  test('and boats are found alike', () => {
    const { vehicles } = game;
    expect([vehicles.all(), vehicles.all({ kind: 'boat' }), vehicles.all({ team: 'red' })]).toEqual([
      [cart, raft],
      [raft],
      [cart],
    ]);
    cart.health = 0;
    expect(vehicles.all({ alive: true })).toEqual([raft]);
    expect(vehicles.inspect(cart)).toMatchObject({
      ...{ type: 'cart', kind: 'car', alive: false, speed: 0, position: { x: 3, y: 0, z: 0 } },
      seats: [{ label: 'Driver' }, { label: 'Seat 2', occupied: false }],
    });
    expect(vehicles.inspect(raft)).toMatchObject({ speed: 1, seats: [{ index: 0, label: 'Helm' }] });
    expect(() => vehicles.inspect(new Cart(0, 0))).toThrow('Vehicle does not belong to this round');
  });

  test('take in who is near, where there is a seat', () => {
    const { vehicles, actors } = game;
    expect([vehicles.enter(ann, cart, { reach: 2 }), vehicles.enter(ann, cart, { seat: 1 })]).toEqual([
      false,
      true,
    ]);
    expect([cart.seats[1]?.occupant, vehicles.enter(ann, raft)]).toEqual([ann, false]);
    cart.vel.x = 9;
    expect(vehicles.exit(ann)).toBe(false);
    cart.vel.x = 0;
    expect([vehicles.exit(ann), vehicles.exit(ann), ann.state]).toEqual([true, false, 'ground']);
    actors.place(ann, { x: 0, y: 0, z: 0 });
    expect([vehicles.enter(ann, raft), ann.state, ann.driving]).toEqual([true, 'seat', true]);
    const bob = round.world.person();
    expect(vehicles.enter(bob, raft)).toBe(false);
    raft.speed = -5;
    expect(vehicles.exit(ann)).toBe(false);
    raft.speed = 3;
    expect([vehicles.exit(ann), ann.state, raft.passengers.size]).toEqual([true, 'ground', 0]);
    expect(() => vehicles.enter(ann, cart, { reach: 11 })).toThrow(
      'Vehicle boarding reach is at most 10 meters',
    );
    expect(() => vehicles.enter(ann, cart, { seat: 2 })).toThrow('Unknown vehicle seat');
  });

  test('leave the world without those aboard', () => {
    const { vehicles } = game;
    vehicles.enter(ann, cart);
    vehicles.remove(cart);
    vehicles.remove(raft);
    expect([vehicles.all(), ann.state, ann.vehicle, cart.removed]).toEqual([[], 'ground', undefined, true]);
    expect(() => vehicles.remove(cart)).toThrow('Vehicle does not belong to this round');
  });

  test('of kinds that nobody knows can’t be had', async () => {
    const { vehicles } = game;
    expect(vehicles.list()).toEqual([]);
    expect(() => vehicles.create('constructor')).toThrow(
      'Unknown vehicle type: constructor. Use game.catalog.list("vehicles")',
    );
    expect(() => vehicles.definition('tank')).toThrow('Unknown vehicle: tank');
    await expect(vehicles.ready('tank')).rejects.toThrow('Unknown vehicle: tank');
  });
});

describe('vitals', () => {
  test('tell people from vehicles', () => {
    const { vitals, actors } = game;
    expect(vitals.get(actors.reference(ann))).toEqual({
      ...{ health: 100, maxHealth: 100, stamina: 100 },
      armor: { value: 0, max: 0 },
    });
    expect(vitals.get(raft)).toEqual({ health: 100, maxHealth: 100, alive: true, kind: 'vehicle' });
    for (const other of [{ health: 1, maxHealth: 9 }, new Cart(0, 0), undefined]) {
      expect(() => vitals.heal(other as never, 5)).toThrow('Actor does not belong to this round');
    }
  });

  test('go down by what comes through, and up to what is full', () => {
    const { vitals, factions } = game;
    const bob = round.world.person(0, 3, 0, { team: 'blue' });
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
    expect([vitals.damage(cart, 50), vitals.damage(raft, 120), vitals.restore(raft)]).toEqual([50, 100, 0]);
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
    raft.health = 50;
    expect(game.vitals.setMaxHealth(raft, most, { preserveFraction })).toBe(done);
    expect([raft.health, raft.maxHealth]).toEqual([health, most]);
    for (const points of [0, 1e10]) {
      expect(() => game.vitals.setMaxHealth(raft, points)).toThrow('at most 1000000000');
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
