/** 0xRRGGBB: the default shirt colour of a player. */
export const PALETTE: { readonly player: number } = { player: 0x2d4f5c };

/** The shirt of a character that has no team colour, 0xRRGGBB. */
export const DEFAULT_SHIRT_COLOR = 0x6c7d8a;
