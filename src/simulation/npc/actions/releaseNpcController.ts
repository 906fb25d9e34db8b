import type { CleanUp } from '#core/disposal.ts';
import type { Character } from '../../characterEntity/character.ts';
import { resetNpcInput } from './npcInput.ts';

interface Releasable {
  readonly c: Character;
  released: boolean;
  releasing: boolean;
}

/** Releases a controller once. A failing clean-up is logged, and the others still run. */
export function releaseNpcController(controller: Releasable, cleanUps: readonly CleanUp[]): void {
  if (controller.released || controller.releasing) return;
  const { c } = controller;
  controller.releasing = true;
  for (const cleanUp of cleanUps) {
    try {
      c.world.guard.watch('The release of an NPC', cleanUp());
    } catch (failure) {
      c.world.guard.log('NPC release cleanup failed', failure);
    }
  }
  resetNpcInput(c);
  controller.released = true;
  controller.releasing = false;
}
