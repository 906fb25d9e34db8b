import type { V } from '#core/vector.ts';

/** A position ashore or on a boat. */
export interface Standing {
  readonly pos: V;
  readonly aboard?: boolean;
  /** In boat space. */
  readonly local?: V;
  readonly boat?: { toWorld(local: V, out: V): V } | undefined;
}

/** Writes the world position of the feet, also aboard a boat, and returns it. */
export const feetOf = ({ pos, aboard, local, boat }: Standing, out: V): V =>
  aboard && boat && local ? boat.toWorld(local, out) : out.copy(pos);
