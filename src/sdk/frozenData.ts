import { cloneData, freezeData } from '#core/plainData.ts';

/** A deep-frozen copy of a game table, unaffected by later changes to the original. */
export const frozenData = <Table>(table: Table): Readonly<Table> => freezeData(cloneData(table));
