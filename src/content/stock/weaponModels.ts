import type { WeaponModelDefinition } from '../definitions/weaponModel.ts';
import { type OpenTable, openTable } from './openTable.ts';

/** Gun models registered by packages. Stock guns are built procedurally. */
export const WEAPON_MODELS: OpenTable<object, WeaponModelDefinition> = openTable({});
