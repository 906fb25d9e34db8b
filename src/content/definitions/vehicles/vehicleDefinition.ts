import { BOAT_TYPES } from '#content/stock/boats.ts';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { assert } from '#core/checks.ts';
import { cloneData, fieldsOf, plainData } from '#core/plainData.ts';
import { objectModelDefinition } from '../objects/objectModels.ts';
import { checkNumber, type Fields, hasId } from './fieldChecks.ts';
import { checkSeatWeapons, mountedWeapon } from './mountedWeapons.ts';
import { checkHitBoxes, checkTuning, mergePhysics, wheelDefinitions } from './physicsDefinition.ts';
import { rigDefinition } from './rigDefinition.ts';
import { seatDefinitions } from './seatDefinitions.ts';
import {
  type DefinitionExtras,
  type RigDefinition,
  VEHICLE_KINDS_SUPPORTED,
  type VehicleDefinition,
  type VehicleKind,
} from './vehicleSchema.ts';

const BASE_ROWS: Readonly<Record<VehicleKind, object>> = {
  car: VEHICLES.tank,
  tank: VEHICLES.tank,
  heli: VEHICLES.heli,
  jet: VEHICLES.jet,
  plane: VEHICLES.jet,
  boat: BOAT_TYPES.rowboat,
};

/** What a car doesn't inherit from the tank. */
const CAR_DEFAULTS: Fields = {
  maxSpeed: 32,
  reverseSpeed: 8,
  accel: 8,
  turnRate: 1.4,
  mass: 1400,
  radius: 2.5,
  seats: [{ name: 'Driver', role: 'driver', weapons: [], camera: { dist: 6, height: 2 } }],
};

/** Those that the stock rows lack. */
const OTHER_FIELDS = [
  ...(['apiVersion', 'name', 'reverseSpeed', 'turnRate', 'controller', 'model', 'rig', 'weapons'] as const),
  ...(['requiredParts', 'access', 'exit', 'destruction'] as const),
] as const satisfies (keyof DefinitionExtras)[];

/** The top-level fields of a kind's definitions. */
export const vehicleFields = (kind: VehicleKind): string[] => [
  ...Object.keys(BASE_ROWS[kind]),
  ...OTHER_FIELDS,
  ...['label', 'hitBoxes'],
];

const MAX_NAME_LENGTH = 100;
const MIN_AXIS_LENGTH = 0.00001;

/** Validates an author's definition and lays it over the stock row of its kind; throws on the first error. */
export function vehicleDefinition(value: unknown): VehicleDefinition {
  plainData(value);
  const own = fieldsOf(cloneData(value));
  assert(own.apiVersion === undefined || own.apiVersion === 1, 'Unsupported vehicle definition API version');
  const kind = VEHICLE_KINDS_SUPPORTED.find((supported) => supported === own.kind);
  assert(kind, 'Choose a supported vehicle kind', VEHICLE_KINDS_SUPPORTED.join(', '));

  const result = overBaseRow(kind, own);
  if (own.model) result.model = objectModelDefinition(own.model);
  else delete result.model;
  const rig = rigDefinition(own.rig);
  const seats = seatDefinitions(result.seats, kind === 'boat');
  const weapons = fieldsOf(own.weapons);
  if (kind !== 'boat') checkHitBoxes(result.hitBoxes);
  checkSeatWeapons(seats, weapons, result.model ? rig.anchors : undefined);

  const physics = fieldsOf(result.physics);
  checkTuning(physics.suspension);
  if (physics.wheels) physics.wheels = wheelDefinitions(physics.wheels, rig);
  assert(kind !== 'car' || physics.wheels, 'Wheeled vehicles need wheel configuration');
  const requiredParts = checkParts([own.requiredParts ?? []].flat(), rig);
  for (const [id, weapon] of Object.entries(weapons)) weapons[id] = mountedWeapon(id, weapon, rig);

  const exit = { maxSpeed: 4, maxAltitude: 3, ...fieldsOf(own.exit) };
  checkNumber(exit.maxSpeed, 'exit speed', 0, 1000);
  checkNumber(exit.maxAltitude, 'exit altitude', 0, 10_000);
  return {
    ...result,
    rig,
    seats,
    weapons,
    requiredParts,
    access: { teamOnly: false, ...fieldsOf(own.access) },
    exit,
    destruction: { explosion: true, killOccupants: true, ...fieldsOf(own.destruction) },
  } as unknown as VehicleDefinition;
}

/** Merges the top-level fields and the physics block, and checks the name and the numbers. */
function overBaseRow(kind: VehicleKind, own: Fields): Fields {
  const base = fieldsOf(cloneData(BASE_ROWS[kind]));
  const result: Fields = { ...base, ...own, apiVersion: 1, kind };
  const name = own.name || own.label || kind;
  assert(
    typeof name === 'string' && name.trim() && name.length <= MAX_NAME_LENGTH,
    'Give the vehicle a name',
  );
  result.name = name;
  for (const field of ['reverseSpeed', 'turnRate', 'accel']) result[field] ??= 0;
  result.physics = mergePhysics(fieldsOf(base.physics), fieldsOf(own.physics), kind === 'car');
  if (kind === 'car') {
    for (const [field, fallback] of Object.entries(CAR_DEFAULTS))
      result[field] = own[field] ?? cloneData(fallback);
  }
  checkNumber(result.mass, 'vehicle mass', 1);
  checkNumber(kind === 'boat' ? result.hp : result.health, 'vehicle health', 1);
  for (const field of ['maxSpeed', 'reverseSpeed', 'accel', 'turnRate', 'radius']) {
    checkNumber(result[field], field, 0, 10_000);
  }
  return result;
}

function checkParts(required: unknown[], { parts }: RigDefinition): unknown[] {
  for (const id of required) assert(hasId(parts, id), `Missing required moving part: ${id}`);
  for (const { axis } of Object.values(parts)) {
    assert(Math.hypot(...axis) >= MIN_AXIS_LENGTH, 'Part rotation axis must not be zero');
  }
  return required;
}
