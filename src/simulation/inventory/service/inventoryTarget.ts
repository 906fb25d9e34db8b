/** Whose inventory is meant. Ids are compared exactly: the number 7 is not the text "7". */
export type InventoryTarget =
  | { readonly kind: 'self' }
  /** The remains of somebody, by their id or by that of the dead. */
  | { readonly kind: 'body'; readonly id: string | number }
  | { readonly kind: 'pickup'; readonly id: string | number };
