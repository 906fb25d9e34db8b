// Slots that take the id of installed content: tooltips that list what is installed, and the ids that aren't.
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { declaredIds } from '#content/packages/installedAddons.ts';
import { type LogicScript, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { ITEMS } from '#content/stock/items.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { fieldsOf } from '#core/plainData.ts';
import { LOGIC } from '#game/logic/blocks/catalogue.ts';
import type { ContentKind } from '#game/logic/language/slots.ts';

const KINDS: Readonly<Record<ContentKind, { readonly hint: string; readonly stock: object }>> = {
  items: { hint: 'an item', stock: ITEMS },
  roles: { hint: 'a role, such as an NPC that you made', stock: {} },
  objects: { hint: 'an object', stock: BUILTIN_OBJECTS },
  vehicles: { hint: 'a vehicle or boat', stock: { ...VEHICLES, ...BOAT_TYPES } },
};

/** The ids that addons declare, then the stock ones. */
const installedIds = (kind: ContentKind): string[] => [
  ...new Set([...declaredIds(kind), ...Object.keys(KINDS[kind].stock)]),
];

export const contentHint = (kind: ContentKind): string =>
  `Takes the ID of ${KINDS[kind].hint}, as text.\nInstalled: ${installedIds(kind).join(', ')}`;

/** The ids in text blocks of these scripts that belong to nothing installed. */
export function missingIds(scripts: readonly LogicScript[]): string[] {
  const missing = savedBlocks(scripts).flatMap(({ type, inputs }) =>
    (LOGIC.get(type)?.args0 ?? []).flatMap(({ name, content }) => {
      const plugged = fieldsOf(fieldsOf(fieldsOf(inputs)[name]).block);
      if (!content || plugged.type !== 'zb_text') return [];
      const id = String(fieldsOf(plugged.fields).VALUE);
      return installedIds(content).includes(id) ? [] : [id];
    }),
  );
  return [...new Set(missing)];
}
