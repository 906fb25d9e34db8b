import type { CarSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach } from '#core/math.ts';
import { targetSpeed } from '../../controls/vehicleLaws/bodyFrame.ts';
import type { VehicleState } from '../base/vehicleState.ts';

interface CarState extends VehicleState<CarSpec> {
  speedF: number;
  steering?: number;
}

/** Metres above the origin: the span of the collision circle, and the start of the ground probe. */
const BODY = { bottom: 0.3, top: 2 };
const PROBE_HEIGHT = 1.5;
/** Metres. */
const MIN_WHEELBASE = 1;

/** A kinematic bicycle model, for worlds without physics. */
export function driveCar(car: CarState, dt: number): void {
  const { world, def, pos, vel } = car;
  const { brakeDeceleration = 12, steeringAngle } = def.physics;
  const { moveX = 0, moveY = 0 } = car.seats[0]?.occupant?.input ?? {};
  const target = targetSpeed(moveY, def);
  const isBraking = moveY * car.speedF < 0;
  car.speedF = approach(car.speedF, target, (isBraking ? brakeDeceleration : def.accel) * dt);
  car.steering = -moveX * steeringAngle;
  car.heading += (car.speedF / wheelbase(def)) * Math.tan(car.steering) * dt;
  pos.addScaledVector(car.forward(vel).multiplyScalar(car.speedF), dt);
  world.pushCircle(pos, def.radius, pos.y + BODY.bottom, pos.y + BODY.top);
  pos.y = world.groundHeight(pos.x, pos.z, pos.y + PROBE_HEIGHT);
}

function wheelbase({ physics }: CarSpec): number {
  let front = -Infinity;
  let rear = Infinity;
  for (const { position } of physics.wheels) {
    front = Math.max(front, position[2]);
    rear = Math.min(rear, position[2]);
  }
  return Math.max(MIN_WHEELBASE, front - rear);
}
