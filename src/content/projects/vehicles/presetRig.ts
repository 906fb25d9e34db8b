// Shorthands for the presets' definitions.
import type { RigAnchor, RigDefinition, RigPart } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { HitBox, VehicleSeat } from '#content/stock/vehicleTypes.ts';
import type { Vector3Tuple } from '#core/vector.ts';

/** The fields in which a preset differs from the common template. */
export interface PresetFields {
  readonly rig: RigDefinition;
  readonly [field: string]: unknown;
}

export const X: Vector3Tuple = [1, 0, 0];
export const Y: Vector3Tuple = [0, 1, 0];
export const Z: Vector3Tuple = [0, 0, 1];

export type PartRow = readonly [id: string, pivot: Vector3Tuple, axis: Vector3Tuple, parent?: string];

/** Parts that each move the model object of their own name. */
export const parts = (...rows: readonly PartRow[]): Record<string, RigPart> =>
  Object.fromEntries(
    rows.map(([id, pivot, axis, parent = 'root']) => [id, { nodes: [id], pivot, axis, parent }]),
  );

export const anchor = (position: Vector3Tuple, part = 'root'): RigAnchor => ({ part, position });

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

export const hitBox = (y: number, z: number, [w, h, l]: Vector3Tuple): HitBox[] => [{ x: 0, y, z, w, h, l }];
