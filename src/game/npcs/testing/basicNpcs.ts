import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { AIController } from '#simulation/npc/ai/aiController.ts';
import { Perception } from '#simulation/npc/perception/perception.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';

/** A character that stands still and looks down −Z. */
export function addDummy(world: World, team: string, x: number, z: number): Character {
  const character = world.addCharacter({ team, shirt: 0 });
  character.placeOnGround(new V(x, world.map.heightAt(x, z), z));
  return character;
}

/** An NPC under the base controller that fights whom `enemy` names, and otherwise does what `idle` says. */
export function addNpc(
  world: World,
  [x, z]: readonly [number, number],
  {
    items = [],
    enemy,
    idle,
  }: { items?: readonly string[]; enemy?: Character; idle?: (ai: AIController) => void } = {},
): AIController {
  const character = addDummy(world, 'blue', x, z);
  for (const id of items) character.give(id);
  const ai = new AIController(character, world);
  ai.perception = new Perception(BASE_PROFILE, () => enemy ?? null, world.random);
  ai.idleAround = () => idle?.(ai);
  character.brain = ai;
  world.controllers = [...world.controllers, ai];
  return ai;
}
