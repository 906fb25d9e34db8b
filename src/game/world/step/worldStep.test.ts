import { beforeEach, describe, expect, it } from 'vitest';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import type { StealthMemoryEntry } from '#simulation/characters/characterState.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import { SmallWorld } from '../testing/smallWorld.ts';

let world: SmallWorld;
beforeEach(() => {
  world = new SmallWorld();
});

describe('a step of the world', () => {
  it.each([-0.001, 0.1001, Number.POSITIVE_INFINITY, Number.NaN])('is never %f seconds long', (dt) => {
    expect(() => world.simulate(dt)).toThrow('Simulation step must be between 0 and 0.1 seconds');
    expect(world.tick).toBe(0);
  });

  it('advances time and emits an event', () => {
    const steps: number[] = [];
    world.events.on('simulationStep', ({ dt }) => steps.push(dt));
    for (const dt of [0.1, 0, 0.05]) world.simulate(dt);
    expect([steps, world.tick]).toEqual([[0.1, 0, 0.05], 3]);
    expect(world.time).toBeCloseTo(0.15);
    expect(clock.t).toBe(world.time);
  });

  it('runs controllers, then entities, then the rules, then listeners', () => {
    const order: string[] = [];
    const actor = world.character();
    const note = (what: string) => () => void order.push(what);
    world.state = 'play';
    world.mode = {
      update: () => order.push(`rules at ${actor.hitBase.z < 0 ? 'where they went' : 'where they were'}`),
      _runtime: { update: note('timers'), flush: note('put off'), forget() {}, inherit() {} },
    };
    world.controllers = [
      {
        update() {
          order.push('controller');
          actor.input.moveY = 1;
        },
      },
    ];
    world.events.on('simulationStep', note('told'));
    world.simulate(0.1);
    expect(order).toEqual(['timers', 'controller', 'rules at where they went', 'put off', 'told']);
  });

  it('lets nobody remember a removed character', () => {
    const [ann, bob] = [world.character(), world.character()];
    for (const [one, other] of [
      [ann, bob],
      [bob, ann],
    ] as const) {
      one.grudges.set(other, 9);
      one.stealthMemory = new Map([[other, { m: 1 } as StealthMemoryEntry]]);
      one.provokedBy = new Set([other]);
      one.damagedBy = new Map([[other, { amount: 1, t: 0 }]]);
      one.healedBy = other;
      one.treatmentBy = other;
    }
    bob.removed = true;
    world.simulate(0.1);
    expect(world.characters).toEqual([ann]);
    for (const { grudges, stealthMemory, provokedBy, damagedBy, healedBy, treatmentBy } of [ann, bob]) {
      const sizes = [grudges, stealthMemory, provokedBy, damagedBy].map((memory) => memory?.size ?? 0);
      expect([...sizes, healedBy, treatmentBy]).toEqual([0, 0, 0, 0, undefined, undefined]);
    }
  });

  it.each([
    ['credits a removed attacker with a recent hit', 5, true],
    ['forgets a removed attacker long after the hit', 60, false],
  ])('%s', (_title, sinceHurt, isCredited) => {
    const [victim, attacker] = [world.character(), world.character()];
    Object.assign(victim, { lastAttacker: attacker, sinceHurt });
    attacker.removed = true;
    world.simulate(0.1);
    expect(victim.lastAttacker === attacker).toBe(isCredited);
  });

  it('does nothing while paused, and updates the round only in play', () => {
    const played: string[] = [];
    world.mode = { update: () => played.push(world.state) };
    world.daylight.start(10);
    world.hurtFlash = 1;
    world.character().input.moveY = 1;
    for (const state of ['paused', 'over', 'menu', 'play'] as const) {
      world.state = state;
      world.pass(1);
      if (state === 'paused') expect([world.time, world.hurtFlash]).toEqual([0, 1]);
    }
    expect(world.time).toBeCloseTo(3);
    expect(world.hurtFlash).toBe(0);
    expect([new Set(played), played.length]).toEqual([new Set(['play']), 60]);
    expect(world.characters[0]?.pos.z).toBeCloseTo(-10.5, 1);
  });

  it("isolates one entity's failure, and reports it once", () => {
    const walker = world.character();
    const told: number[] = [];
    world.controllers = [
      {
        update() {
          throw new Error('no head');
        },
      },
      {
        update() {
          walker.input.moveY = 1;
        },
      },
    ];
    world.character(3).updateHitbox = () => {
      throw new Error('no body');
    };
    world.mode = {
      update() {
        throw new Error('no rules');
      },
    };
    world.state = 'play';
    world.events.on('simulationStep', ({ dt }) => told.push(dt));
    world.pass(1);
    expect(walker.pos.z).toBeLessThan(-3);
    expect(told.length).toBe(60);
    expect(world.problems).toEqual([
      'A controller failed: no head',
      'The hit box of a character failed: no body',
      'The mode hook update failed: no rules',
    ]);
  });

  it('throws to the caller when a system fails', () => {
    world.doors.update = () => {
      throw new Error('a door is stuck');
    };
    const actor = world.character();
    actor.input.moveY = 1;
    expect(() => world.simulate(0.1)).toThrow('a door is stuck');
    expect(actor.pos.z).toBeLessThan(0);
  });

  it('swings doors, and lets characters through once they are open', () => {
    world.doors.create(testDoor({ size: [1.6, 2, 0.1] }));
    const actor = world.character(0, 2);
    actor.input.moveY = 1;
    world.pass(1);
    expect(actor.pos.z).toBeGreaterThan(0.4);
    expect(world.doors.use(actor, 'door')).toBe(true);
    actor.input.moveY = 0;
    world.pass(1);
    actor.input.moveY = 1;
    world.pass(1);
    expect(actor.pos.z).toBeLessThan(-0.5);
  });
});

describe('characters on foot', () => {
  it('separate when they overlap, each by half', () => {
    const [a, b] = [world.character(), world.character()];
    const above = world.character(0, 0);
    above.pos.y = 1.3;
    above.update = () => {};
    world.simulate(0);
    const apart = 0.85 * (a.radius + b.radius);
    expect([a.pos.x, b.pos.x, above.pos.x]).toEqual([-apart / 2, apart / 2, 0]);
  });

  it('stay out of walls in a crowd of any size', () => {
    const crowded = new SmallWorld(
      kitMap((kit) => {
        for (const side of [-1, 1]) kit.solid(side * 4, 0, 1, 9, 0, 0, 3);
      }),
    );
    const actors = Array.from({ length: 30 }, (_, n) => crowded.character((n % 5) * 0.1, (n % 7) * 0.1));
    crowded.pass(5);
    for (const { pos } of actors) expect(Math.abs(pos.x)).toBeLessThanOrEqual(3.06);
    for (const a of actors) {
      for (const b of actors) if (a !== b) expect(a.pos.distanceTo(b.pos)).toBeGreaterThan(0.5);
    }
  });
});

describe('boats without physics', () => {
  it('separate, slide off the ground, and stay on the map', () => {
    // The water deepens toward +X.
    const sea = new SmallWorld(kitMap(() => {}, { size: 60, heightAt: (x) => -x / 10, ocean: true }));
    const [a, b, lost, aground] = [
      sea.rowboat(30, 0),
      sea.rowboat(34, 0),
      sea.rowboat(90, 20),
      sea.rowboat(2, -20),
    ];
    a.speed = aground.speed = 1;
    sea.simulate(0);
    expect([a.x, b.x, a.speed]).toEqual([28.7, 35.3, 0.6]);
    expect(lost.x).toBe(60);
    expect(aground.x).toBeCloseTo(2.9);
    expect(aground.speed).toBeCloseTo(1 / 8);
  });
});

describe('a removed character', () => {
  it('leaves the lists, the seats and the controllers at the end of the step', () => {
    const [left, driver, player, other] = [
      world.character(1),
      world.character(2),
      world.character(3),
      world.character(5),
    ];
    const [tank, wreck] = [world.tank(9, 9), world.tank(-9, 9)];
    tank.enter(driver);
    player.isPlayer = true;
    player.participant = { character: other };
    wreck.removed = true;
    left.removed = true;
    world.controllers = [left, other].map((c) => ({ c, update() {} }));
    driver.removed = true;
    const walk = world.characters;
    world.simulate(0.01);
    expect(world.characters).toEqual([other]);
    expect(walk.length).toBe(4);
    expect(world.controllers.map(({ c }) => c)).toEqual([other]);
    expect([tank.crew.length, world.vehicles]).toEqual([0, [tank]]);
    expect([player, other].map((actor) => world.hasCharacter(actor))).toEqual([false, true]);
  });

  it('is kept as a corpse, the newest longest', () => {
    world.corpses.configure({ maxBodies: 4, maxBags: 2 });
    const actors = Array.from({ length: 9 }, (_, n) => world.character(n / 10));
    for (const actor of actors) {
      actor.die();
      world.simulate(0.01);
    }
    expect(world.characters).toEqual(actors.slice(3));
    world.removeCharacter(actors[5]!);
    expect(world.hasCharacter(actors[5])).toBe(false);
    expect([world.characters.length, world.corpses.all().length]).toEqual([5, 5]);
  });
});

describe('an explosion', () => {
  it('is shown and emitted, with damage falloff and occlusion', () => {
    const yard = new SmallWorld(kitMap((kit) => kit.solid(0, -3, 4, 0.2, 0, 0, 3)));
    yard.friendlyFire = true;
    const told: unknown[] = [];
    yard.events.on('explosion', ({ radius, owner }) => told.push([radius, owner]));
    yard.events.on('effect', ({ kind, args }) => kind === 'explosion' && told.push(args));
    const pos = new V(0, 1.12, 0);
    const actors = [yard.character(0, 4), yard.character(0, 2), yard.character(0, -4), yard.character(0, 9)];
    yard.explode(pos, { damage: 60, radius: 8, owner: actors[0] });
    expect(told).toEqual([
      [pos, 8],
      [8, actors[0]],
    ]);
    expect(actors.map(({ health }) => health)).toEqual([
      expect.closeTo(100 - 60 * (1 - 0.375)),
      expect.closeTo(100 - 60 * (1 - 0.1875)),
      expect.closeTo(100 - 60 * (1 - 0.375) * 0.25),
      100,
    ]);
    expect(yard.problems).toEqual([]);
  });
});
