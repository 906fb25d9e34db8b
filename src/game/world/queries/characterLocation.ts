import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

/** A character's world position; for one aboard a boat, the boat's. */
export const worldPos = ({ aboard, boat, pos }: Character): V => (aboard && boat ? boat.group.position : pos);

/** The living teammates within a horizontal radius in metres, including the character itself. */
export function teamNear(
  characters: readonly Character[],
  character: Character,
  radius: number,
): Character[] {
  const { x, z } = worldPos(character);
  return characters.filter((other) => {
    if (!other.alive || other.team !== character.team) return false;
    const place = worldPos(other);
    return (place.x - x) ** 2 + (place.z - z) ** 2 < radius * radius;
  });
}
