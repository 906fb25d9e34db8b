import { describe, expect, it } from 'vitest';
import { PROPS } from '#content/stock/props.ts';
import { V } from '#core/vector.ts';
import { InstancedMesh, Matrix4 } from '#scene/three.ts';
import type { MapDefinition } from '../map/mapDefinition.ts';
import { kitMap } from '../testing/kitMap.ts';
import type { PropRecord } from './physicsState.ts';
import { loosePhysics, pass } from './testing/looseWorld.ts';

const at = new V();

describe('props', () => {
  it.each([
    ['crate', 0.45],
    ['barrel', 0.475],
    ['cone', 0.325],
    ['trashBag', 0.3],
  ])('stand on the ground: %s', async (type, half) => {
    const { world, physics } = await loosePhysics(kitMap(() => {}, { heightAt: () => 2 }));
    const prop = physics.addProp(type, new V(1, 2, 3), 1);
    expect(prop.body.translation().y).toBeCloseTo(2 + half + 0.02);
    expect(physics.halfHeight(prop.def)).toBe(half);
    expect(world.replicated.has(prop)).toBe(true);
    pass(physics, 3);
    expect(at.copy(prop.body.translation()).distanceTo(new V(1, 2 + half, 3))).toBeLessThan(0.02);
  });

  it('that are cones come to rest on their sides', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}, { size: 60 }));
    const cones = Array.from({ length: 40 }, (_, n) => physics.addProp('cone', new V(0, 1, n - 19)));
    for (const [n, { body }] of cones.entries())
      body.setRotation({ x: 0.6, y: 0, z: 0.02 * n, w: 0.8 }, true);
    pass(physics, 10);
    expect(cones.filter(({ body }) => !body.isSleeping()).length).toBeLessThan(3);
  });

  it('roll on if they are round, unless they are bags', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}, { size: 60 }));
    PROPS['pack.ball'] = { shape: 'ball', radius: 0.3, mass: 5, color: 0, bounce: 0 };
    const bodies = ['pack.ball', 'trashBag'].map(
      (type, n) => physics.addProp(type, new V(-9, 0, n * 9)).body,
    );
    for (const body of bodies) body.setLinvel({ x: 3, y: 0, z: 0 }, true);
    pass(physics, 4);
    const [ball, bag] = bodies.map((body) => body.translation().x + 9);
    expect(ball).toBeGreaterThan(6);
    expect(bag).toBeLessThan(2);
    delete PROPS['pack.ball'];
  });

  it('are drawn in the first slots of their kind', async () => {
    const { world, physics } = await loosePhysics(kitMap(() => {}));
    world.presentation.propMesh = (_type, _def, limit) => {
      const mesh = new InstancedMesh(undefined, undefined, limit);
      mesh.count = 0;
      return mesh;
    };
    const [first, , last] = [1, 2, 3].map((x) => physics.addProp('crate', new V(x, 0, 0)));
    const mesh = physics.meshFor('crate') as InstancedMesh;
    const placeOf = ({ index }: PropRecord) => {
      const matrix = new Matrix4();
      mesh.getMatrixAt(index, matrix);
      return at.setFromMatrixPosition(matrix).toArray();
    };
    physics.removeProp(first!);
    physics.removeProp(first!);
    expect([mesh.count, last!.index, first!.removed, physics.props.length]).toEqual([2, 0, true, 2]);
    expect(placeOf(last!)).toEqual([3, expect.closeTo(0.47), 0]);
    pass(physics, 1);
    expect(placeOf(last!)).toEqual([expect.closeTo(3), expect.closeTo(0.45, 2), expect.closeTo(0)]);
  });

  it('are limited in number by kind', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    for (let n = 0; n < 400; n++) physics.addProp('cone', new V(n, 0, 0));
    expect(() => physics.addProp('cone', new V())).toThrow('Prop limit reached for cone');
    expect(physics.rw.bodies.len()).toBe(400);
    physics.addProp('crate', new V());
  });

  it('with invalid definitions are refused', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    PROPS['pack.drum'] = { shape: 'cylinder', height: 1, mass: 3, color: 0 };
    expect(() => physics.addProp('pack.drum', new V())).toThrow('A prop needs a radius above 0');
    expect(() => physics.addProp('constructor', new V())).toThrow('Unknown prop: constructor');
    expect(physics.rw.bodies.len()).toBe(0);
    delete PROPS['pack.drum'];
  });

  it('leave the world when they fall off the map', async () => {
    const { physics } = await loosePhysics(kitMap(() => {}));
    const [lost, kept] = [physics.addProp('crate', new V(40, -40, 0)), physics.addProp('crate', new V())];
    pass(physics, 4);
    expect([lost.removed, kept.removed, physics.meshFor('crate').count]).toEqual([true, false, 1]);
  });
});

describe('scattered props', () => {
  const scatter = async (changes: Partial<MapDefinition>, build = kitMap(() => {}, { size: 60 })) => {
    build.interest.push(new V(-30, 0, -30), new V(0, 0, 30), new V(30, 0, 0));
    const { world, physics } = await loosePhysics(build);
    const props = { count: 40, mix: { crate: 1, barrel: 3 } };
    physics.spawnProps({ ...build.def, props, ...changes });
    const places = physics.props.map(({ type, body }) => {
      const { x, z } = body.translation();
      return `${type} ${x.toFixed(3)} ${z.toFixed(3)} ${body.rotation().y.toFixed(3)}`;
    });
    return { world, physics, places };
  };

  it('lie in the same places for the same seed', async () => {
    const [none, one, other] = [
      await scatter({ seed: 0 }),
      await scatter({ seed: 1 }),
      await scatter({ seed: -7 }),
    ];
    expect(one.places).toHaveLength(40);
    expect(none.places).toEqual(one.places);
    expect(other.places).not.toEqual(one.places);
    // The generator's first draw is 9301 × 16807 / 2147483647 = 0.0728: a crate, by the weights.
    expect(one.places[0]).toMatch(/^crate/);
  });

  it('are of the kinds that exist', async () => {
    expect((await scatter({ props: { count: 9, mix: { toString: 1, ghost: 2 } } })).places).toEqual([]);
    const { places } = await scatter({ props: { count: 9, mix: { ghost: 2, tire: 1 } } });
    expect(places.filter((place) => place.startsWith('tire'))).toHaveLength(9);
  });

  it('are fewer where a kind is full, and the round goes on', async () => {
    const { world, physics } = await scatter({ props: { count: 450, mix: { crate: 60, tire: 1 } } });
    expect(physics.meshFor('crate').count).toBe(400);
    expect(physics.meshFor('tire').count).toBeGreaterThan(0);
    expect(world.problems).toEqual(['Scattering props failed: Prop limit reached for crate']);
  });
});
