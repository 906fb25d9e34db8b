import type { V } from '#core/vector.ts';

/** Whoever stands somewhere, ashore or on a boat. */
export interface Standing {
  readonly pos: V;
  readonly aboard?: boolean;
  /** In the space of the boat. */
  readonly local?: V;
  readonly boat?: { toWorld(local: V, out: V): V } | undefined;
}

/** Writes where the feet are in the world, aboard a boat too, and answers it. */
export const feetOf = ({ pos, aboard, local, boat }: Standing, out: V): V =>
  aboard && boat && local ? boat.toWorld(local, out) : out.copy(pos);
