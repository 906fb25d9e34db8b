/*
 * Picks a character's looks, either from a table of stock models or by seeded random draws from
 * lists of colours, styles and builds. `traitsOf` first settles a seed: zero leads to the table,
 * anything else starts a generator whose successive draws fill one `Traits` object. Nothing is
 * kept between calls, so reordering the draws or the lists changes the looks of existing
 * characters.
 */
import { mulberry32 } from '#core/random.ts';
import type { BuildName } from './build.ts';
import type { Beard, HairStyle } from './hair.ts';

/** A character's physical appearance, apart from clothes. */
export interface Traits {
  /** 0xRRGGBB. */
  readonly skin: number;
  readonly hair: number;
  readonly eyes: number;
  readonly style: HairStyle;
  readonly beard: Beard;
  readonly build: BuildName;
  /** Scale relative to the standard height. */
  readonly height: number;
}

export const SKIN = 0xd6a273;

/** The default appearance. */
export const DEFAULT_TRAITS: Traits = {
  skin: SKIN,
  hair: 0x3b2a1e,
  eyes: 0x33241a,
  style: 'quiff',
  beard: 'none',
  build: 'plain',
  height: 1,
};

const SKINS = [SKIN, 0xe3b793, 0xe0ac84, 0xc98f62, 0xb37a4e, 0x8f5b3a, 0x6f4530, 0xd9a577];
const DARK_HAIR = [0x1c1512, 0x241a16, 0x3b2a1e];
const HAIRS = [...DARK_HAIR, 0x5a3a22, 0x6b4526, 0x8a5a2a, 0xc99a55, 0x7a3318, 0x9a9a98];
const EYES = [0x33241a, 0x2a1c14, 0x2c4250, 0x35422a];
/**
 * Repeats act as weights: 'crop' fills two of eight places, so a quarter of the draws give it, and
 * 'bald' an eighth.
 */
const MEN: readonly HairStyle[] = ['crop', 'quiff', 'parted', 'curls', 'crop', 'quiff', 'parted', 'bald'];
const WOMEN: readonly HairStyle[] = ['long', 'bob', 'tail', 'bun', 'curls', 'tail'];
const MENS_BUILDS: readonly BuildName[] = ['plain', 'plain', 'broad', 'slim', 'heavy'];
const WOMENS_BUILDS: readonly BuildName[] = ['curved', 'curved', 'sturdy', 'slim'];
const BEARDS: readonly Beard[] = ['none', 'none', 'none', 'full', 'goatee'];

/** Each stock model has a fixed appearance. */
const MODELS: ReadonlyMap<string, Traits> = new Map([
  ['casual', DEFAULT_TRAITS],
  [
    'shirt',
    { ...DEFAULT_TRAITS, hair: 0x6b4526, style: 'tail', build: 'curved', skin: 0xe3b793, height: 0.97 },
  ],
  ['longSleeve', { ...DEFAULT_TRAITS, hair: 0x1c1512, style: 'curls', build: 'broad', skin: 0x8f5b3a }],
  ['suit', { ...DEFAULT_TRAITS, hair: 0x9a9a98, style: 'parted', beard: 'goatee', skin: 0xe0ac84 }],
]);

/** Deterministic: the same model and variation give the same traits. */
export function traitsOf(modelId: string, variation = 0): Traits {
  // A nonzero variation overrides the model id, even a stock one; without it, only ids outside the
  // table are hashed.
  const seed = variation || (MODELS.has(modelId) ? 0 : hashOf(modelId));
  if (seed === 0) return MODELS.get(modelId) ?? DEFAULT_TRAITS;
  const random = mulberry32(Math.imul(seed, 0x9e3779b1));
  const oneOf = <Value>(values: readonly Value[], fallback: Value): Value =>
    values[Math.floor(random() * values.length)] ?? fallback;
  const isWoman = random() < 0.5;
  const skin = oneOf(SKINS, SKIN);
  // Compares the red byte: 0xb37a4e has 0xb3, below 0xb8, and counts as dark; 0xc98f62 does not.
  // Dark skins skip the draw for the eyes.
  const isDark = skin >> 16 < 0xb8;
  return {
    skin,
    hair: oneOf(isDark ? DARK_HAIR : HAIRS, DEFAULT_TRAITS.hair),
    eyes: isDark ? DEFAULT_TRAITS.eyes : oneOf(EYES, DEFAULT_TRAITS.eyes),
    style: isWoman ? oneOf(WOMEN, 'bob') : oneOf(MEN, 'crop'),
    beard: isWoman ? 'none' : oneOf(BEARDS, 'none'),
    build: isWoman ? oneOf(WOMENS_BUILDS, 'curved') : oneOf(MENS_BUILDS, 'plain'),
    // Everyone has the same hitbox, which a much shorter head would not fill.
    height: isWoman ? 0.97 + random() * 0.02 : 0.98 + random() * 0.02,
  };
}

function hashOf(text: string): number {
  let hash = 1;
  // The `| 0` wraps to 32 bits. From 1, 'a' gives 31 + 97 = 128.
  for (const letter of text) hash = (Math.imul(hash, 31) + (letter.codePointAt(0) ?? 0)) | 0;
  return hash;
}
