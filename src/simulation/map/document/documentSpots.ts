/*
 * Sorts a map document's markers into spawn points, named anchors and zones in one pass, then
 * anchors each spawn point under `world` too. Coordinates go into new vectors and arrays, so
 * changing the result leaves the document alone.
 */
import type { MapData, Shared } from '#content/documents/mapDocument.ts';
import { V } from '#core/vector.ts';
import type { Anchor, MapRecord, MapZone } from '../mapRecord.ts';

type Spots = Pick<MapRecord, 'spawnPoints' | 'interest' | 'anchors'> & { readonly zones: MapZone[] };
type Marker = Shared<MapData>['objects'][number];

const nameOf = ({ properties }: Marker): string => String(properties?.name).trim();

/** What a map takes from its document's spawn markers, named points and named zones. */
export function documentSpots({ objects, spawn }: Shared<MapData>): Spots {
  const spawnPoints: V[] = [];
  const anchors = new Map<string, Anchor[]>();
  const zones: MapZone[] = [];
  const addAnchor = (name: string, spot: V): void => {
    const spots = anchors.get(name);
    if (spots) spots.push(spot);
    else anchors.set(name, [spot]);
  };
  for (const object of objects) {
    const [x, y, z] = object.position;
    if (object.type === 'spawn') spawnPoints.push(new V(x, y, z));
    else if (object.type === 'point') addAnchor(nameOf(object), new V(x, y, z));
    else if (object.type === 'zone') {
      const { size, yaw } = object;
      zones.push({ name: nameOf(object), position: { x, y, z }, size: [...size], yaw });
    }
  }
  // Must run before the next loop, so that `world` has a spot even when the document has no spawn
  // marker.
  if (spawnPoints.length === 0) spawnPoints.push(new V(...spawn));
  for (const spot of spawnPoints) addAnchor('world', spot);
  // `interest` is a list of its own, but its vectors are those of `spawnPoints` and `world`.
  return { spawnPoints, interest: [...spawnPoints], anchors, zones };
}
