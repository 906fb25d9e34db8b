import type { ColorName } from '../../palette/colors.ts';

export const LEDGERS: readonly ColorName[] = ['navy', 'red', 'green', 'brickDark', 'navy', 'ochre', 'teal'];

/** The bindings of ledgers, in turn. */
export const ledgerColor = (n: number): ColorName => LEDGERS[n % LEDGERS.length] ?? 'navy';
