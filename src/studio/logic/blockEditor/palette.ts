import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import { plainLabel } from '#game/logic/language/blockDefinition.ts';
import type { Declaration, Fields } from '#game/logic/language/program.ts';

export type PaletteItem =
  | { kind: 'block'; type: string; fields?: Fields; extraState?: { ref: string } }
  | { kind: 'label'; text: string };

/** The block types, then the project's declarations, that match a category (empty for all) and a search text. */
export function logicPalette(
  declarations: ReadonlyMap<string, Declaration>,
  category: string,
  query: string,
): PaletteItem[] {
  const phrase = query.trim().toLowerCase();
  const matches = (type: string, label: string): boolean =>
    (!category || LOGIC.get(type)?.category === category) && label.toLowerCase().includes(phrase);
  const items: PaletteItem[] = [];
  for (const block of LOGIC.blocks.values()) {
    const { type, reference, palette } = block;
    if (reference || !matches(type, palette?.search ?? plainLabel(block))) continue;
    items.push({ kind: 'block', type, ...(palette?.fields && { fields: palette.fields }) });
  }
  for (const { id, type, name } of declarations.values()) {
    const label = name || (LOGIC.get(type)?.message0 ?? '');
    if (matches(type, label)) items.push({ kind: 'block', type, extraState: { ref: id } });
  }
  return items;
}
