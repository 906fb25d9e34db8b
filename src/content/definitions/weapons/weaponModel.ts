/*
 * Turns an untrusted model definition into a complete one, checking the version, URL, scale and
 * extension in that order, then the two vectors while the result is built.
 */
import type { WeaponModelDefinition } from '#content/stock/weaponModels.ts';
import { isVector3Tuple, isWithin } from '#core/checks.ts';
import type { Optional } from '#core/optional.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';

export type { WeaponModelDefinition };
/** A model as packages write it. */
export interface AuthoredWeaponModel
  extends Optional<WeaponModelDefinition, 'scale' | 'rotation' | 'offset'> {}

const MAX_SCALE = 1000;

/** A GLB file URL or an in-memory blob URL. */
const isModelUrl = (url: string): boolean => /\.glb(?=$|[?#])/i.test(url) || url.startsWith('blob:');

/** Validates the definition and applies its defaults; throws on the first error. */
export function weaponModelDefinition(value: unknown): WeaponModelDefinition {
  // The default replaces undefined alone; a null scale goes on to the range check.
  const { apiVersion, url, scale = 1, rotation, offset } = fieldsOf(value);
  if (apiVersion !== 1) throw invalid('apiVersion must be 1');
  if (typeof url !== 'string' || url === '') throw invalid('url must be the address of a GLB file');
  // Zero is the lower bound of the range, so it has to be excluded separately.
  if (!isWithin(scale, 0, MAX_SCALE) || scale === 0) {
    throw invalid(`scale must be a number above 0 and at most ${MAX_SCALE}`);
  }
  if (!isModelUrl(url)) throw new Error('Weapon models must be self-contained GLB files');
  // Naming the fields, rather than spreading the input, is what drops unknown ones.
  return {
    apiVersion,
    url,
    scale,
    rotation: vector(rotation, 'Invalid model rotation'),
    offset: vector(offset, 'Invalid model offset'),
  };
}

const invalid = (reason: string): Error => new Error(`Invalid weapon model definition: ${reason}`);

/**
 * Returns a new array in both cases, so that definitions share neither a default nor the caller's
 * array.
 */
function vector(value: unknown, problem: string): Vector3Tuple {
  if (value === undefined) return [0, 0, 0];
  if (!isVector3Tuple(value)) throw new Error(problem);
  return [...value];
}
