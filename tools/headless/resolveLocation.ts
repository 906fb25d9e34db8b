import { V } from '#core/vector.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';

/** Resolves a location such as "plaza" or "12 -40": an objective, a district or other named place, or x and z. */
export function resolveLocation(map: BuiltMap, name: string): V {
  const [x, z, more] = name.split(/[ ,]+/).map(Number);
  if (more === undefined && Number.isFinite(x) && Number.isFinite(z)) {
    return new V(x, map.heightAt(Number(x), Number(z)), z);
  }
  const site = map.objectiveSites.find(({ id }) => id === name);
  const [first] = map.places(name);
  const place = site?.pos ?? first;
  if (place) return place.clone();
  const known = [...map.objectiveSites.map(({ id }) => String(id)), ...map.districts];
  throw new Error(`No place "${name}". There are: ${[...new Set(known)].join(', ')}`);
}
