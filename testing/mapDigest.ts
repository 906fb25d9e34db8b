// A compact digest of a built map and its navigation grids, to compare the builds of two hosts.
import { V } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';

/** What the digest needs from a world. */
interface DigestedWorld {
  readonly map: BuiltMap;
  readonly nav: { readonly blocked: Iterable<number> };
  readonly tankNav: { readonly blocked: Iterable<number> };
  rayStatic(origin: V, direction: V, range: number): { t: number; effect: string } | undefined;
}

/** Probe rays are cast at head height from the first spawn points. */
const PROBED_SPAWNS = 16;
const DIRECTIONS = 8;
const PROBE_HEIGHT = 1.3;
const PROBE_RANGE = 50;

export function mapDigest(world: DigestedWorld) {
  const { def, bounds, stats, spawnPoints, anchors } = world.map;
  const { models, solids, colliders, platforms, tris, modelFiles } = stats;
  const point = ({ x, y, z }: V): number[] => [x, y, z];
  return {
    map: def.id,
    bounds,
    models,
    solids,
    colliders,
    platforms,
    tris,
    modelFiles,
    spawns: hashOf(spawnPoints.flatMap(point)),
    anchors: hashOf(Array.from(anchors, ([name, spots]) => [name, ...spots.flatMap(point)]).flat()),
    nav: hashOf(world.nav.blocked),
    tankNav: hashOf(world.tankNav.blocked),
    rays: spawnPoints.slice(0, PROBED_SPAWNS).flatMap((spawn) => probeRays(world, spawn)),
  };
}

/** The hit distance and surface in each direction; an empty entry for a miss. */
function probeRays(world: DigestedWorld, { x, y, z }: V): (readonly [] | readonly [number, string])[] {
  return Array.from({ length: DIRECTIONS }, (_, step) => {
    const angle = (step * 2 * Math.PI) / DIRECTIONS;
    const direction = new V(Math.sin(angle), 0, Math.cos(angle));
    const hit = world.rayStatic(new V(x, y + PROBE_HEIGHT, z), direction, PROBE_RANGE);
    return hit ? ([Number(hit.t.toFixed(4)), hit.effect] as const) : ([] as const);
  });
}

/** 32-bit FNV-1a over the concatenated string forms of the values. */
export function hashOf(values: Iterable<number | string>): number {
  let hash = 2166136261;
  for (const value of values) {
    const text = String(value);
    for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  }
  return hash >>> 0;
}
