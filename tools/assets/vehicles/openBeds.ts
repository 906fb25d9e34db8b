// The hulls of the vehicles that carry a load in an open bed, and of the boats. The presets themselves are a single box.
import type { VehiclePresetId } from '#content/projects/vehicles/vehiclePresets.ts';
import type { HitBox } from '#content/stock/vehicleTypes.ts';

/** Hit boxes in metres: the centre, and the size from side to side, up and lengthwise. */
const hull = (...rows: readonly (readonly [number, number, number, number, number, number])[]): HitBox[] =>
  rows.map(([x, y, z, w, h, l]) => ({ x, y, z, w, h, l }));

/** The load lies on the deck, between sides as high as the model's. */
const BOAT = hull(
  [0, 0, 0.35, 2.2, 0.4, 6.3],
  // The sides, the stern and the bow.
  [0.975, 0.48, 0.35, 0.25, 0.56, 6.3],
  [-0.975, 0.48, 0.35, 0.25, 0.56, 6.3],
  [0, 0.48, -2.6, 1.7, 0.56, 0.4],
  [0, 0.48, 2.9, 1.7, 0.56, 1.2],
);

/**
 * By preset. The first box is the chassis, as wide and long as the vehicle, since people walk around that one. The load
 * lies on it: its top is 0.23 m below the model's floor, by as much as the suspension raises the hull. The sides of the bed
 * are 0.25 m thick, since shots are tested every 0.25 m.
 */
export const OPEN_BEDS: ReadonlyMap<string, readonly HitBox[]> = new Map<VehiclePresetId, HitBox[]>([
  [
    'pickup',
    hull(
      [0, 0.575, 0, 2, 0.65, 5],
      // Bonnet and cab.
      [0, 1.05, 1.925, 1.88, 0.3, 1.15],
      [0, 1.28, 0.45, 1.72, 0.76, 1.8],
      // The bed's sides and tailgate.
      [0.875, 1.17, -1.475, 0.25, 0.54, 2.05],
      [-0.875, 1.17, -1.475, 0.25, 0.54, 2.05],
      [0, 1.17, -2.375, 1.5, 0.54, 0.25],
    ),
  ],
  [
    'brisco-truck',
    hull(
      [0, 0.575, 0.07, 2.25, 0.55, 4.35],
      // The wings, along the whole length.
      [0.9525, 1, 0.07, 0.345, 0.3, 4.35],
      [-0.9525, 1, 0.07, 0.345, 0.3, 4.35],
      // Bonnet and cab.
      [0, 1.13, 1.61, 1.36, 0.56, 1.12],
      [0, 1.45, 0.335, 1.76, 1.2, 1.43],
      // The bed's sides and tailgate.
      [0.825, 1.24, -1.2, 0.25, 0.78, 1.64],
      [-0.825, 1.24, -1.2, 0.25, 0.78, 1.64],
      [0, 1.085, -1.98, 1.4, 0.47, 0.25],
    ),
  ],
  ['rowboat', BOAT],
  ['motorboat', BOAT],
]);
