import type { AuthoredGun, AuthoredItem } from '#content/definitions/items/authoredItem.ts';
import { checkSpelling, completeFields, PROP_RULES } from '#content/definitions/items/fieldRules.ts';
import { type CheckedRow, packageItem } from '#content/definitions/items/packageItem.ts';
import { type AuthoredWeaponModel, weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { ASSET_FILES, type AssetFile } from '#content/packages/assetTable.ts';
import { missingFileProblem } from '#content/packages/installedPackages.ts';
import { reportMistake } from '#content/packages/reportMistake.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import type { ITEMS } from '#content/stock/items.ts';
import type { OUTFITS, Outfit } from '#content/stock/outfits.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import type { PROPS, PropDefinition } from '#content/stock/props.ts';
import type { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { allFields, cloneData, freezeData, isRecord } from '#core/plainData.ts';
import { registerContentSpawn } from '#game/sandbox/catalog/registerSpawns.ts';
import type { PackageScope } from '../packageScope.ts';

type TableKind = keyof typeof PACKAGE_ROWS;

/** A copy of a gun can be changed and added as another one. */
type Copy<Row> = Row extends GunDefinition ? AuthoredGun : Row;
type RowOf<Rows, Id extends string> = Copy<Rows[Id & keyof Rows]>;

/** A global content table that packages add rows to. */
interface ContentTable<Rows extends object, Authored> {
  /** Adds a row permanently; returns its id. */
  add(id: string, row: Authored): string;
  /** All row ids, sorted alphabetically. */
  list(): string[];
  /** A copy of the row. */
  get<Id extends string>(id: Id): RowOf<Rows, Id> | undefined;
  has(id: string): boolean;
}

export interface ContentApi {
  readonly items: ContentTable<typeof ITEMS, AuthoredItem>;
  readonly props: ContentTable<typeof PROPS, PropDefinition>;
  readonly outfits: ContentTable<typeof OUTFITS, Outfit>;
  readonly weaponModels: ContentTable<typeof WEAPON_MODELS, AuthoredWeaponModel>;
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

function contentTable<Rows extends object, Authored>(
  scope: PackageScope,
  kind: TableKind,
): ContentTable<Rows, Authored> {
  const { host, id: owner, spawnSource } = scope;
  const table = PACKAGE_ROWS[kind];
  return {
    add(id, row) {
      if (kind === 'weaponModels' && !String(id).startsWith(`${owner}.`)) {
        throw new Error('Weapon model IDs must begin with the package ID and a dot');
      }
      const { row: checked, hints } = checkedRow(scope, kind, id, row);
      if (host.owns(owner, kind, id)) {
        reportMistake(`${kind} "${id}" is added twice. Only the first one counts`);
      }
      host.claim(owner, kind, id);
      const undo = table.add(owner, id, checked);
      if (undo) {
        host.undoable(undo);
        registerContentSpawn(kind, id, table.stored(id), spawnSource);
        hints.forEach(reportMistake);
      }
      return id;
    },
    list: () => table.list(),
    get: <Id extends string>(id: Id) => table.get(id) as RowOf<Rows, Id> | undefined,
    has: (id) => table.has(id),
  };
}

function checkedRow({ provides }: PackageScope, kind: TableKind, id: string, row: unknown): CheckedRow {
  if (kind === 'weaponModels') {
    const model = weaponModelDefinition(row);
    const problem = missingFileProblem(model.url);
    return { row: model, hints: problem ? [`${kind} "${id}": ${problem}`] : [] };
  }
  // Validate now: some rows are only read much later, when they are worn or looked up.
  if (kind === 'outfits' && Array.isArray(row)) return { row, hints: [] };
  if (kind === 'outfits' || !isRecord(row)) throw new Error(`${kind} "${id}" needs a definition`);
  if (kind === 'items') return packageItem(id, allFields(row), [provides?.items ?? []].flat());
  const hints = checkSpelling(`props "${id}"`, row, PROP_RULES);
  return { row: completeFields(`props "${id}"`, row, PROP_RULES, hints), hints };
}
