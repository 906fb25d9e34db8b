import type { V } from '#core/vector.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';

/**
 * Writes the world position of the feet to `out` and returns it. A character that dies aboard a boat stays in boat
 * space.
 */
export const bodyPosition = ({ pos, local, boat, seat }: CharacterState, out: V): V =>
  boat ? boat.toWorld(seat?.pos ?? local, out) : out.copy(pos);
