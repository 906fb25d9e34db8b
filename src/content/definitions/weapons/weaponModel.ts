import type { Triple, WeaponModelDefinition } from '#content/stock/weaponModels.ts';
import { isRecord } from '#core/plainData.ts';

export type { WeaponModelDefinition };

const MAX_SCALE = 1000;

/** A GLB file URL or an in-memory blob URL. */
const isModelUrl = (url: string): boolean => /\.glb(?=$|[?#])/i.test(url) || url.startsWith('blob:');

/** Validates the definition and applies its defaults; throws on the first error. */
export function weaponModelDefinition(value: unknown): WeaponModelDefinition {
  const { apiVersion, url, scale = 1, rotation, offset } = isRecord(value) ? value : {};
  const isScale = typeof scale === 'number' && scale > 0 && scale <= MAX_SCALE;
  if (apiVersion !== 1 || typeof url !== 'string' || url === '' || !isScale) {
    throw new Error('Invalid weapon model definition');
  }
  if (!isModelUrl(url)) throw new Error('Weapon models must be self-contained GLB files');
  return {
    apiVersion,
    url,
    scale,
    rotation: triple(rotation, 'Invalid model rotation'),
    offset: triple(offset, 'Invalid model offset'),
  };
}

function triple(value: unknown, problem: string): Triple {
  if (value === undefined) return [0, 0, 0];
  if (!Array.isArray(value) || value.length !== 3 || !value.every(Number.isFinite)) throw new Error(problem);
  return [...value] as Triple;
}
