import type { Vector3Tuple } from '#core/vector.ts';
import { type OpenTable, openTable } from './openTable.ts';

/** A package's gun model and its transform in the gun's local space (muzzle along −z, top along +y). */
export interface WeaponModelDefinition {
  readonly apiVersion: 1;
  /** URL of a self-contained GLB file. Beside the script, it is `new URL('model.glb', import.meta.url).href`. */
  readonly url: string;
  /** Above 0, up to 1000. */
  readonly scale: number;
  /** Radians about x, y and z. */
  readonly rotation: Vector3Tuple;
  /** Metres. */
  readonly offset: Vector3Tuple;
}

/** Gun models registered by packages. Stock guns are built procedurally. */
export const WEAPON_MODELS: OpenTable<object, WeaponModelDefinition> = openTable({});
