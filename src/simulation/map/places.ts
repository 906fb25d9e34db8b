// Location and requirement queries for modes, on any map.
import type { V } from '#core/vector.ts';
import type { BuiltMap, MapPlaces, ObjectiveSite } from './builtMap.ts';
import type { MapDefinition, MapObjective } from './mapDefinition.ts';
import type { Anchor, MapRecord } from './mapRecord.ts';

/** Completes a freshly built map with its definition and its places. */
export function addPlaces(map: MapRecord, def: MapDefinition): BuiltMap {
  const present = new Set(map.layout.blocks.map(({ name }) => name));
  const places = (name: string): readonly Anchor[] => map.anchors.get(name) ?? [];
  const districtsTagged = (tag: string): string[] => {
    const tagged = Object.values(def.blocks ?? {}).filter(
      ({ name, tags }) => name !== 'sea' && present.has(name) && tags?.includes(tag),
    );
    return [...new Set(tagged.map(({ name }) => name))];
  };
  const tagged = (tag: string): Anchor[] => districtsTagged(tag).flatMap(places);
  const has = (need: string): boolean => {
    if (need === 'bases') return built.bases.length >= 2;
    if (need.startsWith('tag:')) return tagged(need.slice('tag:'.length)).length > 0;
    const member: unknown = Object.hasOwn(built, need) ? built[need as keyof BuiltMap] : undefined;
    return (Array.isArray(member) ? member : places(need)).length > 0;
  };

  const added: MapPlaces & Pick<BuiltMap, 'def'> = {
    def,
    districts: [...present],
    places,
    districtsTagged,
    tagged,
    bases: (def.bases ?? []).filter(({ districts }) => districts.some((name) => present.has(name))),
    startSpot: () => places(def.start ?? '')[0] ?? map.interest[0] ?? map.spawnPoints[0],
    objectiveSites: (def.objectives ?? []).flatMap((objective) => siteOf(map, objective) ?? []),
    has,
    // A mode may name a single need without a list.
    missing: (needs = []) => [needs].flat().filter((need) => !has(need)),
  };
  const built = Object.assign(map, added);
  return built;
}

/** The objective snapped to the nearest spawn point; undefined if the map lacks its block. */
function siteOf({ layout, spawnPoints }: MapRecord, objective: MapObjective): ObjectiveSite | undefined {
  const [bi, bj] = objective.block ?? [];
  const block =
    objective.block && layout.blocks.find((candidate) => candidate.bi === bi && candidate.bj === bj);
  const target = objective.pos ?? (block && { x: block.cx, z: block.cz });
  if (!target) return undefined;
  let nearest: V | undefined;
  let minDistance = Infinity;
  for (const spawn of spawnPoints) {
    const distance = (spawn.x - target.x) ** 2 + (spawn.z - target.z) ** 2;
    if (distance >= minDistance) continue;
    minDistance = distance;
    nearest = spawn;
  }
  return nearest && { ...objective, pos: nearest.clone() };
}
