import { ammoDefinition, weaponDefinition } from '#content/definitions/weapons/weaponDefinition.ts';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { ASSET_FILES, type AssetFile } from '#content/packages/assetTable.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { assert, isNumberList } from '#core/checks.ts';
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

function contentTable({ host, id: owner, spawnSource }: PackageScope, kind: TableKind): ContentTable {
  const table = PACKAGE_ROWS[kind];
  return {
    add(id, row) {
      if (kind === 'weaponModels' && !String(id).startsWith(`${owner}.`)) {
        throw new Error('Weapon model IDs must begin with the package ID and a dot');
      }
      const checked = checkedRow(kind, id, row);
      host.claim(owner, kind, id);
      const undo = table.add(owner, id, checked);
      if (undo) {
        host.undoable(undo);
        registerContentSpawn(kind, id, table.stored(id), spawnSource);
      }
      return id;
    },
    list: () => table.list(),
    get: (id) => table.get(id),
    has: (id) => table.has(id),
  };
}

function checkedRow(kind: TableKind, id: string, row: unknown): object {
  if (kind === 'weaponModels') return weaponModelDefinition(row);
  // Validate now: some rows are only read much later, when they are worn or looked up.
  const isRow = kind === 'outfits' ? Array.isArray(row) : isRecord(row);
  if (!isRow) throw new Error(`${kind} "${id}" needs a definition`);
  const { kind: itemKind } = row as { readonly kind?: unknown };
  if (kind === 'items' && itemKind === 'gun') return weaponDefinition(row);
  if (kind === 'items' && itemKind === 'ammo') return ammoDefinition(row);
  if (kind === 'items') checkItem(id, row as Readonly<Record<string, unknown>>);
  return row as object;
}

/** Every attachment is tested against the slots of every item, so a malformed one would break other packages. */
function checkItem(id: string, { size, grids, inserts }: Readonly<Record<string, unknown>>): void {
  const isGridSize = (value: unknown): boolean => isNumberList(value, 2, 0);
  const isSlot = (slot: unknown): boolean =>
    isRecord(slot) && typeof slot.id === 'string' && typeof slot.accepts === 'string';
  const isListOf = (value: unknown, test: (entry: unknown) => boolean): boolean =>
    value === undefined || value === null || (Array.isArray(value) && value.every(test));
  assert(size === undefined || isGridSize(size), `items "${id}" needs a size of [width, height]`);
  assert(isListOf(grids, isGridSize), `items "${id}" needs grids of [width, height]`);
  assert(isListOf(inserts, isSlot), `items "${id}" needs inserts with an id and what they accept`);
}
