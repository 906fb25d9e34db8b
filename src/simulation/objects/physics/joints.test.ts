import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { JointSettings } from '#content/documents/assembly.ts';
import type { ConstructionJoint } from '../../physics/physicsState.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';

const { 'engine.crate': crate, 'engine.trigger': area } = BUILTIN_OBJECTS;

let world: ObjectTestWorld;
beforeEach(async () => {
  world = await ObjectTestWorld.create();
});
afterEach(() => world.physics?.dispose());

/** A fixed crate in the air, and a rotated dynamic one beside it. */
const pair = () => {
  const { objects } = world;
  const hook = objects.create(crate, { position: [0, 9, 0], rotation: [0, 0.5, 0] });
  objects.freeze(hook);
  return { objects, hook, load: objects.create(crate, { position: [2, 9, 0], rotation: [0, 1.2, 0] }) };
};

describe('a joint', () => {
  it.each<[JointSettings['type'], number, number]>([
    ['weld', 9, 9],
    // Hangs from its far edge, or from the end of its rope.
    ['hinge', 6, 8.9],
    ['rope', 6.8, 7.2],
  ])('of the kind %s holds what it joins', (type, lowest, highest) => {
    const { objects, hook, load } = pair();
    const id = objects.joint(hook, load, { type, axis: [0, 0, 1], length: 2 });
    const [joint] = objects.jointList();
    expect(Math.hypot(...joint!.anchorB)).toBeCloseTo(2);
    if (type === 'weld') {
      world.run(2);
      expect(objects.inspect(load).rotation[1]).toBeCloseTo(1.2, 2);
    }
    objects.removeJoint(id);
    expect(() => objects.removeJoint(id)).toThrow('Unknown joint');
    objects.joint(hook, load, {
      type,
      axis: [0, 0, 1],
      length: 2,
      ...(type === 'rope' && { anchorB: [0, 0, 0] }),
    });
    world.run(6);
    const [, y] = objects.inspect(load).position;
    expect(y).toBeGreaterThan(lowest - 0.1);
    expect(y).toBeLessThan(highest + 0.1);
  });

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
