// What the Spawn tool can place.
import { creatorAssets } from '#content/documents/creatorProps.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { BASE_SOURCE, type BrowserEntry, DEFAULT_CATEGORY } from '#game/sandbox/catalog/spawnEntry.ts';
import type { World } from '#game/world/world.ts';
import { TEMPLATE_PREFIX } from '../tools/snapping.ts';
import type { PrimitiveType } from '../tools/spawnObject.ts';
import { MARKER_COLOR } from '../viewport/viewportHelpers.ts';

/**
 * The size of an entry is optional; stripping undefined from it forces each primitive below to
 * state one.
 */
type Size = NonNullable<BrowserEntry['size']>;

/**
 * Keyed by PrimitiveType, so a new primitive type does not compile until it has a row here. The
 * order of the rows is the order in which the entries are listed.
 */
const PRIMITIVES: Readonly<Record<PrimitiveType, readonly [label: string, category: string, size: Size]>> = {
  block: ['Building block', 'Building', [3, 1, 3]],
  door: ['Hinged door', 'Doors', [1, 2.2, 0.15]],
  spawn: ['Spawn marker', 'Markers', [0.7, 1.8, 0.7]],
  point: ['Named point', 'Markers', [0.7, 0.2, 0.7]],
  zone: ['Named zone', 'Markers', [8, 3, 8]],
};

/**
 * The key serves as both id and content. Spreading false adds nothing, so only the Markers rows
 * get a color: 'point' carries MARKER_COLOR, while 'block' has no color key at all.
 */
const primitiveEntries = (): BrowserEntry[] =>
  Object.entries(PRIMITIVES).map(([id, [label, category, size]]) => ({
    id,
    label,
    category,
    size,
    kind: 'primitive',
    content: id,
    ...BASE_SOURCE,
    ...(category === 'Markers' && { color: MARKER_COLOR }),
  }));

/**
 * An asset without a package counts as base content. A package that is not installed as an assets
 * package, or that has an empty label, is shown by its id.
 */
function packSource(id: string | undefined) {
  if (id === undefined) return BASE_SOURCE;
  const pack = INSTALLED_PACKAGES.find((record) => record.type === 'assets' && record.id === id);
  return { source: id, sourceLabel: pack?.label || id };
}

const assetEntries = (): BrowserEntry[] =>
  creatorAssets().map(({ id, creator, package: pack }) => ({
    id,
    label: creator.label,
    category: creator.category ?? DEFAULT_CATEGORY,
    kind: 'asset',
    content: id,
    ...packSource(pack),
  }));

/**
 * The prefix on the id marks the entry as a template, which is what the spawn code looks for in
 * the chosen asset; `content` keeps the bare definition id. The owner stands in for both the
 * source and its label. Only definitions with a door component are taken, and a model is looked up
 * only when the definition names one.
 */
function doorTemplates({ objectDefinitions, objectModels }: World): BrowserEntry[] {
  const doors = objectDefinitions.list().filter(({ components }) => components.door);
  return doors.map(({ id, owner, label, size, color, asset, model }) => ({
    id: TEMPLATE_PREFIX + id,
    label,
    category: 'Doors',
    content: id,
    size,
    color,
    source: owner,
    sourceLabel: owner,
    previewAsset: asset,
    previewModel: model === undefined ? undefined : objectModels.get(model),
  }));
}

/** Door templates come from the running world's object definitions. */
export const libraryEntries = (world: World | undefined): BrowserEntry[] => [
  ...primitiveEntries(),
  ...assetEntries(),
  ...(world ? doorTemplates(world) : []),
];
