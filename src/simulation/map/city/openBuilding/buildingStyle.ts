import type { ModelId } from '#content/stock/models.ts';
import type { Kit } from '../../kit.ts';
import type { OpenBuilding } from '../../mapDefinition.ts';
import type { HouseFrame } from './houseFrame.ts';
import type { Opening } from './walls.ts';

/** A piece of cover that stands on the ground at `y`, turned by `yaw`; its extents are a square of `half` metres. */
export interface Cover {
  readonly half: number;
  draw(kit: Kit, x: number, y: number, z: number, yaw: number): void;
}

/** The openings in the walls of the ground floor. The stairs run along the right-hand wall, which has none. */
export type Openings = Readonly<Record<'front' | 'back' | 'left', readonly Opening[]>>;

/** What an open building is for. */
export interface BuildingStyle {
  readonly openings: Openings;
  /** All models that it uses; they are loaded with every city. */
  readonly models: readonly ModelId[];
  /** Draws what stands inside, on the terrace and at the walls, and places the lamps: at most two. */
  furnish(frame: HouseFrame, building: OpenBuilding): void;
  /** Scattered over the free ground around it. */
  readonly cover: readonly Cover[];
}
