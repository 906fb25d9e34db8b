import type { Kit } from '../kit.ts';
import type { RoadTile } from '../mapRecord.ts';
import { bench } from './boxProps.ts';
import { pick } from './pick.ts';

/** Metres from the ground to a street light's head, and from its pole out over the road. */
export const LAMP_HEIGHT = 6.5;
export const LAMP_REACH = 1.9;

/** Lights and benches change sides from one tile to the next. */
const alternate = ({ ti, tj }: RoadTile): boolean => Math.abs(ti + tj) % 2 === 1;

/** One light per tile, at the kerb, with its arm over the road. */
export function streetLight(kit: Kit, T: number, tile: RoadTile, set: readonly string[]): void {
  const alt = alternate(tile);
  const off = (alt ? 1 : -1) * (T / 2 - 1.1);
  const x = tile.conn.e ? tile.x : tile.x + off;
  const z = tile.conn.e ? tile.z + off : tile.z;
  const yaw = tile.conn.e ? (alt ? 0 : Math.PI) : alt ? Math.PI / 2 : -Math.PI / 2;
  kit.place(pick(set, alt ? tile.ti : tile.tj), x, z, yaw);
  kit.lamps.push({
    x: x - Math.sin(yaw) * LAMP_REACH,
    y: kit.ground(x, z) + LAMP_HEIGHT,
    z: z - Math.cos(yaw) * LAMP_REACH,
  });
}

/** A bench on the sidewalk across from the tile's light, facing the road. */
export function sidewalkBench(kit: Kit, T: number, tile: RoadTile): void {
  const alt = alternate(tile);
  const off = (alt ? -1 : 1) * (T / 2 - 1.3);
  const along = T / 4;
  if (tile.conn.e) bench(kit, tile.x + along, tile.z + off, alt ? 0 : Math.PI);
  else bench(kit, tile.x + off, tile.z + along, alt ? Math.PI / 2 : -Math.PI / 2);
}

/** Two lights, at opposite corners of a crossing. */
export function trafficLights(kit: Kit, T: number, { x, z }: RoadTile, [model]: readonly string[]): void {
  if (model === undefined) return;
  const off = T / 2 - 1.2;
  kit.place(model, x - off, z - off, Math.PI / 4);
  kit.place(model, x + off, z + off, (5 * Math.PI) / 4);
}
