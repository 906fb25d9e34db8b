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
import { SkinBuilder } from './skinBuilder.ts';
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
const THICK_SLEEVED = new Set(['jacket', 'hood', 'officerCoat']);

export const hasLongSleeves = ({ jacket, pieces = [] }: CharacterLook): boolean =>
  jacket !== undefined || pieces.some(({ name }) => LONG_SLEEVED.has(name));

/** Builds the skinned geometry of a character, including clothes and gear. */
export function dress(look: CharacterLook, traits: Traits): ReturnType<SkinBuilder['build']> {
  const { shirt, sleeves, pants, shortPants, shoes, gloves, pieces = [] } = look;
  const { skin, hair, eyes, style, beard, build } = traits;
  const wears = (names: ReadonlySet<string>): boolean => pieces.some(({ name }) => names.has(name));
  const body = new SkinBuilder(reshapeTo(BUILDS[build]));

  const isCovered = wears(COVERS_HEAD);
  addHead(body, { skin, brows: hair, eyes, ears: !isCovered && !hidesEars(style) });
  if (!isCovered) {
    addHair(body, style, hair, wears(HEADWEAR));
    addBeard(body, beard, hair);
  }
  addNeck(body, skin);
  addHands(body, gloves ?? skin);

  if (shirt === undefined) {
    addBareTrunk(body, skin);
    addWaistband(body, pants ?? BARE_LEGS);
  } else addShirt(body, shirt);
  const isLong = hasLongSleeves(look);
  if (sleeves === undefined || !isLong) addBareArms(body, skin);
  if (sleeves !== undefined && isLong) addLongSleeves(body, sleeves, wears(THICK_SLEEVED) ? 0.007 : 0);
  else if (sleeves !== undefined) addShortSleeves(body, sleeves);

  if (pants !== undefined && !shortPants) addTrousers(body, pants);
  else {
    addBareLegs(body, skin);
    addShorts(body, pants ?? BARE_LEGS);
  }
  if (shoes === undefined) addBareFeet(body, skin);
  else addShoes(body, shoes, isBright(shoes) ? 0xf2efe8 : darker(shoes, 0.35));

  for (const { name, color } of pieces) GEAR.get(name)?.(body, color);
  return body.build();
}

const isBright = (color: number): boolean =>
  ((color >> 16) & 255) + ((color >> 8) & 255) + (color & 255) > 330;
