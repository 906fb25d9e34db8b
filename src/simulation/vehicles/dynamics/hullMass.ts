// How a vehicle's or boat's mass is spread over the boxes of its hull.
import type { HitBox } from '#content/stock/vehicleTypes.ts';
import { V } from '#core/vector.ts';
import type { ChassisKind } from '../../controls/vehicleController.ts';
import type { WheelSpec } from '../host/wheelSet.ts';

/** The fraction of a car's mass that lies at the height of its axles: its frame, engine and wheels. */
const LOW_MASS = 0.75;

const volume = ({ w, h, l }: HitBox): number => w * h * l;

/** Each box's share of the mass in kilograms, by volume. */
export function massShares(boxes: readonly HitBox[], mass: number): readonly number[] {
  const total = boxes.reduce((sum, box) => sum + volume(box), 0);
  return boxes.map((box) => (mass * volume(box)) / total);
}

/** The principal moments of inertia of a solid box, in kg·m². */
export const boxInertia = ({ w, h, l }: HitBox, mass: number): V =>
  new V(h * h + l * l, w * w + l * l, w * w + h * h).multiplyScalar(mass / 12);

/**
 * Metres by which a car's centre of mass lies below that of its boxes, which stand `lift` metres higher in its body. At half
 * its height, the car would somersault over whatever stops its bumper; at its axles, a wall beside it would tip it over.
 */
export function centreDrop(
  kind: ChassisKind,
  boxes: readonly HitBox[],
  specs: readonly WheelSpec[],
  lift: number,
): number {
  if (kind !== 'car' || specs.length === 0) return 0;
  const shares = massShares(boxes, 1);
  const centre = boxes.reduce((sum, { y }, index) => sum + y * (shares[index] ?? 0), lift);
  const axles = specs.reduce((sum, { radius }) => sum + radius / specs.length, 0);
  return Math.max(0, LOW_MASS * (centre - axles));
}
