import { isRecord } from '#core/plainData.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { V } from '#core/vector.ts';
import { checkMapOutline } from './checkMapOutline.ts';
import { documentKit } from './document/documentKit.ts';
import { type Footprint, type Items, itemsOf, type MapOutline, type Spot } from './mapOutline.ts';
import type { Anchor, MapRecord } from './mapRecord.ts';

type Indexes = 'solidIndex' | 'colliderIndex' | 'platformIndex';
type IndexQueries = 'solidsAt' | 'collidersAt' | 'platformsAt';

/** Checks what the builder of the map `id` has returned, and completes it in place. Throws on the first problem. */
export function completeMap(id: string, map: unknown): MapRecord {
  bindMethods(map);
  checkMapOutline(id, map);
  const anchors = map.anchors instanceof Map ? map.anchors : Object.entries(map.anchors);
  const converted = {
    ...indexesOf(map),
    spawnPoints: map.spawnPoints.map(toAnchor),
    interest: map.interest.map(toAnchor),
    anchors: new Map([...anchors].map(([name, spots]) => [name, spots.map(toAnchor)])),
  };
  const { bounds, heightAt, ocean } = map;
  const isSea = (x: number, z: number): boolean => ocean !== false && heightAt(x, z) < 0;
  const defaults: Omit<MapRecord, 'heightAt' | 'bounds' | 'layout' | keyof typeof converted> = {
    nearestLand: (x, z) => (isSea(x, z) ? converted.spawnPoints[0] : undefined),
    regionAt: (x, z) => (isSea(x, z) ? 'sea' : 'world'),
    boatSpots: [],
    boatColliders: [],
    lamps: [],
    benches: [],
    chunks: [],
    center: { x: (bounds.minX + bounds.maxX) / 2, z: (bounds.minZ + bounds.maxZ) / 2 },
    stats: { solids: 0, colliders: 0, platforms: 0, models: 0, tris: 0, meshes: 0, modelFiles: 0 },
  };
  const fields = map as object as Record<string, unknown>;
  for (const [name, value] of Object.entries(defaults)) fields[name] ??= value;
  return Object.assign(map as MapOutline & typeof defaults, converted);
}

/** The game also calls them apart from the map. */
function bindMethods(map: unknown): void {
  if (!isRecord(map)) return;
  const fields = map as Record<string, unknown>;
  for (const name of ['heightAt', 'waterHeightAt', 'nearestLand', 'regionAt']) {
    const method = fields[name];
    if (typeof method === 'function') fields[name] = method.bind(map);
  }
}

/** A `V` stays the same one, since it may stand in several lists. */
const toAnchor = (spot: Spot): Anchor => (spot instanceof V ? spot : Object.assign(new V(), spot));

function indexesOf(map: MapOutline): Pick<MapRecord, Indexes | IndexQueries> {
  const kit = documentKit(undefined, map);
  const solidIndex = indexOf(map.solidIndex, kit.solidIndex, ({ rect, minY, maxY, effect, ...rest }) => {
    Object.assign(kit.solid(...boxOf(rect), minY, maxY, effect), rest);
  });
  const colliderIndex = indexOf(map.colliderIndex, kit.colliderIndex, ({ x, z, r, top, effect }) => {
    kit.circle(x, z, r, top, effect);
  });
  const platformIndex = indexOf(map.platformIndex, kit.platformIndex, ({ rect, top }) => {
    kit.platform(...boxOf(rect), top);
  });
  return {
    solidIndex,
    colliderIndex,
    platformIndex,
    solidsAt: (x, z) => solidIndex.at(x, z),
    collidersAt: (x, z) => colliderIndex.at(x, z),
    platformsAt: (x, z) => platformIndex.at(x, z),
  };
}

const boxOf = ({ cx, cz, ux, uz, halfLen, halfWid }: Footprint['rect']) =>
  [cx, cz, 2 * halfWid, 2 * halfLen, Math.atan2(ux, uz)] as const;

/** The game's own kind of index: the given one, or `index` once `add` has added each given item to it. */
function indexOf<Given, Item>(
  given: Items<Given> | undefined,
  index: SpatialHash<Item>,
  add: (item: Given) => void,
): SpatialHash<Item> {
  if (given instanceof SpatialHash) return given;
  for (const item of itemsOf(given)) add(item as Given);
  return index;
}
