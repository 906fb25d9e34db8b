import { cloneData, freezeData } from '#core/plainData.ts';

/** A copy of a table of the game that packages can read and never change, whatever becomes of the table. */
export const frozenData = <Table>(table: Table): Readonly<Table> => freezeData(cloneData(table));
