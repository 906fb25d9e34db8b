import type { RoadPiece } from '#content/stock/models.ts';
import type { Kit } from '../kit.ts';
import type { RoadTile, Side } from '../mapRecord.ts';
import type { CityLayout } from './cityLayout.ts';
import type { CityModels } from './cityModels.ts';
import { sidewalkBench, streetLight, trafficLights } from './streetFurniture.ts';

/** A direction's bit in the mask of a tile's connections. */
export const BIT = { n: 1, e: 2, s: 4, w: 8 } as const satisfies Record<Side, number>;

/** Each piece's connection mask at yaw 0, in matching order. */
export const BASE = [
  ['straight', BIT.e | BIT.w],
  ['tee', BIT.e | BIT.w | BIT.s],
  ['cross', BIT.n | BIT.e | BIT.s | BIT.w],
  ['bend', BIT.w | BIT.s],
  ['end', BIT.e],
] as const satisfies readonly (readonly [RoadPiece, number])[];

/** The letters whose streets have crosswalks, traffic lights and benches. */
export const BUSY: ReadonlySet<string> = new Set(['D', 'C', 'Q']);

/** Rotates a mask by 90°: e to n, n to w, w to s and s to e. */
const rotateMask = (mask: number): number =>
  (mask & BIT.e ? BIT.n : 0) |
  (mask & BIT.n ? BIT.w : 0) |
  (mask & BIT.w ? BIT.s : 0) |
  (mask & BIT.s ? BIT.e : 0);

/** The road piece and its yaw for a mask of connections. */
export function piece(mask: number): { name: RoadPiece; yaw: number } {
  for (const [name, connections] of BASE) {
    let rotated: number = connections;
    for (let turns = 0; turns < 4; turns++) {
      if (rotated === mask) return { name, yaw: (turns * Math.PI) / 2 };
      rotated = rotateMask(rotated);
    }
  }
  return { name: 'square', yaw: 0 };
}

const maskOf = ({ n, e, s, w }: RoadTile['conn']): number =>
  (n ? BIT.n : 0) | (e ? BIT.e : 0) | (s ? BIT.s : 0) | (w ? BIT.w : 0);

/**
 * Places the roads and street furniture. Every choice derives from the tile's coordinates, so the city's RNG is not
 * consumed.
 */
export function buildRoads(kit: Kit, layout: CityLayout, { roads, sets }: CityModels): void {
  for (const tile of layout.roads) {
    const { ti, tj, x, z } = tile;
    const { name, yaw } = piece(maskOf(tile.conn));
    const busy = tile.near.some((letter) => BUSY.has(letter));
    const crossing = name === 'cross' || name === 'tee';
    const model = busy && crossing ? roads[`${name}Walk`] : roads[name];
    const ground = kit.ground(x, z);
    kit.place(model, x, z, yaw, { y: ground + 0.02, collide: false });
    tile.piece = name;
    tile.y = ground;
    if (name === 'straight') {
      streetLight(kit, layout.T, tile, sets.streetLight);
      if (busy && tj % 3 === 0) sidewalkBench(kit, layout.T, tile);
    }
    if (busy && crossing) trafficLights(kit, layout.T, tile, sets.trafficLight);
    if ((7 * ti + 3 * tj) % 5 === 0) kit.spot({ x, z }, { spawn: false });
  }
}
