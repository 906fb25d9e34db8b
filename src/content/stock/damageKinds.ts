/** The built-in kinds of damage. Modes and packages may deal others. */
export const DAMAGE_KINDS = Object.freeze([
  'bullet',
  'explosion',
  'melee',
  'thrown',
  'crush',
  'other',
] as const);

export type StockDamageKind = (typeof DAMAGE_KINDS)[number];
