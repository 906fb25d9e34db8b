// Furniture and cover of the customs house.
import type { DrawModel } from '../modelKit.ts';
import { baleStack, mooring, sackPallet, smallContainer } from './customs/cargo.ts';
import { counter } from './customs/counter.ts';
import { crane, craneLoad } from './customs/crane.ts';
import { officeWall } from './customs/office.ts';
import { lookout, sign, signalMast } from './customs/roof.ts';

/**
 * Each key names a model and each value is the function that draws it. The venues generator
 * spreads this table into one object with the others, so the `customs-` prefix keeps these keys
 * apart from the `market-` and `pavilion-` ones.
 */
export const CUSTOMS_HOUSE: Readonly<Record<string, DrawModel>> = {
  'customs-counter': counter,
  'customs-office': officeWall,
  'customs-sacks': sackPallet,
  'customs-bales': baleStack,
  'customs-container': smallContainer,
  'customs-mooring': mooring,
  'customs-sign': sign,
  'customs-lookout': lookout,
  'customs-mast': signalMast,
  'customs-crane': crane,
  'customs-load': craneLoad,
};
