import { assert } from '#core/checks.ts';
import { fieldsOf } from '#core/plainData.ts';
import { checkNumber, checkVector, type Fields, hasId, isListOf, MAX_COORDINATE } from './fieldChecks.ts';
import type { RigDefinition } from './vehicleSchema.ts';

const SUB_BLOCKS = ['aero', 'assist', 'suspension', 'rotor', 'buoyancy'];
export const CAR_SUSPENSION = {
  restLength: 0.3,
  stiffness: 35,
  compression: 5,
  relaxation: 6,
  travel: 0.2,
  grip: 3,
  sideGrip: 1,
};

/** A text among these numbers would crash the physics engine, and so every vehicle and character of a server. */
const TUNING = Object.keys(CAR_SUSPENSION);

export function checkTuning(suspension: unknown): void {
  const fields = fieldsOf(suspension);
  for (const name of TUNING) checkNumber(fields[name] ?? 0, `suspension ${name}`, -1e9);
}

/** The author's physics block over the base's, merged one level deep. */
export function mergePhysics(base: Fields, own: Fields, isCar: boolean): Fields {
  const physics = { ...base, ...own };
  for (const block of SUB_BLOCKS) {
    if (base[block] || own[block]) physics[block] = { ...fieldsOf(base[block]), ...fieldsOf(own[block]) };
  }
  if (!isCar) return physics;
  return {
    ...physics,
    driveGain: own.driveGain ?? 2.5,
    steeringAngle: own.steeringAngle ?? 0.55,
    suspension: { ...CAR_SUSPENSION, ...fieldsOf(own.suspension) },
  };
}

export function wheelDefinitions(value: unknown, { parts }: RigDefinition): Fields[] {
  assert(isListOf(value, 2, 24), 'Configure 2–24 vehicle wheels');
  value.forEach(checkTuning);
  const wheels = value.map(fieldsOf).map(
    (wheel): Fields => ({
      ...wheel,
      position: checkVector(wheel.position, 'wheel position'),
      radius: checkNumber(wheel.radius, 'wheel radius', 0.01, 10),
      steering: Boolean(wheel.steering),
      driven: wheel.driven !== false,
      braked: wheel.braked !== false,
    }),
  );
  assert(
    wheels.every(({ visualPart }) => hasId(parts, visualPart)),
    'Assign a moving model part to each wheel',
    `visualPart is one of ${Object.keys(parts).join(', ')}`,
  );
  return wheels;
}

export function checkHitBoxes(value: unknown): void {
  assert(isListOf(value, 1, 32), 'Vehicle needs collision boxes');
  for (const { x, y, z, w, h, l } of value.map(fieldsOf)) {
    for (const position of [x, y, z])
      checkNumber(position, 'collision position', -MAX_COORDINATE, MAX_COORDINATE);
    for (const size of [w, h, l]) checkNumber(size, 'collision size', 0.001, 1000);
  }
}
