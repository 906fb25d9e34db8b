import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { HitTarget } from './lifecycle/hitTarget.ts';
import { ObjectTestWorld } from './testing/objectTestWorld.ts';
import { buildYard, furnishYard } from './testing/yard.ts';

it('is a place where something happens', async () => {
  const world = await ObjectTestWorld.create(buildYard);
  const { objects, doors } = world;
  const { light, drum, crates, gate } = furnishYard(objects);
  world.run(2);
  const state = () => crates.map((crate) => objects.has(crate) && objects.inspect(crate).health);
  expect(state()).toEqual([100, 100, 100, 100, 100, 100]);

  // A character switches the lamp on,
  const character = world.character(0.95, 2).lookAt({ x: 0.95, z: 0 });
  character.eyeWorld = (out) => out.set(character.pos.x, 1.5, character.pos.z);
  const offer = objects.interaction(character);
  expect(offer?.label).toBe('Toggle switch');
  offer?.run();
  expect(objects.inspect(light).on).toBe(true);

  // walks out of the gate, which opens on the way,
  character.pos.set(0, 0, 2);
  for (let step = 0; step < 240; step++) {
    world.run(1 / 60);
    if (doors.preparePassage(character, new V(0, 0, character.pos.z - 1))) character.pos.z -= 1.5 / 60;
  }
  expect(objects.inspect(gate).on).toBe(true);
  expect(character.pos.z).toBeLessThan(-1);

  // and a shot at the drum breaks the nearest crate a second later, and throws the others about.
  const target = objects.require(drum).body?.userData as HitTarget;
  target.hit(new V(-3.1, 0.5, 3.7), new V(0, 0, -1), 25, { instigator: character });
  world.run(0.9);
  expect(state()).toEqual([100, 100, 100, 100, 100, 100]);
  world.run(0.2);
  expect(objects.has(drum)).toBe(false);
  expect(state().filter((health) => !health)).toHaveLength(1);
  world.run(3);
  for (const handle of crates.filter((crate) => objects.has(crate))) {
    const { health, position } = objects.inspect(handle);
    expect(health).toBeLessThan(60);
    expect(position[1]).toBeLessThan(1.6);
    expect(position[1]).toBeGreaterThan(0.4);
  }
  expect(world.problems).toEqual([]);
  world.physics?.dispose();
});
