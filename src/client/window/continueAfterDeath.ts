import type { World } from '#game/world/world.ts';

/** The id of the local player's death, from when it may be continued until it has been. */
export function continuableDeath({ viewer, corpses }: World): string | undefined {
  const death = viewer && corpses.deathState(viewer);
  return death?.ready && !death.continued ? death.id : undefined;
}

/** Continues after the local player's death, which lets the mode respawn them. Returns whether it did. */
export function continueAfterDeath(world: World): boolean {
  const id = continuableDeath(world);
  return id !== undefined && world.viewer !== undefined && world.corpses.continue(world.viewer, id).ok;
}
