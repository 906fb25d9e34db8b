// The hulls of the bundled vehicles that one box doesn't fit: people shoot over a bonnet, hit a turret, and put loads in a
// bed or on a deck. The presets themselves are a single box.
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
 * By preset. The first box is the chassis, as wide and long as the vehicle, since people walk around that one. A load lies
 * on it: its top is 0.23 m below the model's floor, by as much as the suspension raises the hull. The sides of the bed
 * are 0.25 m thick, since shots are tested every 0.25 m.
 */
export const HULLS: ReadonlyMap<string, readonly HitBox[]> = new Map<VehiclePresetId, HitBox[]>([
  ['car', hull([0, 0.71, 0, 1.8, 0.92, 4.3], [0, 1.41, -0.1, 1.54, 0.5, 2])],
  [
    'apc',
    hull([0, 0.73, 0, 2.8, 0.96, 5.7], [0, 1.51, -0.3, 2.66, 0.6, 3.8], [0, 2.13, -0.6, 1.46, 0.64, 1.7]),
  ],
  ['tank', hull([0, 1.02, 0, 3.2, 1.6, 5.6], [0, 2.16, -0.45, 2.2, 0.68, 2.8])],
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
