/** The built-in kinds of damage. Modes and packages may deal others. */
export type StockDamageKind = 'bullet' | 'explosion' | 'melee' | 'thrown' | 'crush' | 'other';
