// Tooltips for slots that take the id of installed content: what belongs there, and what is installed.
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { ITEMS } from '#content/stock/items.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { fieldsOf } from '#core/plainData.ts';
import type { ContentKind } from '#game/logic/language/slots.ts';

const KINDS: Readonly<Record<ContentKind, { readonly hint: string; readonly stock: object }>> = {
  items: { hint: 'an item', stock: ITEMS },
  roles: { hint: 'a role, such as an NPC that you made', stock: {} },
  objects: { hint: 'an object', stock: BUILTIN_OBJECTS },
  vehicles: { hint: 'a vehicle or boat', stock: { ...VEHICLES, ...BOAT_TYPES } },
};

/** The ids that addons declare, then the stock ones. Only a world would install the addons, and this page has none. */
function installedIds(kind: ContentKind): string[] {
  const declared = INSTALLED_ADDONS.flatMap(({ provides }) => fieldsOf(provides)[kind] ?? []);
  return [...new Set([...declared, ...Object.keys(KINDS[kind].stock)].map(String))];
}

export const contentHint = (kind: ContentKind): string =>
  `Takes the ID of ${KINDS[kind].hint}, as text.\nInstalled: ${installedIds(kind).join(', ')}`;
