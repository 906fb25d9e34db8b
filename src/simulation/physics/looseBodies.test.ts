import { describe, expect, it, vi } from 'vitest';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { kitMap } from '../testing/kitMap.ts';
import { TestPerson } from '../testing/testWorld.ts';
import type { CharacterState, Pile } from './physicsWorld.ts';
import { loosePhysics, pass } from './testing/looseWorld.ts';

describe('dropped items', () => {
  const pile = (x: number, y: number): Pile => ({
    local: new V(x, y, 0),
    group: new Object3D(),
    model: new Object3D().translateY(0.55),
  });

  it('fall and come to rest, and are taken when they fall off the map', async () => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    const take = vi.fn((gone: Pile) => physics.removePile(gone));
    world.pickups = { take };
    const [here, gone] = [pile(0, 1), pile(40, -50)];
    physics.addPile(here, new V(3, 0, 0));
    physics.addPile(gone, new V());
    pass(physics, 4);
    // Its spin is random, so it may land on its side.
    expect(here.local.y).toBeGreaterThan(0.07);
    expect(here.local.y).toBeLessThan(0.25);
    expect(here.local.x).toBeGreaterThan(0.2);
    expect(here.group.position.y).toBeCloseTo(here.local.y - 0.06);
    expect(here.model.position.y).toBe(0);
    expect(take).toHaveBeenCalledExactlyOnceWith(gone);
    expect([gone.body, physics.piles.size]).toEqual([undefined, 1]);
  });
});

describe('characters on foot', () => {
  it('have a capsule of their size, which leaves with them', async () => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    const person: TestPerson & Partial<{ -readonly [Key in keyof CharacterState]: CharacterState[Key] }> =
      new TestPerson(2, 3, 1);
    world.characters.push(person);
    const capsule = () => {
      const body = physics.movers.get(person);
      const collider = body?.collider(0);
      if (!body || !collider) return undefined;
      const [middle, half] = [body.translation().y, collider.halfHeight() + collider.radius()];
      return [middle - half, middle + half].map((y) => Math.round(y * 1000) / 1000);
    };
    physics.update(1 / 60);
    expect(capsule()).toEqual([1.05, 2.85]);
    person.bodyHeight = 1.4;
    physics.update(1 / 60);
    expect(capsule()).toEqual([1.05, 2.3]);
    // Lying down, it must not reach into the ground, through which it would press what it crawls over.
    person.bodyHeight = 0.55;
    physics.update(1 / 60);
    expect(capsule()).toEqual([1.05, 1.45]);
    person.inVehicle = {};
    physics.update(1 / 60);
    expect([capsule(), physics.rw.bodies.len()]).toEqual([undefined, 0]);
    person.inVehicle = undefined;
    physics.update(1 / 60);
    expect(physics.movers.size).toBe(1);
    world.characters = [];
    physics.update(1 / 60);
    expect(physics.movers.size).toBe(0);
  });

  it('push props aside, even those that rest', async () => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    const prop = physics.addProp('bin', new V(0, 0, 0));
    const person = new TestPerson(-3, 0);
    world.characters.push(person);
    pass(physics, 4);
    expect(prop.body.isSleeping()).toBe(true);
    for (let step = 0; step < 60; step++) {
      person.pos.x += 3 / 60;
      physics.update(1 / 60);
    }
    expect(prop.body.translation().x).toBeGreaterThan(0.3);
  });
});

describe('the leaf of a door', () => {
  it('pushes what stands behind it', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const door = { pos: new V(0, 1, 0), yaw: 0, def: { size: [1, 2, 0.1] as const } };
    physics.syncDoor(door);
    const prop = physics.addProp('trashBag', new V(0, 0, 0.4));
    pass(physics, 0.5);
    for (let step = 0; step < 30; step++) {
      door.pos.z += 1 / 30;
      physics.syncDoor(door);
      physics.update(1 / 60);
    }
    expect(prop.body.translation().z).toBeGreaterThan(1.3);
    physics.removeDoor(door);
    physics.removeDoor(door);
    expect([physics.doorBodies.size, physics.rw.bodies.len()]).toEqual([0, 1]);
  });
});

describe('in the water', () => {
  it('some things float and others sink', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}, { ocean: true, heightAt: () => -5 }));
    const [crate, bin] = [physics.addProp('crate', new V(0, -4, 0)), physics.addProp('bin', new V(5, -1, 0))];
    for (let step = 0; step < 60 * 12; step++) {
      clock.t += 1 / 60;
      const speed = crate.body.linvel().y;
      physics.update(1 / 60);
      if (step <= 600) continue;
      // Waves keep floating bodies awake.
      expect(Math.abs(crate.body.translation().y)).toBeLessThan(0.9);
      expect(Math.abs(crate.body.linvel().y - speed), 'trembling').toBeLessThan(0.05);
    }
    expect(crate.body.isSleeping()).toBe(false);
    expect(bin.body.translation().y).toBeCloseTo(-4.5, 1);
    expect(bin.body.isSleeping()).toBe(true);
  });
});

describe('pushes', () => {
  it('come from bullets and blows, which find the first prop', async () => {
    const { physics } = await loosePhysics(kitMap((kit) => kit.solid(0, 3, 1, 1, 0, 0, 2)));
    const prop = physics.addProp('crate', new V(0, 0, 8));
    physics.addProp('crate', new V(0, 0, 11));
    pass(physics, 1);
    const [eye, ahead] = [new V(0, 0.5, 0), new V(0, 0, 1)];
    // The map is not a prop; static raycasts handle it.
    const hit = physics.rayProp(eye, ahead, 20);
    expect([hit?.prop, hit?.t, hit?.point.z]).toEqual([prop, expect.closeTo(7.55), expect.closeTo(7.55)]);
    expect(physics.rayProp(eye, ahead, 7)).toBeUndefined();
    hit?.prop.hit(hit.point, ahead, 100);
    expect(prop.body.linvel().z).toBeCloseTo((100 * 0.35) / 22);
    physics.push(eye, ahead, 10, 44);
    expect(prop.body.linvel().z).toBeCloseTo((100 * 0.35 + 44) / 22);
    physics.push(eye, ahead, 3, 44);
    physics.impulse(prop.body, new V(), 44);
    expect(prop.body.linvel().z).toBeCloseTo((100 * 0.35 + 44) / 22);
  });

  it.each([
    { what: 'half way out', type: 'crate', x: 5, push: 25 },
    { what: 'as near, but light', type: 'cone', x: 5, push: 12.5 },
    { what: 'out of reach', type: 'crate', x: 10.1, push: 0 },
  ])('come from explosions: $what', async ({ type, x, push }) => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const prop = physics.addProp(type, new V(x, 5, 0));
    const { y } = prop.body.translation();
    // Explosions push from half a metre below, which throws bodies upward.
    physics.blast(new V(0, y + 0.5, 0), 10, 50);
    expect(prop.body.linvel().x * prop.def.mass).toBeCloseTo(push, 3);
    physics.blast(new V(x, y, 0), 10, 50);
    expect(prop.body.linvel().y).toBeGreaterThan(0.9);
  });

  it('from explosions leave grenades where they were thrown', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const grenade = physics.addGrenade({}, new V(2, 5, 0), new V(), {});
    physics.blast(new V(0, 5, 0), 10, 50);
    expect(grenade.linvel()).toMatchObject({ x: 0, y: 0, z: 0 });
  });
});
