// Furniture and cover of the café.
import type { DrawModel } from '../modelKit.ts';
import { bar } from './cafe/bar.ts';
import { bicycles } from './cafe/bicycles.ts';
import { roof } from './cafe/roof.ts';
import { bench, overturnedTables, parasolTable, stool } from './cafe/seating.ts';
import { advertisingColumn, kiosk, planter } from './cafe/street.ts';

/**
 * Collects the café's draw functions under the names of their models. The keys are plain strings,
 * so the type does not catch a misspelt name, and looking one up gives undefined.
 */
export const CAFE: Readonly<Record<string, DrawModel>> = {
  'cafe-bar': bar,
  'cafe-bench': bench,
  'cafe-stool': stool,
  'cafe-tables': overturnedTables,
  'cafe-parasol': parasolTable,
  'cafe-planter': planter,
  'cafe-kiosk': kiosk,
  'cafe-column': advertisingColumn,
  'cafe-bicycles': bicycles,
  'cafe-roof': roof,
};
