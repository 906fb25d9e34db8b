import { expect, test } from 'vitest';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import { createTestWorld } from '#testing/testWorld.ts';

test('whoever lands on a loose thing, or its edge, stands on it as long as it is there, and leaves it in place', async () => {
  const { world, step } = await createTestWorld();
  const physics = world.physics as Physics;
  const at = new V(0, 0, -5);
  const drop = (name: string, body: RigidBody, top: number, width: number, remove: () => void): void => {
    for (const aside of [0, width / 2 + 0.05]) {
      const person = world.addCharacter({ team: 'neutral', shirt: 0 });
      person.pos.copy(at).add(new V(aside, 3, 0));
      person.setState('air');
      step(1);
      body.wakeUp();
      step(1);
      expect(person.pos.y, name).toBeCloseTo(top, 2);
      expect(flatDistance(at, body.translation()), name).toBeLessThan(0.01);
      if (aside > 0) remove();
      step(1);
      expect(person.pos.y, name).toBeCloseTo(aside > 0 ? 0 : top, 2);
      world.removeCharacter(person);
    }
  };
  for (const [type, top, width] of [
    ['crate', 0.9, 0.9],
    ['pallet', 0.15, 1.2],
    ['bin', 1, 0.6],
    ['barrel', 0.95, 0.45],
    ['tire', 0.26, 0.5],
  ] as const) {
    const prop = physics.addProp(type, at);
    drop(type, prop.body, top, width, () => physics.removeProp(prop));
  }
  const table = world.objectDefinitions.get('fixtures.table');
  const [width, height] = table.size;
  const handle = world.objects.create(table, { position: [at.x, height / 2, at.z] });
  const { body } = world.objects.require(handle);
  drop('table', body as RigidBody, height, width, () => world.objects.remove(handle));
});
