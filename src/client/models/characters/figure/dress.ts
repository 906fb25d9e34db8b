/*
 * Turns an outfit and a set of body traits into one skinned geometry. `dress` starts a
 * `SkinBuilder` for the chosen build, hands it from helper to helper so that they add skin or
 * cloth to it, and finishes with `build`. Gear names are consulted before any gear is added,
 * because a piece can cover the head or lengthen the sleeves and so change which body parts are
 * needed.
 */
import { GEAR, HEADWEAR } from '../gear/gear.ts';
import { addBareArms, addBareFeet, addBareLegs, addBareTrunk, addHands, addNeck } from './bareBody.ts';
import { BUILDS, reshapeTo } from './build.ts';
import {
  addLongSleeves,
  addShirt,
  addShoes,
  addShortSleeves,
  addShorts,
  addTrousers,
  addWaistband,
} from './clothes.ts';
import { darker } from './colors.ts';
import { addBeard, addHair, hidesEars } from './hair.ts';
import { addHead } from './head.ts';
import { SkinBuilder, type SkinGeometry } from './skinBuilder.ts';
import type { Traits } from './traits.ts';

/** A character's outfit. Colours are 0xRRGGBB; a part without a colour is bare. */
export interface CharacterLook {
  readonly shirt?: number | undefined;
  readonly sleeves?: number | undefined;
  /** Over the shirt. */
  readonly jacket?: number | undefined;
  readonly pants?: number | undefined;
  readonly shortPants?: boolean;
  readonly shoes?: number | undefined;
  readonly gloves?: number | undefined;
  /** Keys of `GEAR`; a piece without a colour uses its default. */
  readonly pieces?: readonly { readonly name: string; readonly color?: number | undefined }[];
}

/** Colour of the shorts worn when there are no trousers. */
export const BARE_LEGS = 0x2c2f36;

const COVERS_HEAD = new Set(['balaclava', 'heavyHelmet']);
/** Gear pieces that imply long sleeves. */
const LONG_SLEEVED = new Set(['collar', 'jacket', 'hood', 'officerCoat']);
/**
 * `collar` is absent here, so it makes sleeves long without the extra 0.007.
 */
const THICK_SLEEVED = new Set(['jacket', 'hood', 'officerCoat']);

export const wears = ({ pieces = [] }: CharacterLook, names: ReadonlySet<string>): boolean =>
  pieces.some(({ name }) => names.has(name));

/**
 * Compares with undefined, so a black jacket (0) still counts.
 */
export const hasLongSleeves = (look: CharacterLook): boolean =>
  look.jacket !== undefined || wears(look, LONG_SLEEVED);

export const addJacketSleeves = (body: SkinBuilder, look: CharacterLook, color: number): void =>
  addLongSleeves(body, color, wears(look, THICK_SLEEVED) ? 0.007 : 0);

/** Adds the head, with as much hair as the headwear leaves visible. */
export function addHeadAndHair(body: SkinBuilder, look: CharacterLook, traits: Traits): void {
  const { skin, hair, eyes, style, beard } = traits;
  const isCovered = wears(look, COVERS_HEAD);
  addHead(body, { skin, brows: hair, eyes, ears: !isCovered && !hidesEars(style) });
  // A covered head gets neither hair nor beard, and its ears were left out above; the brows are
  // added regardless.
  if (isCovered) return;
  addHair(body, style, hair, wears(look, HEADWEAR));
  addBeard(body, beard, hair);
}

export function addGear(body: SkinBuilder, { pieces = [] }: CharacterLook): void {
  // A name that `GEAR` lacks is skipped silently, and a piece listed twice is added twice.
  for (const { name, color } of pieces) GEAR.get(name)?.(body, color);
}

/** Builds the skinned geometry of a procedural character, including clothes and gear. */
export function dress(look: CharacterLook, traits: Traits): SkinGeometry {
  const { shirt, sleeves, pants, shortPants, shoes, gloves } = look;
  const { skin } = traits;
  // Builders share scratch buffers, so no other one may be started between here and `build`.
  const body = new SkinBuilder(reshapeTo(BUILDS[traits.build]));

  addHeadAndHair(body, look, traits);
  addNeck(body, skin);
  addHands(body, gloves ?? skin);

  // The waistband falls back to the same colour as the shorts below, so the two match.
  if (shirt === undefined) {
    addBareTrunk(body, skin);
    addWaistband(body, pants ?? BARE_LEGS);
  } else addShirt(body, shirt);
  const isLong = hasLongSleeves(look);
  // Short sleeves leave the arm visible, so they are added over bare arms; long ones replace the
  // arms. Without a sleeve colour the arms stay bare, even if a jacket is worn.
  if (sleeves === undefined || !isLong) addBareArms(body, skin);
  if (sleeves !== undefined && isLong) addJacketSleeves(body, look, sleeves);
  else if (sleeves !== undefined) addShortSleeves(body, sleeves);

  if (pants !== undefined && !shortPants) addTrousers(body, pants);
  else {
    addBareLegs(body, skin);
    addShorts(body, pants ?? BARE_LEGS);
  }
  if (shoes === undefined) addBareFeet(body, skin);
  else addShoes(body, shoes, isBright(shoes) ? 0xf2efe8 : darker(shoes, 0.35));

  addGear(body, look);
  return body.build();
}

/**
 * Sums the raw channel bytes, from 0 to 765, without weighting them. 0x808080 gives 384 and is
 * bright; 0x2c2f36 gives 44 + 47 + 54 = 145 and is not.
 */
const isBright = (color: number): boolean =>
  ((color >> 16) & 255) + ((color >> 8) & 255) + (color & 255) > 330;
