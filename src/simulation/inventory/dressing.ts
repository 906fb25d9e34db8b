// Generates the clothing of an outfit, and derives a model's look from what is worn.
import { INVENTORY } from '#content/stock/inventory.ts';
import type { WornColor } from '#content/stock/items/itemDefinition.ts';
import { OUTFITS, type Outfit } from '#content/stock/outfits.ts';
import { DEFAULT_SHIRT_COLOR } from '#content/stock/palette.ts';
import { type ItemInstance, makeItem } from './item.ts';
import type { Holdings } from './places.ts';

/** Scales every channel of a 0xRRGGBB colour. */
export const darken = (color: number, k: number): number =>
  (Math.trunc(((color >> 16) & 255) * k) << 16) |
  (Math.trunc(((color >> 8) & 255) * k) << 8) |
  Math.trunc((color & 255) * k);

/** Creates an outfit's items, resolving random choices and team colours. */
export function rollOutfit(
  outfit: Outfit | undefined,
  rng: () => number,
  teamColor = DEFAULT_SHIRT_COLOR,
): ItemInstance[] {
  const oneOf = <Value>(values: readonly Value[]): Value =>
    values[Math.floor(rng() * values.length)] as Value;
  const settle = (color: WornColor | undefined): number | undefined => {
    if (color === 'team') return teamColor;
    if (color === 'team-dark') return darken(teamColor, 0.55);
    return color === 'random' ? oneOf(OUTFITS.colors) : color;
  };
  const items: ItemInstance[] = [];
  for (const entry of outfit ?? []) {
    if (typeof entry === 'string') {
      items.push(makeItem(entry));
      continue;
    }
    if ('chance' in entry && entry.chance !== undefined && rng() > entry.chance) continue;
    const id = 'pick' in entry ? oneOf(entry.pick) : entry.id;
    const pieces = 'pieces' in entry ? entry.pieces : undefined;
    items.push(makeItem(id, { color: settle(entry.color), pieces }));
  }
  for (const item of items) {
    const color = clothingLook(item)?.color;
    if (typeof color === 'string') item.color ??= settle(color);
  }
  return items;
}

const clothingLook = ({ def }: ItemInstance) => (def.kind === 'clothing' ? def.look : undefined);

interface WornPiece {
  readonly name: string;
  /** 0xRRGGBB. */
  readonly color: number | undefined;
}

/** Colours are 0xRRGGBB; undefined shows the body's own colour. */
export interface WornLook {
  readonly shirt: number | undefined;
  readonly sleeves: number | undefined;
  readonly jacket: number | undefined;
  readonly pants: number | undefined;
  readonly shortPants: boolean;
  readonly shoes: number | undefined;
  readonly gloves: number | undefined;
  readonly pieces: readonly WornPiece[];
}

/** Returns `base` extended with the look of the worn clothes. */
export function wornLook<Base extends object>(
  { slots }: Pick<Holdings, 'slots'>,
  base: Base,
): Base & WornLook {
  const pieces: WornPiece[] = [];
  for (const name of INVENTORY.slots) {
    const item = slots[name];
    if (!item) continue;
    const color = tint(item);
    for (const piece of clothingLook(item)?.pieces ?? []) pieces.push({ name: piece, color });
    for (const piece of item.pieces ?? []) pieces.push({ name: piece, color });
  }
  const shirt = tint(slots.shirt);
  const jacket = tint(slots.jacket);
  return {
    ...base,
    shirt,
    sleeves: jacket ?? shirt,
    jacket,
    pants: tint(slots.pants),
    shortPants: (slots.pants && clothingLook(slots.pants)?.short) ?? false,
    shoes: tint(slots.shoes),
    gloves: tint(slots.gloves),
    pieces,
  };
}

function tint(item: ItemInstance | undefined): number | undefined {
  const color = item && (item.color ?? clothingLook(item)?.color);
  // Clothes that belong to no outfit, such as those from the spawn menu, have no team.
  if (color === 'team-dark') return darken(DEFAULT_SHIRT_COLOR, 0.55);
  return typeof color === 'number' ? color : undefined;
}
