// The addons that a project's items come from. A page that has installed them knows; the shell, which runs no package
// code, is told.
import { ITEMS } from '#content/stock/items.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { fieldsOf, ownValue } from '#core/plainData.ts';
import { hasId } from '../definitions/vehicles/fieldChecks.ts';

/** Returns the id of the addon that an item comes from; empty for a stock item, undefined if it isn't installed. */
export type ItemOwner = (id: unknown) => string | undefined;

export const installedItemOwner: ItemOwner = (id) => {
  const owner = hasId(ITEMS, id) ? (PACKAGE_ROWS.items.owners.get(id) ?? '') : undefined;
  // An addon can't require a mode.
  return owner?.startsWith('mode.') ? undefined : owner;
};

/** The project with what `declaredItemOwner` reads. */
export function declareItemOwners<Project extends object>(project: Project, items: readonly string[]) {
  const owners = items.flatMap((id) => {
    const owner = installedItemOwner(id);
    return owner ? [[id, owner] as const] : [];
  });
  return { ...project, itemOwners: Object.fromEntries(owners) };
}

export function declaredItemOwner(project: unknown): ItemOwner {
  const owners = fieldsOf(fieldsOf(project).itemOwners);
  return (id) => {
    if (hasId(ITEMS, id)) return '';
    const owner = typeof id === 'string' ? ownValue(owners, id) : undefined;
    return typeof owner === 'string' ? owner : undefined;
  };
}
