// How keys are called in hints and settings.
import type { InputProfile } from '#content/definitions/inputProfile.ts';
import type { VehicleHint } from '#simulation/controls/vehicleController.ts';
import { type BindingChoices, boundActions, codesOf } from './boundActions.ts';

const UNBOUND = 'Unbound';

export const keyName = (code: string): string => code.replace(/^(?:Key|Digit)/, '');

const namesOf = (codes: readonly string[]): string => codes.map(keyName).join(' / ') || UNBOUND;

/** The keys of an action as the player has them. */
export function actionKeys(profile: InputProfile, id: string, preferences?: BindingChoices): string {
  const action = boundActions(profile, preferences).find((bound) => bound.id === id);
  return action ? namesOf(codesOf(action)) : UNBOUND;
}

type KeysOf = (id: string) => string;

/** What authors of vehicles write for keys that players may have changed. */
const USUAL_KEYS: ReadonlyMap<string, (keysOf: KeysOf, ahead: string) => string> = new Map([
  ['WASD', (keysOf) => `${keysOf('moveY')} / ${keysOf('moveX')}`],
  ['W/S', (keysOf) => keysOf('moveY')],
  ['W', (_keysOf, ahead) => ahead],
  ['Mouse / A/D', (keysOf) => `Mouse / ${keysOf('moveX')}`],
  ['Space/Ctrl', (keysOf) => `${keysOf('up')} / ${keysOf('down')}`],
  ['Right click', (keysOf) => keysOf('fire2')],
]);

/** The keys of a driver's hint. */
export function hintKeys(
  { keys, action }: Pick<VehicleHint, 'keys'> & { readonly action?: string },
  profile: InputProfile,
  preferences?: BindingChoices,
): string {
  const keysOf: KeysOf = (id) => actionKeys(profile, id, preferences);
  if (action) return keysOf(action);
  const moveY = boundActions(profile, preferences).find(({ id }) => id === 'moveY');
  const ahead = moveY?.type === 'axis' ? namesOf(moveY.positive) : UNBOUND;
  return USUAL_KEYS.get(keys)?.(keysOf, ahead) ?? keys;
}
