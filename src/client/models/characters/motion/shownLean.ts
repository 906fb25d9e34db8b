// A character that starts to run or to lie down stops leaning at once. Its model takes a few frames.
import { approach } from '#core/math.ts';

/** As quick as a character leans. */
const METRES_PER_SECOND = 5.5;

interface Leaning {
  readonly lean: number;
}

const lagging = new WeakMap<Leaning, number>();

/** How far a character is drawn to lean, in metres. */
export const shownLean = (character: Leaning): number => lagging.get(character) ?? character.lean;

/** Moves the drawn lean toward the simulated one for `dt` seconds. */
export function followLean(character: Leaning, dt: number): void {
  lagging.set(character, approach(shownLean(character), character.lean, METRES_PER_SECOND * dt));
}
