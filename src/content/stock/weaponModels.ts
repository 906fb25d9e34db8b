import { type OpenTable, openTable } from './openTable.ts';

export type Triple = [x: number, y: number, z: number];

/** A package's gun model and its transform in the gun's local space (muzzle along −z, top along +y). */
export interface WeaponModelDefinition {
  readonly apiVersion: 1;
  readonly url: string;
  readonly scale: number;
  /** Radians about x, y and z. */
  readonly rotation: Triple;
  /** Metres. */
  readonly offset: Triple;
}

/** Gun models registered by packages. Stock guns are built procedurally. */
export const WEAPON_MODELS: OpenTable<object, WeaponModelDefinition> = openTable({});
