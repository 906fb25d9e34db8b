import type { HeliSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { clamp } from '#core/math.ts';
import type { VehicleContext } from '../vehicleController.ts';
import { bodyFrame, FALL_SHARE, orientation, scaled } from './bodyFrame.ts';

/** The fraction of the top speed that is available sideways. */
const SIDEWAYS_FACTOR = 0.6;
/** m/s: the wanted vertical speed without a pilot or once landed, and the highest above the ceiling. */
const SETTLING_CLIMB = -3;
const CEILING_CLIMB = -2;
/** Below this vertical component of the rotor's axis, the helicopter is lifted straight up. */
const MIN_UPRIGHTNESS = 0.4;

/** Tilts the rotor towards the wanted velocity, holds the climb rate with the collective, and faces the pilot's view. */
export function helicopterLaw(context: VehicleContext<HeliSpec>): void {
  const { dt, gravity, definition, input, driver, vehicle, body, memory } = context;
  const { rotor, assist, drag } = definition.physics;
  const { heading } = vehicle;
  const { velocity, up } = bodyFrame(body);
  const rotorSpin = clamp((vehicle.rotorSpin ?? 0) + dt * (driver ? rotor.spoolUp : -rotor.spoolDown), 0, 1);

  const tiltFor = (wanted: number, actual: number): number =>
    clamp((wanted - actual) * rotor.cyclicGain + (wanted * drag) / gravity, -rotor.maxTilt, rotor.maxTilt);
  const sin = Math.sin(heading);
  const cos = Math.cos(heading);
  const pitch = tiltFor((input.moveY ?? 0) * definition.maxSpeed, velocity.x * sin + velocity.z * cos);
  const wantedLeft = -(input.moveX ?? 0) * definition.maxSpeed * SIDEWAYS_FACTOR;
  const roll = -tiltFor(wantedLeft, velocity.x * cos - velocity.z * sin);
  context.attitude(orientation(pitch, driver ? driver.yaw + Math.PI : heading, roll), {
    strength: assist.strength,
    damping: assist.damping,
    authority: rotorSpin,
  });

  // Once it has landed, it stands until it is flown. Its rotor would let it slide down a slope or off a moving deck.
  // With a load right below it, it counts as grounded in the air, too.
  const isFalling = velocity.y < SETTLING_CLIMB / 2 || !context.grounded();
  const isFlown = input.up || input.moveX || input.moveY || up.y < MIN_UPRIGHTNESS || isFalling;
  memory.landed = !isFlown && (!driver || !!input.down || memory.landed === true);
  let climb = SETTLING_CLIMB;
  if (driver && (input.down || !memory.landed))
    climb = ((input.up ? 1 : 0) - (input.down ? 1 : 0)) * definition.climbRate;
  if (body.position[1] > definition.ceiling) climb = Math.min(climb, CEILING_CLIMB);
  // Held by its rotor, it rises between the impulse of the lift and the gravity that the engine applies after it.
  const rise = velocity.y + gravity * dt * (1 - FALL_SHARE);
  const lift = 1 + ((climb - rise) * rotor.verticalGain) / gravity;
  // On its side or back, the rotor would push it along or into the ground. Lifted off, it can turn upright.
  if (up.y < MIN_UPRIGHTNESS) up.set(0, 1, 0);
  const collective = clamp(lift / up.y, 0, rotor.maxCollective);
  context.impulse(scaled(up, body.mass * gravity * collective * rotorSpin * dt));
  context.impulse(scaled(velocity, -body.mass * drag * dt));
  context.report({ rotorSpin });
}
