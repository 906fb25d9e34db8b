/** Identifies an inventory. Ids are compared strictly: 7 is not "7". */
export type InventoryTarget =
  | { readonly kind: 'self' }
  /** A corpse, by its own id or that of the dead character. */
  | { readonly kind: 'body'; readonly id: string | number }
  | { readonly kind: 'pickup'; readonly id: string | number };
