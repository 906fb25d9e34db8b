import { ITEMS } from '#content/stock/items.ts';

/** What the class of a mode says about items. */
export interface ItemRules {
  /** False: none at all; a list: only these. */
  readonly allowAttachments?: boolean | readonly string[];
  /** The restricted items that it has. */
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
