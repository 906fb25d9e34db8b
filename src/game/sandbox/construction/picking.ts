// Finds what a character aims at. Targets always come from a ray on the simulating host, never from a client.
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { GROUPS } from '#simulation/physics/collisionGroups.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Physics } from '#simulation/physics/physics.ts';
import { type PickedTarget, targetOf } from './target.ts';

export const REACH_METRES = 25;
/** How close the line of sight must pass to an object without a body. */
const PICK_RADIUS_METRES = 0.3;

const eye = new V();
const look = new V();
const offset = new V();

/** The point `distance` metres along the character's line of sight. */
export const pointAhead = (character: Character, distance: number, out = new V()): V =>
  character.eyeWorld(out).addScaledVector(character.lookDir(look), distance);

/** Raycasts along the line of sight against the map, props, objects and vehicles. */
export function castToolRay(
  { R, rw }: Physics,
  character: Character,
): { readonly distance: number; readonly body: RigidBody | undefined } {
  const ray = new R.Ray(character.eyeWorld(eye), character.lookDir(look));
  const hit = rw.castRay(ray, REACH_METRES, true, undefined, GROUPS.toolRay);
  return { distance: hit?.timeOfImpact ?? REACH_METRES, body: hit?.collider.parent() ?? undefined };
}

/** The object or prop under the crosshair. */
export function pickTarget(world: World, character: Character | undefined): PickedTarget | undefined {
  if (!character || !world.physics) return undefined;
  let { distance, body } = castToolRay(world.physics, character);
  let data = body?.userData;
  character.eyeWorld(eye);
  character.lookDir(look);
  for (const object of world.objects.records.values()) {
    if (object.body) continue;
    const along = offset.fromArray(object.position).sub(eye).dot(look);
    if (along < 0 || along >= distance) continue;
    if (offset.addScaledVector(look, -along).length() >= PICK_RADIUS_METRES) continue;
    data = { object };
    distance = along;
  }
  const target = targetOf(world, data);
  return target && { ...target, point: pointAhead(character, distance) };
}
