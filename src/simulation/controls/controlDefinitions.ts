// Validators for each kind of control definition. The order of checks decides which error is reported.
import { type InputProfile, inputDefinition } from '#content/definitions/input/inputProfile.ts';
import { VEHICLE_KINDS_SUPPORTED } from '#content/definitions/vehicles/vehicleSchema.ts';
import { allFields, freezeData, isRecord } from '#core/plainData.ts';
import type { CameraController } from './cameraController.ts';
import type { MovementController } from './movementController.ts';
import type { VehicleController } from './vehicleController.ts';

/** The definition type of each kind. */
export interface ControlDefinitions {
  readonly inputs: InputProfile;
  readonly movement: MovementController;
  readonly cameras: CameraController;
  readonly vehicles: VehicleController;
}
export type ControlKind = keyof ControlDefinitions;

/** Definition lookup; throws for unknown ids. */
export interface Controls {
  get<Kind extends ControlKind>(kind: Kind, id: string): ControlDefinitions[Kind];
}

type Given = Readonly<Record<string, unknown>>;

const isText = (value: unknown, maxLength: number): boolean =>
  typeof value === 'string' && value.length <= maxLength;
const optional = (value: unknown, type: 'function' | 'boolean' | 'string'): boolean =>
  value === undefined || typeof value === type;

function movement(given: Given): Given {
  if (typeof given.step !== 'function') throw new Error('Controller needs a step/update callback');
  if (!optional(given.jump, 'function')) throw new Error('Invalid jump callback');
  return { ...given };
}

function cameras(given: Given): Given {
  const { update, vehicles: withVehicles, dead, aim } = given;
  if (typeof update !== 'function') throw new Error('Controller needs a step/update callback');
  if (!optional(withVehicles, 'boolean') || !optional(dead, 'boolean')) {
    throw new Error('Invalid camera context policy');
  }
  if (aim !== 'forward' && aim !== 'screen' && aim !== 'none') throw new Error('Invalid camera aim policy');
  if (!['create', 'activate', 'look', 'dispose'].every((name) => optional(given[name], 'function'))) {
    throw new Error('Invalid camera lifecycle callback');
  }
  return { ...given };
}

function vehicles(given: Given): Given {
  const { step, input, kinds, hints = [], groundedHint } = given;
  if (typeof step !== 'function') throw new Error('Controller needs a step/update callback');
  if (!['create', 'activate', 'dispose', 'look'].every((name) => optional(given[name], 'function'))) {
    throw new Error('Invalid vehicle lifecycle callback');
  }
  if (!optional(input, 'string')) throw new Error('Invalid vehicle input profile');
  if (
    kinds !== undefined &&
    !(
      Array.isArray(kinds) &&
      kinds.length > 0 &&
      kinds.every((kind) => VEHICLE_KINDS_SUPPORTED.includes(kind))
    )
  ) {
    throw new Error('Invalid vehicle chassis kinds');
  }
  if (!Array.isArray(hints) || hints.length > 12) throw new Error('Invalid vehicle hints');
  for (const hint of groundedHint === undefined ? hints : [...hints, groundedHint]) {
    if (!isRecord(hint) || !isText(hint.keys, 40) || !isText(hint.label, 100)) {
      throw new Error('Invalid vehicle hint');
    }
  }
  const copyOf = (hint: object): object => Object.freeze({ ...hint });
  return {
    ...given,
    hints: Object.freeze(hints.map(copyOf)),
    ...(isRecord(groundedHint) && { groundedHint: copyOf(groundedHint) }),
  };
}

const validators: Readonly<Record<ControlKind, (given: Given, id: string) => Given>> = {
  inputs: (given, id) => inputDefinition({ ...given, id }) as unknown as Given,
  movement,
  cameras,
  vehicles,
};

/** The instances of classes that definitions are copies of. Inherited methods may use private members, which copies lack. */
const instances = new WeakMap<object, unknown>();

function definitionFields(value: unknown): Given {
  const fields = allFields(value);
  for (const [name, member] of Object.entries(fields)) {
    if (typeof member !== 'function' || Object.hasOwn(value as object, name)) continue;
    fields[name] = function (this: object, ...given: unknown[]): unknown {
      return member.apply(instances.get(this) ?? this, given);
    };
  }
  return fields;
}

/** Returns a validated, frozen copy that shares the given definition's callbacks. */
export function controlDefinition<Kind extends ControlKind>(
  kind: Kind,
  id: string,
  value: unknown,
): ControlDefinitions[Kind] {
  const given = definitionFields(value);
  if (given.label !== undefined && !isText(given.label, 128)) throw new Error('Invalid controller label');
  if (given.apiVersion !== 1) throw new Error('Unsupported controller API version');
  const checked = validators[kind](given, id);
  const kinds = Array.isArray(checked.kinds) ? { kinds: freezeData([...checked.kinds]) } : undefined;
  const definition = Object.freeze({ ...checked, ...kinds });
  instances.set(definition, value);
  return definition as unknown as ControlDefinitions[Kind];
}
