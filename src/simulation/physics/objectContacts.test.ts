import { expect, it } from 'vitest';
import { kitMap } from '../testing/kitMap.ts';
import { collisionGroup, G } from './collisionGroups.ts';
import type { Physics } from './physics.ts';
import type { Contact } from './physicsWorld.ts';
import { loosePhysics, pass } from './testing/looseWorld.ts';

/** Adds a 1 m cube set up like a world object's body. */
function addObject({ R, rw }: Physics, x: number, y: number, mass: number) {
  const body = rw.createRigidBody(R.RigidBodyDesc.dynamic().setTranslation(x, y, 0));
  const box = R.ColliderDesc.cuboid(0.5, 0.5, 0.5)
    .setMass(mass)
    .setCollisionGroups(collisionGroup(G.PROP, 0xffff))
    .setActiveEvents(R.ActiveEvents.CONTACT_FORCE_EVENTS)
    .setContactForceEventThreshold(1);
  rw.createCollider(box, body);
  const object = { handle: {}, removed: false, definition: { physics: { mass } } };
  body.userData = { object, body };
  return { object, body };
}

it('objects receive the force and direction of contacts', async () => {
  const { world, physics } = await loosePhysics(kitMap(() => {}));
  const upper = addObject(physics, 0, 3, 10);
  const lower = addObject(physics, 0, 0.5, 100);
  const contacts = new Map<object, Contact[]>([upper, lower].map(({ object }) => [object.handle, []]));
  world.objects = { moving: [], impact: (handle, contact) => contacts.get(handle)?.push(contact) };
  pass(physics, 1.5);

  const hits = contacts.get(upper.object.handle) ?? [];
  const hardest = hits.reduce((worst, hit) => (hit.force > worst.force ? hit : worst));
  // 10 kg that fell 1.5 m and stopped within a step or two; the contact force points up.
  expect(hardest.force).toBeGreaterThan(1500);
  expect(hardest.impulse.y).toBeGreaterThan(20);
  expect(hardest.impulse.length()).toBeLessThanOrEqual(80.001);
  const pressed = contacts.get(lower.object.handle)?.some(({ impulse }) => impulse.y < -20);
  expect(pressed).toBe(true);
});

it('an object that another one removes receives no further contacts', async () => {
  const { world, physics } = await loosePhysics(kitMap(() => {}));
  const pair = [addObject(physics, 0, 0.6, 10), addObject(physics, 3, 0.6, 10)];
  const told = new Set<object>();
  world.objects = {
    moving: [],
    impact(handle) {
      told.add(handle);
      const other = pair.find(({ object }) => object.handle !== handle);
      if (!other || other.object.removed) return;
      other.object.removed = true;
      physics.rw.removeRigidBody(other.body);
    },
  };
  // Both reach the ground in the same step.
  pass(physics, 0.5);
  expect(told.size).toBe(1);
});
