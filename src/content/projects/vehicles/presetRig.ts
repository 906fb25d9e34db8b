// Shorthands for the presets' definitions.
import type {
  RigAnchor,
  RigDefinition,
  RigPart,
  Triple,
} from '#content/definitions/vehicles/vehicleSchema.ts';
import type { HitBox, VehicleSeat } from '#content/stock/vehicleTypes.ts';

/** The fields in which a preset differs from the common template. */
export interface PresetFields {
  readonly rig: RigDefinition;
  readonly [field: string]: unknown;
}

export const X: Triple = [1, 0, 0];
export const Y: Triple = [0, 1, 0];
export const Z: Triple = [0, 0, 1];

export type PartRow = readonly [id: string, pivot: Triple, axis: Triple, parent?: string];

/** Parts that each move the model object of their own name. */
export const parts = (...rows: readonly PartRow[]): Record<string, RigPart> =>
  Object.fromEntries(
    rows.map(([id, pivot, axis, parent = 'root']) => [id, { nodes: [id], pivot, axis, parent }]),
  );

export const anchor = (position: Triple, part = 'root'): RigAnchor => ({ part, position });

export const seat = (
  name: string,
  role: string,
  dist: number,
  height: number,
  ...weapons: string[]
): VehicleSeat => ({
  name,
  role,
  weapons,
  camera: { dist, height },
});

export const hitBox = (y: number, z: number, [w, h, l]: Triple): HitBox[] => [{ x: 0, y, z, w, h, l }];
