import { PHYSICS } from '#content/stock/physics.ts';
import type { RideableBoat } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { CharacterWorld } from '../characters/characterWorld.ts';
import { keepInHull } from '../corpses/body/bodyForm.ts';
import type { RagdollEnv } from '../corpses/ragdoll.ts';

/** Replaces a dead character's model with a visual ragdoll, in a rendered world. */
export function startRagdoll(person: CharacterState): void {
  const { world, model, corpse, lastHit } = person;
  if (!world.presentation.ragdoll || person.ragdoll || person.removed || person.body.visual) return;
  // The viewer's model stays hidden until its corpse exists, so that the camera never ends up inside it.
  if (corpse ? corpse.removed || corpse.phase === 'bag' : person.isViewer) return;
  const boat = person.diedOn === 'boat' ? person.boat : undefined;
  model.group.position.copy(boat ? person.local : person.pos);
  model.group.rotation.set(0, person.yaw + Math.PI, 0);
  const env = boat ? aboard(boat) : ashore(world);
  person.ragdoll = world.presentation.ragdoll(model, boat?.group ?? world.scene, env);
  model.group.visible = false;
  if (lastHit) person.ragdoll.push(lastHit.dir, lastHit.strength, lastHit.point);
}

const aboard = (boat: RideableBoat): RagdollEnv => ({
  gravity: PHYSICS.gravity,
  floor: () => boat.type.deckY,
  bounds: (point) => keepInHull(point, boat),
});

const ashore = (world: CharacterWorld): RagdollEnv => ({
  gravity: PHYSICS.gravity,
  floor: (x, z, y) => world.groundHeight(x, z, y),
  water: (x, z) => world.waveHeight(x, z),
  bounds: (point) => world.pushOut(point),
});
