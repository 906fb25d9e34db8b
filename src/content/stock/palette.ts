/** 0xRRGGBB: the shirt of a player whose mode names no colour. */
export const PALETTE: { readonly player: number } = { player: 0x2d4f5c };
