import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';

/** Where somebody is in the world. Of who is aboard a boat that is the boat. */
export const worldPos = ({ aboard, boat, pos }: Character): V => (aboard && boat ? boat.group.position : pos);

/** The living members of somebody's team within some metres over the ground, themselves among them. */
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
