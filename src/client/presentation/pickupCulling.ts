import { V } from '#core/vector.ts';
import { type Pile, worldPos } from '#simulation/inventory/pickups/pile.ts';

/** In metres; beyond it a pickup covers only a few pixels. */
const MAX_DRAW_DISTANCE = 100;

const position = new V();

export function hideFarPiles(piles: readonly Pile[], eye: V): void {
  for (const pile of piles) pile.group.visible = worldPos(pile, position).distanceTo(eye) < MAX_DRAW_DISTANCE;
}
