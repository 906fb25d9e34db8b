/*
 * Runs joints in a real physics world and checks where things end up, how fast they get and
 * whether they fall asleep. The first group covers single joints, from validation and limits to
 * removal; the second builds machines of several parts, pulls them about and looks for solver
 * blow-ups, which show as extreme speeds. A fresh world is created before each test and its
 * physics disposed of afterwards, so bodies and joints do not leak from one test into the next.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import { V } from '#core/vector.ts';
import type { ConstructionJoint } from '../../physics/physicsState.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';
import { createJoint } from './joints.ts';

const { 'engine.crate': crate, 'engine.trigger': area } = BUILTIN_OBJECTS;

let world: ObjectTestWorld;
beforeEach(async () => {
  world = await ObjectTestWorld.create();
});
afterEach(() => world.physics?.dispose());

/** A fixed crate in the air, and a rotated dynamic one beside it. */
const pair = () => {
  // The two crates are turned differently, so an anchor or rotation converted into the wrong
  // body's space would show in the results.
  const { objects } = world;
  const hook = objects.create(crate, { position: [0, 9, 0], rotation: [0, 0.5, 0] });
  objects.freeze(hook);
  return { objects, hook, load: objects.create(crate, { position: [2, 9, 0], rotation: [0, 1.2, 0] }) };
};

describe('a joint', () => {
  // The numbers bound the load's height after 30 seconds, give or take 0.1. A rope of 2 from
  // centre to centre leaves it near 9 - 2 = 7.
  it.each<[JointSettings['type'], number, number]>([
    ['weld', 9, 9],
    // Hangs from its far edge, or from the end of its rope.
    ['hinge', 6, 8.9],
    ['rope', 6.8, 7.2],
  ])('of the kind %s holds what it joins', (type, lowest, highest) => {
    const { objects, hook, load } = pair();
    const id = objects.joint(hook, load, { type, axis: [0, 0, 1], length: 2 });
    const [joint] = objects.jointList();
    // Without a given anchorB, the hook's centre is expressed in the load's space. Its length is
    // the distance between the crates, 2, however they are turned.
    expect(Math.hypot(...joint!.anchorB)).toBeCloseTo(2);
    if (type === 'weld') {
      world.run(2);
      expect(objects.inspect(load).rotation[1]).toBeCloseTo(1.2, 2);
    }
    objects.removeJoint(id);
    expect(() => objects.removeJoint(id)).toThrow('Unknown joint');
    // The rope needs its own anchorB: the default would put both anchors at the same point, and
    // the load would hang from a point 2 metres off its centre.
    objects.joint(hook, load, {
      type,
      axis: [0, 0, 1],
      length: 2,
      ...(type === 'rope' && { anchorB: [0, 0, 0] }),
    });
    world.run(30);
    const [, y] = objects.inspect(load).position;
    expect(y).toBeGreaterThan(lowest - 0.1);
    expect(y).toBeLessThan(highest + 0.1);
  });

  it('lets a gate and what hangs from a rope come to rest, but not what a rope tows', () => {
    const { objects, hook, load: gate } = pair();
    objects.joint(hook, gate, { type: 'hinge' });
    // The gate lies along x from its upright hinge, so a push along z sets it turning.
    objects.require(gate).body!.setLinvel({ x: 0, y: 0, z: 5 }, true);
    // Starts about 3.002 from the hook, so the rope of 3 is practically taut and the crate swings
    // down from the side.
    const hanging = objects.create(crate, { position: [1.5, 6.4, 0] });
    const [towing, towed] = [0, 4].map((x) => objects.create(crate, { position: [x, 30, 20] }));
    objects.joint(hook, hanging, { type: 'rope', anchorB: [0, 0, 0], length: 3 });
    objects.joint(towing!, towed!, { type: 'rope', anchorB: [0, 0, 0], length: 4 });
    const velocity = () => objects.require(towed!).body!.linvel();
    // Both ends of the tow get the same velocity, so the taut rope has nothing to correct. Any
    // loss of speed along x must come from damping that should apply to swinging things alone.
    for (const body of [towing, towed]) objects.require(body!).body!.setLinvel({ x: 3, y: 9, z: 0 }, true);
    world.run(1);
    expect(velocity().x).toBeCloseTo(3);
    world.run(60);
    for (const body of [hanging, gate]) expect(objects.require(body).body!.isSleeping()).toBe(true);
  });

  it('lets things come to rest that lie on each other and are tied with a slightly short rope', () => {
    const { objects } = world;
    const base = objects.create(crate, { position: [0, 0.5, 0] });
    const top = objects.create({ ...crate, size: [0.5, 1, 1] }, { position: [0, 1.5, 0] });
    // The centres are 1 apart, and 1 is below 0.96 + 0.05, so createJoint lengthens the rope to 1
    // instead of pressing the crates together.
    objects.joint(base, top, { type: 'rope', anchorB: [0, 0, 0], length: 0.96 });
    world.run(20);
    expect(objects.require(top).body!.isSleeping()).toBe(true);
  });

  it('lets what turns on a thing that lies still come to rest', () => {
    const { objects } = world;
    const [base, beam] = [0.5, 1.55].map((y) => objects.create(crate, { position: [0, y, 0] }));
    objects.joint(base!, beam!, { type: 'hinge' });
    const body = objects.require(beam!).body!;
    body.setAngvel({ x: 0, y: 8, z: 0 }, true);
    world.run(2);
    // The spin has to fade gradually: after two seconds much of it is still there, and only later
    // does the beam sleep.
    expect(body.angvel().y).toBeGreaterThan(3);
    world.run(40);
    expect(body.isSleeping()).toBe(true);
  });

  // Anchors and axis are checked before type and length, which decides the message. A zero axis is
  // a valid vector but has no direction, so it fails in the second check.
  it.each<[object, string]>([
    [{ anchorA: [0, 0] }, 'Invalid joint anchor or axis'],
    [{ anchorB: [0, 0, 10001] }, 'Invalid joint anchor or axis'],
    [{ axis: 'x' }, 'Invalid joint anchor or axis'],
    [{ type: 'spring' }, 'Invalid joint settings'],
    [{ axis: [0, 0, 0] }, 'Invalid joint settings'],
    [{ length: 0 }, 'Invalid joint settings'],
  ])('is refused: %j', (settings, problem) => {
    const { objects, hook, load } = pair();
    expect(() => objects.joint(hook, load, settings)).toThrow(new Error(problem));
    expect(objects.jointList()).toEqual([]);
  });

  it('needs two bodies and room, and goes with either', () => {
    const { objects, hook, load } = pair();
    const two = 'A joint needs two different physical objects';
    expect(() => objects.joint(hook, hook)).toThrow(two);
    expect(() => objects.joint(hook, objects.create(area))).toThrow(two);
    objects.joint(hook, load);
    const built = world.physics!.constructionJoints;
    for (let n = 0; n < 511; n++) built.add({ isValid: () => false } as ConstructionJoint);
    expect(() => objects.joint(hook, load)).toThrow('Joint limit reached');
    objects.remove(load);
    expect([objects.jointList(), built.size]).toEqual([[], 0]);
  });
});

describe('a machine', () => {
  /** Crates in a ring, each joined to one in the middle. */
  const wheelOf = (spokes: number, type: JointSettings['type'], middle = crate) => {
    const { objects } = world;
    // Keeps neighbours on the rim at least 1.5 apart, centre to centre: 12 spokes need a radius of
    // about 2.9, while 4 get the minimum of 1.5.
    const radius = Math.max(1.5, 0.75 / Math.sin(Math.PI / spokes));
    const hub = objects.create(middle, { position: [0, 1, 0] });
    const rim = Array.from({ length: spokes }, (_, n) => {
      const angle = (2 * Math.PI * n) / spokes;
      const position = [radius * Math.cos(angle), 1, radius * Math.sin(angle)] as const;
      return objects.create(crate, { position });
    });
    for (const part of rim) objects.joint(hub, part, { type });
    return { objects, hub: objects.require(hub).body!, rim };
  };

  it.each<[number, JointSettings['type']]>([
    [4, 'weld'],
    [12, 'weld'],
    [12, 'hinge'],
  ])('of %i parts around one, joined by a %s, holds when it is lifted by its middle', (spokes, type) => {
    const { objects, hub } = wheelOf(spokes, type);
    let lift = 40;
    world.mode = {
      physicsStep() {
        // A damped spring towards height 4, scaled by the mass of the hub and its equally heavy
        // spokes. At rest at height 1 it pulls with 40 * 3 = 120 per unit of mass; dividing by 60
        // gives the impulse for a sixtieth of a second.
        const force = hub.mass() * (spokes + 1) * (lift * (4 - hub.translation().y) - 9 * hub.linvel().y);
        if (lift) hub.applyImpulse({ x: 0, y: force / 60, z: 0 }, true);
      },
    };
    let fastest = 0;
    for (let second = 0; second < 12; second += 0.1) {
      // Lets go after four seconds, so the machine also has to survive the fall and then come to
      // rest in the time left.
      if (second > 4) lift = 0;
      world.run(0.1);
      for (const part of objects.all()) {
        const { x, y, z } = objects.require(part).body!.linvel();
        fastest = Math.max(fastest, Math.hypot(x, y, z));
      }
    }
    expect(fastest).toBeLessThan(20);
    expect(hub.isSleeping()).toBe(true);
  });

  it.each([4, 8])('of %i parts around a light one holds when it is lifted by its rim', (spokes) => {
    const light = { ...crate, physics: { mode: 'dynamic', mass: 1 } } as const;
    const { objects, rim } = wheelOf(spokes, 'weld', light);
    const held = objects.require(rim[0]!).body!;
    world.mode = {
      physicsStep() {
        // The force is scaled by the held part's own mass and capped at 100 per unit of it. At the
        // start 90 * 3 = 270 is cut to 100, yet the pull still reaches the others through the
        // light hub.
        const lift = 90 * (4 - held.translation().y) - 16 * held.linvel().y;
        held.applyImpulse({ x: 0, y: (held.mass() * Math.min(lift, 100)) / 60, z: 0 }, true);
      },
    };
    let fastest = 0;
    for (let step = 0; step < 60; step++) {
      world.run(0.1);
      fastest = Math.max(fastest, Math.hypot(...Object.values(held.linvel())));
    }
    expect(fastest).toBeLessThan(20);
  });

  it('of two crates on a cone holds when it is pulled aside by one of them', () => {
    const physics = world.physics!;
    // Sets the position again after adding the prop, so that the offsets below are exact whatever
    // pose it was given.
    const place = (type: string, at: V) => {
      const { body } = physics.addProp(type, at);
      body.setTranslation(at, true);
      return body;
    };
    const cone = place('cone', new V(0, 1, 0));
    const [held, other] = [new V(-1.5, 1, 1.5), new V(1.2, 1, 0)].map((offset) => {
      const part = place('crate', offset.clone().add(cone.translation()));
      const anchorA = offset.toArray();
      // Props have no object records, so the bodies are joined directly. A weld does not use the
      // axis or the length.
      createJoint(physics, cone, part, {
        type: 'weld',
        axis: [0, 1, 0],
        length: 1,
        anchorA,
        anchorB: [0, 0, 0],
      });
      return part;
    });
    const goal = new V(5, 5, -5);
    const pull = new V();
    world.mode = {
      physicsStep() {
        // Damping against the current velocity, plus a spring towards the goal and some extra
        // lift, capped before it is scaled by the mass.
        pull.copy(held!.linvel()).multiplyScalar(-9);
        pull.addScaledVector(goal, 28).addScaledVector(new V().copy(held!.translation()), -28).y += 20;
        held!.applyImpulse(pull.clampLength(0, 100).multiplyScalar(held!.mass() / 60), true);
      },
    };
    let fastest = 0;
    for (let step = 0; step < 60; step++) {
      world.run(0.1);
      // Measures the crate that is not pulled, since it moves only through the two welds and the
      // cone between them.
      fastest = Math.max(fastest, Math.hypot(...Object.values(other!.linvel())));
    }
    expect(fastest).toBeLessThan(30);
  });

  it('with two parts on top of one comes to rest', () => {
    const { objects } = world;
    const base = objects.create(crate, { position: [0, 0.5, 0] });
    for (const x of [-0.6, 0.6]) {
      objects.joint(base, objects.create(crate, { position: [x, 1.5, 0] }), { anchorA: [0, 0.5, 0] });
    }
    world.run(5);
    expect(objects.require(base).body!.isSleeping()).toBe(true);
  });

  it('is not torn by parts that overlap, which collide again once they are no longer joined', () => {
    const { objects } = world;
    // The crate at x = 0 becomes the base on the ground; the other two lie above it with their
    // centres 0.8 apart, which makes them overlap.
    const [base, ...parts] = [0, -0.4, 0.4].map((x) =>
      objects.create(crate, { position: [x, x ? 1.5 : 0.5, 0] }),
    );
    const joints = parts.map((part) => objects.joint(base!, part, { anchorA: [0, 0.5, 0] }));
    const apart = () => {
      const [left = 0, right = 0] = parts.map((part) => objects.inspect(part).position[0]);
      return right - left;
    };
    world.run(5);
    // While both are welded to the base, the overlap must not push them apart. After the joints
    // are gone, contact has to separate them.
    expect(apart()).toBeCloseTo(0.8);
    for (const id of joints) objects.removeJoint(id);
    world.run(1);
    expect(apart()).toBeGreaterThan(0.95);
  });

  it('lets parts that overlap collide only if no joints hold them together', () => {
    const { objects } = world;
    const [first, second, third, last] = [
      [0, 0],
      [1.5, 0],
      [1.5, 1.5],
      [0.4, 0.4],
    ].map(([x = 0, z = 0]) => {
      const part = objects.create(crate, { position: [0, 30, 0] });
      // Each crate is moved into place before the next is created at the same spot, so they do not
      // meet there.
      objects.transform(part, { position: [x, 0.5, z] });
      return part;
    });
    const distance = () => objects.inspect(last!).position[0] - objects.inspect(first!).position[0];
    objects.joint(first!, second!);
    objects.joint(second!, third!);
    expect(world.physics!.rw.impulseJoints.len()).toBe(2);
    // The last crate overlaps the first but is never joined to it directly; they are connected
    // only through the others. Removing one of its two joints leaves the other path, so they must
    // still not collide.
    const latest = objects.joint(third!, last!);
    const other = objects.joint(second!, last!);
    objects.removeJoint(latest);
    world.run(2);
    expect(distance()).toBeCloseTo(0.4);
    objects.removeJoint(other);
    world.run(1);
    // Without its second joint the last crate is free, and contact may push it to either side,
    // hence the absolute distance.
    expect(Math.abs(distance())).not.toBeCloseTo(0.4, 1);
  });

  it('turns as easily as before once its parts are gone', () => {
    const { objects, hub, rim } = wheelOf(4, 'weld');
    world.run(0.1);
    // The hub's inertia is read while it carries the spokes and again without them. It must drop
    // to less than half, so whatever was raised for the joints has to be taken back.
    const joined = hub.principalInertia().y;
    for (const part of rim) objects.remove(part);
    world.run(0.1);
    expect(hub.principalInertia().y).toBeLessThan(joined / 2);
  });
});
