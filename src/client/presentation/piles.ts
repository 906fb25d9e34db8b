import { V } from '#core/vector.ts';
import { type Pile, worldPos } from '#simulation/inventory/pickups/pile.ts';

/** Metres: farther away a thing on the ground is a few points of the picture. */
const SEEN_WITHIN = 100;

const place = new V();

export function hideFarPiles(piles: readonly Pile[], eye: V): void {
  for (const pile of piles) pile.group.visible = worldPos(pile, place).distanceTo(eye) < SEEN_WITHIN;
}
