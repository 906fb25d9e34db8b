import { checkFieldTypes, checkSpelling, PROP_RULES } from '#content/definitions/items/fieldRules.ts';
import { type CheckedRow, packageItem } from '#content/definitions/items/packageItem.ts';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { ASSET_FILES, type AssetFile } from '#content/packages/assetTable.ts';
import { reportContentIssue } from '#content/packages/installedPackages.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { cloneData, freezeData, isRecord } from '#core/plainData.ts';
import { registerContentSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import type { PackageScope } from '../packageScope.ts';

type TableKind = keyof typeof PACKAGE_ROWS;

/** A global content table that packages add rows to. */
interface ContentTable {
  /** Adds a row permanently; returns its id. */
  add(id: string, row: object): string;
  /** All row ids, sorted alphabetically. */
  list(): string[];
  /** A copy of the row. */
  get(id: string): unknown;
  has(id: string): boolean;
}

export interface ContentApi extends Readonly<Record<TableKind, ContentTable>> {
  /** The installed asset files, such as models. */
  readonly assets: {
    get(id: string): AssetFile | undefined;
    has(id: string): boolean;
    list(): string[];
  };
}

export function createContentApi(scope: PackageScope): ContentApi {
  return freezeData<ContentApi>({
    items: contentTable(scope, 'items'),
    props: contentTable(scope, 'props'),
    outfits: contentTable(scope, 'outfits'),
    weaponModels: contentTable(scope, 'weaponModels'),
    assets: {
      get: (id) => freezeData(cloneData(ASSET_FILES[id])),
      has: (id) => ASSET_FILES[id] !== undefined,
      list: () => Object.keys(ASSET_FILES),
    },
  });
}

function contentTable(scope: PackageScope, kind: TableKind): ContentTable {
  const { host, id: owner, spawnSource } = scope;
  const table = PACKAGE_ROWS[kind];
  return {
    add(id, row) {
      if (kind === 'weaponModels' && !String(id).startsWith(`${owner}.`)) {
        throw new Error('Weapon model IDs must begin with the package ID and a dot');
      }
      const { row: checked, hints } = checkedRow(scope, kind, id, row);
      host.claim(owner, kind, id);
      const undo = table.add(owner, id, checked);
      if (undo) {
        host.undoable(undo);
        registerContentSpawn(kind, id, table.stored(id), spawnSource);
        hints.forEach(reportContentIssue);
      }
      return id;
    },
    list: () => table.list(),
    get: (id) => table.get(id),
    has: (id) => table.has(id),
  };
}

function checkedRow({ provides }: PackageScope, kind: TableKind, id: string, row: unknown): CheckedRow {
  if (kind === 'weaponModels') return { row: weaponModelDefinition(row), hints: [] };
  // Validate now: some rows are only read much later, when they are worn or looked up.
  if (kind === 'outfits' && Array.isArray(row)) return { row, hints: [] };
  if (kind === 'outfits' || !isRecord(row)) throw new Error(`${kind} "${id}" needs a definition`);
  if (kind === 'items') return packageItem(id, row, [provides?.items ?? []].flat());
  const hints = checkSpelling(`props "${id}"`, row, PROP_RULES);
  checkFieldTypes(`props "${id}"`, row, PROP_RULES);
  return { row, hints };
}
