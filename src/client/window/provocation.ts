import type { World } from '#game/world/world.ts';

/** A line for the player, and how long it is shown, in ms. */
type Announcement = readonly [text: string, milliseconds: number];

interface Named {
  readonly name?: string;
}

/**
 * What the player is told when somebody hurts a character of the game for the first time: that it strikes back at
 * them, or who else began it.
 */
export function provocation(
  { modeClass, player }: Pick<World, 'modeClass'> & { readonly player: object | undefined },
  { name, provokedBy }: Named & { readonly provokedBy?: ReadonlySet<object> },
  attacker: object,
): Announcement | undefined {
  if (modeClass?.provocationAnnouncements === false) return undefined;
  const victim = name || 'NPC';
  if (attacker === player) return [`${victim} is fighting back`, 3500];
  const { name: culprit } = attacker as Named;
  return provokedBy?.size === 1 ? [`${culprit || 'NPC'} hit ${victim}`, 2500] : undefined;
}
