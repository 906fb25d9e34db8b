import type { Character } from '#simulation/characterEntity/character.ts';
import { AIController } from '#simulation/npc/ai/aiController.ts';
import type { World } from '../world/world.ts';

/** The character's AI controller, released or not. */
export const controllerOf = ({ brain }: Character): AIController | undefined =>
  brain instanceof AIController ? brain : undefined;

/** Makes a controller its character's brain, and releases the previous ones. A participant's controller stays. */
export function installController(world: World, controller: AIController): void {
  const { c } = controller;
  const kept = world.participantOf(c)?.controller;
  const replaced = world.controllers.filter((other) => other.c === c && other !== kept);
  for (const other of replaced) if (other instanceof AIController) other.release();
  c.brain = controller;
  c.activity = undefined;
  world.controllers = [...world.controllers.filter((other) => !replaced.includes(other)), controller];
}
