/**
 * What items are made of, 0xRRGGBB. Metals are lighter than the real ones: what is black in the shade of a street has no
 * shape any more.
 */
export const GUNMETAL = 0x4a5057;
export const BLACK = 0x363a40;
export const STEEL = 0x7b838a;
export const BRIGHT = 0xa9afb4;
export const BRASS = 0xc9a34a;
export const WOOD = 0x9c5f35;
export const WALNUT = 0x7a4c2f;
export const OLIVE = 0x6c6e4a;
export const SAND = 0xa28f68;
/** Bores, slots and whatever else is dark inside. */
export const HOLE = 0x0c0d0f;
export const GLASS = 0x3d6f8e;
export const SIGNAL_RED = 0xc8402f;

/** A colour with each of its channels, 0 to 255, changed. */
const changed = (color: number, change: (channel: number) => number): number => {
  const channel = (shift: number) => Math.trunc(change((color >> shift) & 255)) << shift;
  return channel(16) | channel(8) | channel(0);
};

/** A colour darkened by a factor. */
export const shadeHex = (color: number, factor: number): number =>
  changed(color, (channel) => channel * factor);

/** What the edges of a piece look like: worn, and turned to the light. */
export const lighter = (color: number, share = 0.16): number =>
  changed(color, (channel) => channel + (255 - channel) * share);
