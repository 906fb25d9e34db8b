// Adds the content of packages and modes to the spawn catalogue. The catalogue outlives worlds, so content that a
// second world installs again is skipped.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import type { ObjectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { assemblyBounds } from '#content/documents/assemblyBounds.ts';
import type { ItemDefinition } from '#content/stock/items.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import { cloneData } from '#core/plainData.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import {
  isSpawnableItem,
  itemEntry,
  objectEntry,
  propEntry,
  roleEntry,
  topOfHitBoxes,
} from './contentEntries.ts';
import type { NewSpawnEntry, SpawnEntry, SpawnPreview, SpawnSource } from './spawnEntry.ts';
import { spawnRegistry } from './spawnRegistry.ts';

/** Fields that are copied into the entry. */
type Source = Partial<SpawnSource> & SpawnPreview;

interface VehicleRow {
  readonly kind: string;
  readonly name: string;
  readonly radius?: number;
  readonly hitBoxes?: readonly HitBox[];
  readonly model?: ObjectModelDefinition;
}

type RoleRow = Pick<RoleSpec, 'extends' | 'body' | 'label' | 'look' | 'outfit'>;

function registerOnce(entry: NewSpawnEntry): void {
  if (!spawnRegistry.entries.has(entry.id)) spawnRegistry.register(entry);
}

/** Registers a row of a content table; only items and props can be spawned. Throws for a duplicate. */
export function registerContentSpawn(
  kind: string,
  id: string,
  definition: object,
  source: Source = {},
): void {
  const entry = contentEntry(kind, id, definition);
  if (!entry) return;
  const { category, preview } = (definition as ItemDefinition | PropDefinition).spawnMenu ?? {};
  spawnRegistry.register({
    ...entry,
    ...(category && { category: String(category) }),
    ...(typeof preview === 'string' && { preview }),
    ...source,
  });
}

function contentEntry(kind: string, id: string, definition: object): NewSpawnEntry | undefined {
  if (kind === 'props') return propEntry(id, definition as PropDefinition);
  const item = definition as ItemDefinition;
  return kind === 'items' && isSpawnableItem(item) ? itemEntry(id, item) : undefined;
}

export function registerVehicleSpawn(id: string, definition: VehicleRow, source: Source = {}): void {
  const { name, radius, hitBoxes, model } = definition;
  const kind = definition.kind === 'boat' ? 'boat' : 'vehicle';
  registerOnce({
    id: `${kind}:${id}`,
    kind,
    content: id,
    label: name,
    category: 'Vehicles',
    radius: radius || 3,
    height: hitBoxes?.length ? topOfHitBoxes(hitBoxes) : 1.5,
    ...(model && { previewModel: cloneData(model) }),
    ...source,
  });
}

export function registerObjectSpawn(id: string, definition: AuthoredObject, source: Source = {}): void {
  registerOnce({ ...objectEntry(id, definition), ...source });
}

export function registerAssemblySpawn(id: string, assembly: AssemblyDefinition, source: Source = {}): void {
  const { min, max, size } = assemblyBounds(assembly);
  const reach = (axis: 0 | 2): number => Math.max(Math.abs(min[axis]), Math.abs(max[axis]));
  registerOnce({
    id: `assembly:${id}`,
    kind: 'assembly',
    content: id,
    label: assembly.label,
    category: 'Assemblies',
    radius: Math.hypot(reach(0), reach(2)),
    height: size[1],
    previewAssembly: cloneData(assembly),
    ...source,
  });
}

/** What the role declares, over the looks of the role that it extends if that is already in the catalogue. */
function rolePreview({ body, look, outfit }: RoleRow, parent: SpawnEntry | undefined): SpawnPreview {
  const { previewBody, previewLook } = parent ?? {};
  return {
    previewLook: { ...previewLook, ...cloneData({ ...look, ...(outfit && { outfit }) }) },
    ...(previewBody && body === undefined && { previewBody }),
  };
}

export function registerRoleSpawn(
  id: string,
  spec: RoleRow,
  fields: Source & Partial<Pick<SpawnEntry, 'radius' | 'height'>> = {},
): void {
  registerOnce({
    ...roleEntry(id, spec.label || roleLabel(id)),
    ...rolePreview(spec, spawnRegistry.get(`npc:${spec.extends}`)),
    ...fields,
  });
}

/** "gun-vendor" becomes "Gun Vendor". */
const roleLabel = (id: string): string =>
  id.replace(/(^|[. -])([a-z])/g, (_, separator, letter) => `${separator && ' '}${letter.toUpperCase()}`);

/** Registers a mode's role under its short id, or prefixed with the mode id if that is taken. */
export function registerModeRoleSpawn(
  mode: string,
  role: string,
  spec: RoleRow & Partial<Pick<SpawnSource, 'sourceLabel'>>,
): void {
  const entry = roleEntry(role, String(spec.label || role));
  const taken = spawnRegistry.get(entry.id);
  // The modes were loaded again.
  if (taken?.modeRole?.mode === mode) return;
  const parent = spawnRegistry.get(`npc:${mode}.${spec.extends}`) ?? spawnRegistry.get(`npc:${spec.extends}`);
  registerOnce({
    ...entry,
    id: taken ? `npc:${mode}.${role}` : entry.id,
    modeRole: { mode, role },
    source: `mode.${mode}`,
    sourceLabel: spec.sourceLabel || mode,
    ...rolePreview(spec, parent),
  });
}
