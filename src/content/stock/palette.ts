/** 0xRRGGBB: the default shirt colour of a player. */
export const PALETTE: { readonly player: number } = { player: 0x2d4f5c };
