// Selects a character's input profile and checks actions against it.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { isFiniteNumber } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { type ControlledWorld, controlledVehicle, vehicleDefinition } from '../controls/vehicleSelection.ts';

/** Values by action: a boolean for a button, −1 to 1 for an axis. */
export type ActionValues = Readonly<Record<string, boolean | number>>;

export function inputId(character: CharacterState): string {
  const vehicle = controlledVehicle(character);
  if (!vehicle) return character.inputProfile ?? character.world.modeClass?.controls?.input ?? 'shooter';
  // Boats are steered with the walking keys.
  return vehicleDefinition(vehicle).input ?? (vehicle.kind === 'boat' ? 'shooter' : 'vehicle');
}

export const profileFor = (character: CharacterState): InputProfile =>
  character.world.packages.controls.get('inputs', inputId(character));

/** The input profile for menus and equipment. */
export const interfaceProfile = ({ packages, modeClass }: ControlledWorld): InputProfile =>
  packages.controls.get('inputs', modeClass?.controls?.interface ?? 'interface');

export const hasAction = ({ actions }: InputProfile, id: string): boolean => Object.hasOwn(actions, id);

/** Returns one valid value for each action of the character's profile, whatever was sent; `held` has those not sent. */
export function sanitizeControlActions(
  character: CharacterState,
  sent: Readonly<Record<string, unknown>>,
  held: Readonly<Record<string, unknown>> = {},
): ActionValues {
  const values: Record<string, boolean | number> = {};
  for (const [id, { type }] of Object.entries(profileFor(character).actions)) {
    const value = Object.hasOwn(sent, id) ? sent[id] : held[id];
    if (type === 'button') values[id] = value === true;
    else values[id] = isFiniteNumber(value) ? clamp(value, -1, 1) : 0;
  }
  return values;
}
