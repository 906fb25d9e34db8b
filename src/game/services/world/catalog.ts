import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { ASSET_FILES } from '#content/packages/assetTable.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { cloneData } from '#core/plainData.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import type { World } from '#game/world/world.ts';
import type { ControlKind } from '#simulation/controls/controlDefinitions.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import type { ServiceContext } from '../serviceContext.ts';

const KINDS = [
  'items',
  'props',
  'outfits',
  'vehicles',
  'models',
  'weaponModels',
  'assets',
  'roles',
  'bodies',
  'inputs',
  'movement',
  'cameras',
  'vehicleControllers',
] as const;
export type CatalogKind = (typeof KINDS)[number];

interface CatalogRow {
  readonly id: string;
  readonly label: string;
  readonly kind?: string;
}

/** Lookup of the content installed in the world. All results are copies. */
export interface CatalogServices {
  kinds(): CatalogKind[];
  has(kind: CatalogKind, id: string): boolean;
  get(kind: CatalogKind, id: string): ScriptValue;
  /** The second `kind` filters by the entries' own kind, such as "gun" among the items. */
  list(kind: CatalogKind, options?: { readonly kind?: string }): CatalogRow[];
}

interface CatalogSource {
  ids(): readonly string[];
  get(id: string): unknown;
}

export function catalogServices({ world, active }: ServiceContext): CatalogServices {
  const sources = catalogSources(world);
  const sourceOf = (kind: string): CatalogSource => {
    active();
    const found = sources.get(kind);
    if (found) return found;
    throw new Error(`Unknown catalog "${kind}". Choose: ${KINDS.join(', ')}`);
  };
  return Object.freeze<CatalogServices>({
    kinds() {
      active();
      return [...KINDS];
    },
    has: (kind, id) => sourceOf(kind).ids().includes(id),
    get(kind, id) {
      const { ids, get } = sourceOf(kind);
      if (ids().includes(id)) return get(id);
      throw new Error(
        `Unknown ${kind} id: ${id}. Use game.catalog.list('${kind}') to discover installed IDs.`,
      );
    },
    list(kind, { kind: wanted } = {}) {
      const { ids, get } = sourceOf(kind);
      const rows = ids().map((id) => rowOf(id, get(id)));
      return wanted == null ? rows : rows.filter((row) => row.kind === wanted);
    },
  });
}

function rowOf(id: string, entry: unknown): CatalogRow {
  const { label, name, kind } = (entry ?? {}) as { label?: string; name?: string; kind?: string };
  return { id, label: label ?? name ?? id, ...(kind !== undefined && { kind }) };
}

function catalogSources(world: World): ReadonlyMap<string, CatalogSource> {
  const controls = (kind: ControlKind): CatalogSource => ({
    ids: () => world.packages.controls.list(kind).map(({ id }) => id),
    get: (id) => cloneData(world.packages.controls.describe(kind, id)),
  });
  const table = (kind: keyof typeof PACKAGE_ROWS): CatalogSource => ({
    ids: () => PACKAGE_ROWS[kind].list(),
    get: (id) => PACKAGE_ROWS[kind].get(id),
  });
  const sources: Readonly<Record<CatalogKind, CatalogSource>> = {
    items: table('items'),
    props: table('props'),
    outfits: table('outfits'),
    vehicles: {
      ids: () => world.vehicleDefinitions.list().sort(),
      get: (id) => world.vehicleDefinitions.get(id),
    },
    models: {
      ids: () => Object.keys(CHARACTER_MODELS).sort(),
      get: (id) => cloneData(CHARACTER_MODELS[id]),
    },
    weaponModels: table('weaponModels'),
    assets: { ids: () => Object.keys(ASSET_FILES).sort(), get: (id) => cloneData(ASSET_FILES[id]) },
    roles: {
      ids: () => world.packages.roles.list(),
      get: (id) => summaryOf(world.packages.roles.resolve(id)),
    },
    bodies: {
      ids: () => world.packages.bodies.list(),
      get: (id) => cloneData(world.packages.bodies.get(id)),
    },
    inputs: controls('inputs'),
    movement: controls('movement'),
    cameras: controls('cameras'),
    vehicleControllers: controls('vehicles'),
  };
  return new Map(Object.entries(sources));
}

function summaryOf(role: ResolvedRole | undefined): object | undefined {
  if (!role) return undefined;
  const { id, label, short, about, body, faction, chain, abilities, loadout = [], supplies } = role;
  return cloneData({ id, label, short, about, body, faction, chain, abilities, loadout, supplies });
}
