import type { WeaponModelDefinition } from '../definitions/weaponModel.ts';
import { type OpenTable, openTable } from './openTable.ts';

/** The models of guns that packages brought; the program's own guns are drawn by code. */
export const WEAPON_MODELS: OpenTable<object, WeaponModelDefinition> = openTable({});
