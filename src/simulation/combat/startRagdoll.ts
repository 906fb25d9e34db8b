import { PHYSICS } from '#content/stock/physics.ts';
import type { RideableBoat } from '#simulation/characters/rideables.ts';
import type { CharacterState } from '../characters/characterState.ts';
import type { CharacterWorld } from '../characters/characterWorld.ts';
import { keepInHull } from '../corpses/body/bodyForm.ts';
import type { RagdollEnv } from '../corpses/ragdoll.ts';

/** Metres. The model of a swimmer or of somebody prone isn't drawn at the character's position. */
const MAX_MODEL_DISTANCE = 2;

/** Replaces a dead character's model with a visual ragdoll, in a rendered world. */
export function startRagdoll(character: CharacterState): void {
  const { world, model, corpse, lastHit } = character;
  if (!world.presentation.ragdoll || character.ragdoll || character.removed || character.body.visual) return;
  // The viewer's model stays hidden until its corpse exists, so that the camera never ends up inside it.
  if (corpse ? corpse.removed || corpse.phase === 'bag' : character.isViewer) return;
  const boat = character.diedOn === 'boat' ? character.boat : undefined;
  const { group } = model;
  const position = boat ? character.local : character.pos;
  // A model that wasn't drawn here may be anywhere, but the viewer's own is also posed while it is hidden.
  if ((!group.visible && !character.isViewer) || group.position.distanceTo(position) > MAX_MODEL_DISTANCE) {
    group.position.copy(position);
    group.rotation.set(0, character.yaw + Math.PI, 0);
  }
  const env = boat ? aboard(boat) : ashore(world);
  character.ragdoll = world.presentation.ragdoll(model, boat?.group ?? world.scene, env);
  group.visible = false;
  if (lastHit) character.ragdoll.push(lastHit.dir, lastHit.strength, lastHit.point);
}

const aboard = (boat: RideableBoat): RagdollEnv => ({
  gravity: PHYSICS.gravity,
  floor: () => boat.type.deckY,
  bounds: (point) => keepInHull(point, boat),
});

const ashore = (world: CharacterWorld): RagdollEnv => ({
  gravity: PHYSICS.gravity,
  floor: (x, z, y) => world.landingHeight(x, z, y),
  water: (x, z) => world.waveHeight(x, z),
  bounds: (point) => world.pushOut(point),
});
