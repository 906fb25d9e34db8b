import type { WeaponModelDefinition } from '#content/stock/weaponModels.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export type { WeaponModelDefinition };

const MAX_SCALE = 1000;

/** A GLB file URL or an in-memory blob URL. */
const isModelUrl = (url: string): boolean => /\.glb(?=$|[?#])/i.test(url) || url.startsWith('blob:');

/** Validates the definition and applies its defaults; throws on the first error. */
export function weaponModelDefinition(value: unknown): WeaponModelDefinition {
  const { apiVersion, url, scale = 1, rotation, offset } = fieldsOf(value);
  const isScale = typeof scale === 'number' && scale > 0 && scale <= MAX_SCALE;
  if (apiVersion !== 1 || typeof url !== 'string' || url === '' || !isScale) {
    throw new Error('Invalid weapon model definition');
  }
  if (!isModelUrl(url)) throw new Error('Weapon models must be self-contained GLB files');
  return {
    apiVersion,
    url,
    scale,
    rotation: vector(rotation, 'Invalid model rotation'),
    offset: vector(offset, 'Invalid model offset'),
  };
}

function vector(value: unknown, problem: string): Vector3Tuple {
  if (value === undefined) return [0, 0, 0];
  if (!isVector3Tuple(value)) throw new Error(problem);
  return [...value];
}
