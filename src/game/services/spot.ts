import type { V } from '#core/vector.ts';

/** A position as scripts pass it: a vector or a plain object. */
export type Spot = Pick<V, 'x' | 'y' | 'z'>;
