// What checks of outside values ask most often.

/** A finite number from lo to hi, both ends allowed. */
export const isWithin = (value: unknown, lo: number, hi: number): value is number =>
  typeof value === 'number' && value >= lo && value <= hi;

/** A whole 0xRRGGBB number. */
export const isColor = (value: unknown): value is number =>
  Number.isInteger(value) && isWithin(value, 0, 0xffffff);
