import { describe, expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { kitMap } from '../testing/kitMap.ts';
import { TestPerson } from '../testing/testWorld.ts';
import { loosePhysics, pass } from './testing/looseWorld.ts';

const STEP = 1 / 60;

describe('the fixed timestep', () => {
  it.each([
    { updates: [0.01], steps: [0], rest: 0.01 },
    { updates: [0.01, 0.01], steps: [0, 1], rest: 0.02 - STEP },
    { updates: [0.04], steps: [2], rest: 0.04 - 2 * STEP },
    { updates: [0.5, STEP], steps: [8, 9], rest: 0 },
  ])('goes in whole steps: $updates', async ({ updates, steps, rest }) => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    let count = 0;
    world.mode = { physicsStep: () => count++ };
    const counts = updates.map((dt) => {
      physics.update(dt);
      return count;
    });
    expect(counts).toEqual(steps);
    expect(physics.acc).toBeCloseTo(rest);
  });

  it('goes on when a callback fails in every step', async () => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    world.mode = {
      physicsStep: () => {
        throw new Error('no hands');
      },
    };
    const broken = new Error('no engine');
    const vehicles = {
      drive: vi.fn(),
      afterStep: vi.fn(),
      sync: vi.fn(),
      remove: vi.fn(),
      clear: vi.fn(),
      entries: new Map(),
    };
    Object.assign(physics.dynamicVehicles, {
      ...vehicles,
      step: () => {
        throw broken;
      },
    });
    const prop = physics.addProp('crate', new V(0, 3, 0));
    const fallen = () => 3.47 - prop.body.translation().y;
    // A mode hook's error is logged once. A vehicle's error reaches the caller, once per update.
    expect(() => physics.update(4 * STEP)).toThrow(broken);
    expect(() => physics.update(26 * STEP)).toThrow(broken);
    expect(world.problems).toEqual(['The mode hook physicsStep failed: no hands']);
    expect(vehicles.afterStep).toHaveBeenCalledTimes(12);
    expect(vehicles.sync).toHaveBeenCalledTimes(2);
    expect(physics.acc).toBeCloseTo(0);
    expect(fallen()).toBeCloseTo((9.81 * 0.2 ** 2) / 2, 1);
  });
});

describe('the end of a round and of a world', () => {
  it('removes dynamic bodies and keeps the map', async () => {
    const { world, physics } = await loosePhysics(kitMap((kit) => kit.solid(0, 0, 2, 2, 0, 0, 1)));
    const first = physics.addProp('crate', new V(0, 1, 0));
    physics.addGrenade({}, new V(0, 3, 0), new V(), {});
    world.characters.push(new TestPerson(5, 5));
    pass(physics, 0.1);
    physics.clear();
    expect(first.removed).toBe(true);
    expect(physics.rw.bodies.len()).toBe(0);
    expect([physics.props, ...physics.grenades, ...physics.movers]).toEqual([[]]);

    const next = physics.addProp('crate', new V(0, 1, 0));
    pass(physics, 2);
    expect(next.index).toBe(0);
    expect(next.body.translation().y).toBeCloseTo(1.45, 2);
  });

  it('frees everything, and leaves other worlds alone', async () => {
    const [one, other] = [await loosePhysics(kitMap(() => {})), await loosePhysics(kitMap(() => {}))];
    const prop = other.physics.addProp('crate', new V(0, 1, 0));
    one.physics.addProp('crate', new V(0, 1, 0));
    one.physics.dispose();
    one.physics.dispose();
    expect(one.physics.ready).toBe(false);
    expect(one.physics.props).toEqual([]);
    pass(other.physics, 1);
    expect(prop.body.translation().y).toBeCloseTo(0.45, 2);
  });
});
