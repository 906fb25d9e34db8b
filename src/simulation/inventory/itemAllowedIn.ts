import { ITEMS } from '#content/stock/items.ts';

/** A mode class's item restrictions. */
export interface ItemRules {
  /** False allows none; a list allows only those ids. */
  readonly allowAttachments?: boolean | readonly string[];
  /** The restricted items that the mode allows. */
  readonly allowItems?: readonly string[];
}

export function itemAllowedIn(mode: ItemRules | undefined, id: string): boolean {
  const def = ITEMS[id];
  if (!def) return false;
  const { allowAttachments = true, allowItems } = mode ?? {};
  if (def.kind === 'attachment') {
    if (Array.isArray(allowAttachments) && !allowAttachments.includes(id)) return false;
    if (allowAttachments === false) return false;
  }
  return !def.restricted || (allowItems?.includes(id) ?? false);
}
