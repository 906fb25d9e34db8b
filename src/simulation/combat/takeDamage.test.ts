import { beforeEach, describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../characterEntity/character.ts';
import { WalkingWorld } from '../characterEntity/testing/walkingWorld.ts';
import { TestBoat } from '../characters/testing/testBoat.ts';
import { testCar } from '../characters/testing/testCar.ts';
import { makeItem } from '../inventory/item.ts';
import { kitMap } from '../testing/kitMap.ts';

const CHEST = new V(0, 1.3, 0);

let world: WalkingWorld;
let victim: Character;
let attacker: Character;

beforeEach(() => {
  world = new WalkingWorld(kitMap(() => {}));
  victim = world.character(0, 0, 0, { team: 'red' });
  attacker = world.character(0, 5, 0, { team: 'blue' });
});

describe('a hit', () => {
  it('costs health, and is remembered until it kills', () => {
    world.time = 3;
    victim.damage(30, CHEST, attacker, new V(0, 0, -1), 9, { kind: 'bullet' });
    const other = world.character();
    victim.damage(5, undefined, other);
    victim.damage(15, undefined, attacker);
    expect([victim.health, victim.sinceHurt, victim.lastAttacker]).toEqual([50, 0, attacker]);
    expect(victim.damagedBy).toEqual(
      new Map([
        [attacker, { amount: 45, t: 3 }],
        [other, { amount: 5, t: 3 }],
      ]),
    );
    // The last directional hit.
    expect(victim.lastHit).toEqual({ dir: new V(0, 0, -1), point: CHEST, strength: 9 });

    victim.damage(70);
    victim.damage(70);
    expect([victim.health, victim.state, victim.diedOn, victim.lootable]).toEqual([
      0,
      'dead',
      'ground',
      true,
    ]);
    expect(world.hurt.map(({ zone, previousHealth, fatal }) => [zone, previousHealth, fatal])).toEqual([
      ['thorax', 100, false],
      ...[70, 65, 50].map((health) => [undefined, health, health === 50]),
    ]);
    expect(world.died).toEqual([victim]);
  });

  it.each<[string, number, () => void]>([
    ['on who a script protects', 30, () => (victim.scriptDamageProtected = true)],
    ['that the mode refuses', 30, () => (world.mode = { canDamage: () => false })],
    ['of a friend', 30, () => (attacker.team = 'red')],
    ['of no number', Number.NaN, () => {}],
    ['that would heal', -5, () => {}],
  ])('%s is rejected', (_name, amount, prepare) => {
    prepare();
    victim.sinceHurt = 7;
    victim.damage(amount, CHEST, attacker, new V(1, 0, 0));
    expect([victim.health, victim.sinceHurt, victim.lastHit, world.hurt]).toEqual([100, 7, undefined, []]);
  });

  it.each<[string, () => void]>([
    ['from no friend at all', () => (attacker.team = 'red')],
    ['of a friend where that counts', () => (world.friendlyFire = true)],
    ['of oneself', () => (attacker = victim)],
    [
      'that a broken mode has no answer to',
      () => {
        const broken = (): never => {
          throw new Error('no idea');
        };
        world.mode = { canDamage: broken, modifyDamage: broken, modifyHitZone: broken };
      },
    ],
  ])('%s counts', (name, prepare) => {
    prepare();
    victim.damage(30, undefined, name.includes('at all') ? undefined : attacker);
    expect(victim.health).toBe(70);
  });

  it('without end kills, also through armour', () => {
    victim.inv.slots.vest = makeItem('kevlarVest');
    victim.damage(Infinity, CHEST, attacker, undefined, 4, { kind: 'bullet' });
    expect([victim.state, victim.health, Number.isFinite(world.hurt[0]?.amount)]).toEqual(['dead', 0, true]);
  });

  it('with non-finite vectors still hurts, without an impulse', () => {
    victim.damage(30, new V(Number.NaN, 0, 0), attacker, new V(0, Infinity, 0));
    expect([victim.health, victim.lastZone, victim.lastHit]).toEqual([70, undefined, undefined]);
  });
});

it('from a package, with nulls and plain-object vectors, counts like any other', () => {
  const place = { x: 0, y: 1.8, z: 0 } as V;
  victim.damage(10, place, null as never, null as never, 4, { kind: 'bullet' });
  victim.damage(10, place, attacker, place, 4, { kind: 'bullet', zone: null as never });
  expect(world.hurt.map(({ zone, amount }) => [zone, amount])).toEqual([
    ['head', 22],
    [undefined, 10],
  ]);
});

describe('a character that dies', () => {
  it('in deep water sinks with its inventory', () => {
    world.water = 2;
    world.act(victim, 0.1);
    expect(victim.state).toBe('swim');
    victim.die();
    expect([victim.diedOn, victim.lootable]).toEqual(['water', false]);

    const jumper = world.character();
    jumper.setState('air');
    jumper.die();
    expect(jumper.diedOn).toBe('water');
  });

  it('at the helm lies on deck, and leaves the seat to others', () => {
    const boat = new TestBoat(0, 0);
    victim.board(boat, new V(0, 0.4, -2));
    victim.sit(boat.helm);
    boat.helm.standSpot.z = -2;
    victim.die();
    expect([victim.diedOn, boat.helm.occupant, boat.passengers.has(victim)]).toEqual([
      'boat',
      undefined,
      true,
    ]);
    expect([victim.yaw, ...victim.local.toArray()]).toEqual([Math.PI, 0, 0.4, expect.closeTo(-0.4)]);
  });

  it('at the rail of a boat lies inside it, beside those who died there before', () => {
    const boat = new TestBoat(0, 0);
    const crew = [victim, attacker, world.character()];
    for (const sailor of crew) {
      sailor.board(boat, new V(1, 0.4, 0));
      sailor.die();
    }
    expect(crew.map(({ local }) => local.x)).toEqual([0.65, 0.15, -0.35].map((x) => expect.closeTo(x)));
  });

  it.each([
    [true, -Infinity, 'ground', 0.1],
    [true, 2, 'water', 2],
    [false, 2, 'vehicle', 2],
  ])('in a vehicle is beside it (runs: %s, water at %d m)', (alive, water, diedOn, y) => {
    world.water = water;
    const { crew } = testCar(victim, { alive, exitSpot: () => new V(5, 0, 0) });
    victim.die();
    expect([victim.diedOn, victim.state, crew.size, victim.vehicle]).toEqual([diedOn, 'dead', 0, undefined]);
    expect(victim.deathContext).toEqual({ vehicleDestroyed: !alive, vehicleType: 'car' });
    expect(victim.pos.x).toBe(5);
    expect(victim.pos.y).toBe(y);
    expect(victim.model.group.visible).toBe(false);
  });

  it.each<[string, number, () => Character | undefined, boolean]>([
    ['an accident soon after a hit is', 10, () => undefined, true],
    ['an accident long after a hit is not', 60, () => undefined, false],
    ['a suicide is not', 10, () => victim, false],
  ])('by %s credited to whoever hit it', (_name, seconds, killer, isCredited) => {
    victim.damage(1, undefined, attacker);
    world.time += seconds;
    victim.damage(1000, undefined, killer());
    expect(victim.lastAttacker).toBe(isCredited ? attacker : undefined);
  });
});
