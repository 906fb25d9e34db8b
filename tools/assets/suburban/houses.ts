import type { DrawModel } from '../modelKit.ts';
import { angleHouse, barnHouse, cottage, craftsman, dormerHouse, ranch, tentHouse } from './cottages.ts';

/** One letter for each house. */
export const HOUSES: Readonly<Record<string, DrawModel>> = {
  'building-type-a': cottage,
  'building-type-c': angleHouse,
  'building-type-f': dormerHouse,
  'building-type-g': barnHouse,
  'building-type-h': ranch,
  'building-type-p': craftsman,
  'building-type-s': tentHouse,
};
