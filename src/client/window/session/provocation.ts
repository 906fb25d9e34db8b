import type { World } from '#game/world/world.ts';

type Announcement = readonly [text: string, milliseconds: number];

interface Named {
  readonly name?: string;
}

/** The banner for an NPC's first hurt by an attacker: that it fights back, or who else started the fight. */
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
