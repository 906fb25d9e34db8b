import type { Person } from '#simulation/characters/person.ts';

/** From this share of the way to the eye on, somebody looks through the scope. */
const THROUGH = 0.85;

export const isScoped = ({ item: { def }, aimT }: Person): boolean =>
  def.kind === 'gun' && def.scope === true && aimT > THROUGH;
