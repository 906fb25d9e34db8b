import type { ModelId } from '#content/stock/models.ts';
import { OrientedRect } from '#core/orientedRect.ts';
import type { LampRoom } from '#scene/light.ts';
import type { Kit } from '../../kit.ts';
import type { OpenBuilding } from '../../mapDefinition.ts';
import type { Solid } from '../../mapRecord.ts';
import { localToWorld } from '../localToWorld.ts';
import { HALF, STOREY } from './dimensions.ts';

export type HouseFrame = ReturnType<typeof houseFrame>;

/** Places parts of a house in its own coordinates: across and along from its middle, and up from the ground floor. */
export function houseFrame(kit: Kit, { x, z, yaw = 0 }: Pick<OpenBuilding, 'x' | 'z' | 'yaw'>) {
  const { lo, hi } = kit.groundRange(x, z, 2 * HALF + 4, 2 * HALF);
  const at = localToWorld(x, z, yaw);
  const room: LampRoom = {
    rect: OrientedRect.ofBox(x, z, 2 * HALF, 2 * HALF, yaw),
    // The floor is inside, too.
    minY: hi - 0.5,
    maxY: hi + STOREY,
  };
  return {
    kit,
    yaw,
    at,
    /** The height of the ground floor. */
    ground: hi,
    /** How far the terrain falls below the ground floor. */
    depth: hi - lo,
    /** A box that stands on `base`. */
    box(across: number, base: number, along: number, w: number, h: number, d: number, color: number): void {
      const point = at(across, along);
      kit.box(point.x, hi + base + h / 2, point.z, w, h, d, { yaw, color });
    },
    solid(across: number, base: number, along: number, w: number, h: number, d: number): Solid {
      const point = at(across, along);
      return kit.solid(point.x, point.z, w, d, yaw, hi + base, hi + base + h);
    },
    /** A solid that people stand on. */
    floor(across: number, top: number, along: number, w: number, d: number, thickness: number): void {
      const point = at(across, along);
      kit.authoredSolid(point.x, point.z, w, d, yaw, hi + top - thickness, hi + top, true);
    },
    /** A library model that stands on `base`. Its front faces as the house does, turned further by `turn`. */
    model(
      id: ModelId,
      across: number,
      base: number,
      along: number,
      { turn = 0, collide = true }: { turn?: number; collide?: boolean } = {},
    ): void {
      const point = at(across, along);
      const indoors = base < STOREY && Math.max(Math.abs(across), Math.abs(along)) < HALF;
      kit.place(id, point.x, point.z, yaw + turn, { y: hi + base, collide, indoors });
    },
    /** The light of a lamp, like that of the street lamps. Below the terrace, it also burns by day. */
    lamp(across: number, height: number, along: number): void {
      const head = { ...at(across, along), y: hi + height, indoors: true };
      kit.lamps.push(height < STOREY ? { ...head, room } : head);
    },
  };
}
