/*
 * Builds the starting fields for ground vehicles. Car, pickup and APC get their wheels, hit box
 * and seats from one table of chassis sizes, and the truck starts from the pickup but brings its
 * own wheels. For these four, the physics wheels are derived from the rig's wheel parts, so pivots
 * and names agree. The tank is written out separately and sets no wheel physics.
 */
import { CAR_SUSPENSION } from '#content/definitions/vehicles/physicsDefinition.ts';
import type { RigPart } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { anchor, hitBox, type PartRow, type PresetFields, parts, seat, X, Y } from './presetRig.ts';

/** The body's width and length and the wheels' radius, in metres. */
export const CHASSIS = {
  car: { width: 1.8, length: 4.3, radius: 0.4 },
  pickup: { width: 2, length: 5, radius: 0.4 },
  apc: { width: 2.8, length: 5.7, radius: 0.53 },
} as const;

/**
 * Applied to the truck's model and to the x and z of its wheels. Wheel height, hit box and anchors
 * are given at their final size, so a new scale means adjusting those by hand.
 */
const TRUCK_SCALE = 1.5;

/** The physics block of a vehicle whose wheels are these parts. */
const wheeledPhysics = (wheels: Record<string, RigPart>, radius: number) => ({
  wheels: Object.entries(wheels).map(([visualPart, { pivot }]) => ({
    visualPart,
    position: pivot,
    radius,
    // A middle axle steers too: a rigid one would hold the vehicle straight.
    steering: !visualPart.startsWith('wheel_R'),
    driven: true,
    braked: true,
  })),
  driveGain: 2.5,
  steeringAngle: 0.55,
  steeringResponse: 2.5,
  centeringResponse: 4,
  speedSteering: 0.35,
  throttleResponse: 3,
  brakeDeceleration: 12,
  rollingDeceleration: 1,
  drag: 0.015,
  suspension: { ...CAR_SUSPENSION },
});

function wheeled(id: keyof typeof CHASSIS): PresetFields {
  const { width, length, radius } = CHASSIS[id];
  // Axle positions are fractions of the body length, measured from its middle. For the car, the
  // front wheels lie at z = 0.32 × 4.3 = 1.376 and x = ±0.51 × 1.8 = ±0.918, just outside the
  // body. The axle letter goes into the part name, where R marks a wheel that does not steer.
  const axles = id === 'apc' ? { F: 0.32, M: 0, R: -0.32 } : { F: 0.32, R: -0.32 };
  const wheels = parts(
    ...Object.entries(axles).flatMap(([axle, z]): PartRow[] => [
      [`wheel_${axle}L`, [-0.51 * width, radius, z * length], X],
      [`wheel_${axle}R`, [0.51 * width, radius, z * length], X],
    ]),
  );
  return {
    maxSpeed: 32,
    hitBoxes: hitBox(1.05, 0, [width, 1.6, length]),
    seats: [seat('Driver', 'tankDriver', 7, 2.7), seat('Passenger', 'passenger', 7, 2.7)],
    rig: { parts: wheels, anchors: { seat0: anchor([-0.4, 1.05, 0.35]), seat1: anchor([0.4, 1.05, 0.35]) } },
    physics: wheeledPhysics(wheels, radius),
  };
}

export const car = (): PresetFields => wheeled('car');
export const pickup = (): PresetFields => ({ ...wheeled('pickup'), mass: 1900 });

export function apc(): PresetFields {
  // The base rig is merged instead of replaced: the physics block refers to the wheels by name, so
  // they must stay among the parts beside the turret and barrel.
  const base = wheeled('apc');
  const turret = parts(['turret', [0, 1.98, -0.6], Y], ['barrel', [0, 2.25, 0.15], X, 'turret']);
  return {
    ...base,
    mass: 9500,
    health: 1000,
    maxSpeed: 22,
    seats: [seat('Driver', 'tankDriver', 7, 2.7), seat('Gunner', 'tankGunner', 8, 3.2, 'tankMG')],
    rig: {
      parts: { ...base.rig.parts, ...turret },
      anchors: { ...base.rig.anchors, mg: anchor([0, 0, 2], 'barrel') },
    },
  };
}

export function briscoTruck(): PresetFields {
  const wheel = (node: string, x: number, z: number): RigPart => {
    // The height is not scaled. It equals the 0.45 wheel radius passed to wheeledPhysics below, so
    // the wheels just reach y = 0.
    const pivot: Vector3Tuple = [x * TRUCK_SCALE, 0.45, z * TRUCK_SCALE];
    return { nodes: [node], pivot, axis: X, parent: 'root' };
  };
  const wheels = {
    wheel_FL: wheel('wheel-front-left', 0.55, 0.857),
    wheel_FR: wheel('wheel-front-right', -0.55, 0.857),
    wheel_RL: wheel('wheel-back-left', 0.55, -0.657),
    wheel_RR: wheel('wheel-back-right', -0.55, -0.657),
  };
  // Mass, top speed and seats come from the pickup. The physics must be built again, since the
  // pickup's block holds the pivots and the 0.4 radius of its own wheels.
  return {
    ...pickup(),
    model: { scale: TRUCK_SCALE },
    hitBoxes: hitBox(1.05, 0.07, [2.25, 2.1, 4.35]),
    rig: { parts: wheels, anchors: { seat0: anchor([-0.45, 1.1, 0.65]), seat1: anchor([0.45, 1.1, 0.65]) } },
    physics: wheeledPhysics(wheels, 0.45),
  };
}

/**
 * Gives three wheels for one side, numbered from the lowest z: side L yields wheel_L0 at z = -2,
 * wheel_L1 at 0 and wheel_L2 at 2.
 */
const roadWheels = (side: string, x: number): PartRow[] =>
  [-2, 0, 2].map((z, index) => [`wheel_${side}${index}`, [x, 0.55, z], X]);

/**
 * Barrel and machine gun are children of the turret, and the two gun anchors are attached to those
 * parts, not to the body. The names barrel and mg therefore occur both as parts and as anchors and
 * have to be changed together.
 */
export const tank = (): PresetFields => ({
  mass: 12000,
  health: 1400,
  bulletMult: 0.12,
  hitBoxes: hitBox(1.02, 0, [3.2, 1.6, 5.6]),
  seats: [
    seat('Driver', 'tankDriver', 11, 4.2, 'tankCannon'),
    seat('Gunner', 'tankGunner', 8, 3.6, 'tankMG'),
  ],
  rig: {
    parts: parts(
      ['turret', [0, 1.6, -0.35], Y],
      ['barrel', [0, 2, 0.85], X, 'turret'],
      ['mg', [0.65, 2.45, -0.35], Y, 'turret'],
      ...roadWheels('L', -1.7),
      ...roadWheels('R', 1.7),
    ),
    anchors: {
      barrel: anchor([0, 0, 3.3], 'barrel'),
      mg: anchor([0, 0, 0.8], 'mg'),
      seat0: anchor([-0.5, 1.5, 0]),
      seat1: anchor([0.5, 1.5, 0]),
    },
  },
});
