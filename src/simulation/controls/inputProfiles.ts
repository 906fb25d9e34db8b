// Which input profile somebody plays with, and what it lets them do.
import { INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT } from '#content/definitions/builtinInputs.ts';
import type { InputProfile } from '#content/definitions/inputProfile.ts';
import { clamp } from '#core/math.ts';
import type { Person } from '../characters/person.ts';
import type { Controls } from './controlChecks.ts';
import type { ModeControls } from './modeControls.ts';

/** An action's value: a button's is a boolean, an axis's a number from −1 to 1. */
export type ActionValues = Readonly<Record<string, boolean | number>>;

export interface ControlledWorld {
  /** Without packages there are only the program's own profiles. */
  readonly packages?: { readonly controls: Controls } | undefined;
  readonly modeClass?: ModeControls | undefined;
}

export function inputId({ inVehicle, driving, inputProfile, world }: Person): string {
  if (inVehicle) return 'vehicle';
  // Who steers a boat does so with the keys of walking.
  if (driving) return 'shooter';
  return inputProfile ?? world.modeClass?.controls?.input ?? 'shooter';
}

export const profileFor = (person: Person): InputProfile =>
  person.world.packages?.controls.get('inputs', inputId(person)) ??
  (person.inVehicle ? VEHICLE_INPUT : SHOOTER_INPUT);

/** The profile of menus and equipment. */
export const interfaceProfile = ({ packages, modeClass }: ControlledWorld): InputProfile =>
  packages?.controls.get('inputs', modeClass?.controls?.interface ?? 'interface') ?? INTERFACE_INPUT;

export const hasAction = ({ actions }: InputProfile, id: string): boolean => Object.hasOwn(actions, id);

/** One value for each action of somebody's profile, whatever was sent. */
export function sanitizeControlActions(
  person: Person,
  sent: Readonly<Record<string, unknown>>,
): ActionValues {
  const values: Record<string, boolean | number> = {};
  for (const [id, { type }] of Object.entries(profileFor(person).actions)) {
    const value = sent[id];
    if (type === 'button') values[id] = value === true;
    else values[id] = typeof value === 'number' && Number.isFinite(value) ? clamp(value, -1, 1) : 0;
  }
  return values;
}

/** Whether somebody may do this once, as their profile has it. */
export function actionAllowed(person: Person, id: string): boolean {
  const profile = profileFor(person);
  if (person.inVehicle) return (id === 'interact' || id === 'switchSeat') && hasAction(profile, id);
  if (id === 'attack') return profile.weapons && hasAction(profile, 'fire');
  if (id === 'nextItem' || id === 'previousItem') return profile.weapons;
  return hasAction(profile, id);
}
