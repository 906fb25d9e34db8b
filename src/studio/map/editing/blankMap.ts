import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';

const SIZE_METRES = 64;
/** Above the sea and its waves. */
const GROUND_HEIGHT_METRES = 2;

/** A flat meadow with one terrain sample per metre. */
export function blankMap(): MapDocument {
  const map = newMap({ id: `map-${Date.now()}`, size: SIZE_METRES });
  const samples = SIZE_METRES + 1;
  map.compatibility = { apis: { world: 1, terrainAuthoring: 1 } };
  map.data.spawn = [0, GROUND_HEIGHT_METRES, 0];
  map.data.terrain = {
    width: samples,
    depth: samples,
    cell: 1,
    origin: [-SIZE_METRES / 2, GROUND_HEIGHT_METRES, -SIZE_METRES / 2],
    heights: new Array<number>(samples * samples).fill(0),
    surface: 'grass',
    textureScale: 4,
  };
  return map;
}
