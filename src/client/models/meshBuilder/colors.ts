/** Item colours, 0xRRGGBB. Metals are lighter than real ones, because black shapes are unreadable in shadow. */
export const GUNMETAL = 0x4a5057;
export const BLACK = 0x363a40;
export const STEEL = 0x7b838a;
export const BRIGHT = 0xa9afb4;
export const BRASS = 0xc9a34a;
export const WOOD = 0x9c5f35;
export const WALNUT = 0x7a4c2f;
export const OLIVE = 0x6c6e4a;
export const SAND = 0xa28f68;
/** Bores, slots and other dark openings. */
export const HOLE = 0x0c0d0f;
export const GLASS = 0x3d6f8e;
export const SIGNAL_RED = 0xc8402f;

/** Maps each channel (0 to 255) of a colour. */
const mapChannels = (color: number, change: (channel: number) => number): number => {
  const channel = (shift: number) => Math.trunc(change((color >> shift) & 255)) << shift;
  return channel(16) | channel(8) | channel(0);
};

/** A colour darkened by a factor, in sRGB. */
export const shadeHex = (color: number, factor: number): number =>
  mapChannels(color, (channel) => channel * factor);

/** The highlight colour of worn, bevelled edges. */
export const lighter = (color: number, amount = 0.16): number =>
  mapChannels(color, (channel) => channel + (255 - channel) * amount);
