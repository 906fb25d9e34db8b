import type { V } from '#core/vector.ts';
import type { Person } from '#simulation/characters/person.ts';

/** Writes where the feet are in the world, and answers it. Who dies aboard a boat stays in its space. */
export const bodyPlace = ({ pos, local, boat }: Person, out: V): V =>
  boat ? boat.toWorld(local, out) : out.copy(pos);
