// Display names of keys, for hints and settings.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import type { VehicleHint } from '#simulation/controls/vehicleController.ts';
import { keyboardLayout } from '../input/keyboardApi.ts';
import { type BindingPreferences, boundActions, codesOf } from './boundActions.ts';

const UNBOUND = 'Unbound';

const NAMES: ReadonlyMap<string, string> = new Map([
  ['ArrowUp', '↑'],
  ['ArrowDown', '↓'],
  ['ArrowLeft', '←'],
  ['ArrowRight', '→'],
  ['ShiftLeft', 'Shift'],
  ['ShiftRight', 'Right Shift'],
  ['ControlLeft', 'Ctrl'],
  ['ControlRight', 'Right Ctrl'],
  ['AltLeft', 'Alt'],
  ['AltRight', 'Right Alt'],
  ['MouseLeft', 'Left click'],
  ['MouseRight', 'Right click'],
  ['WheelUp', 'Wheel up'],
  ['WheelDown', 'Wheel down'],
  ['BracketLeft', '['],
  ['BracketRight', ']'],
  ['Minus', '-'],
  ['Equal', '='],
  ['Backquote', '`'],
]);

/** The letters and signs of the player's keyboard: what is W in the US is Z in France. */
let layoutNames: ReadonlyMap<string, string> = new Map();

/** Russian and Greek keyboards, among others, also print the US letters. */
const LATIN = /^[\p{Script=Latin}\p{Script=Common}]$/u;

export async function readKeyboardLayout(): Promise<void> {
  const layout = [...(await keyboardLayout())]
    // All keyboards print the digits, also where typing them takes Shift.
    .filter(([code, text]) => !code.startsWith('Digit') && LATIN.test(text))
    .map(([code, text]) => [code, code.startsWith('Key') ? text.toUpperCase() : text] as const);
  layoutNames = new Map(layout);
}

/** The layout may change while another window has the focus. */
export function followKeyboardLayout(): void {
  void readKeyboardLayout();
  window.addEventListener('focus', () => void readKeyboardLayout());
}

/** The name of a key as the player's keyboard prints it, or of a mouse button. */
export const keyName = (code: string): string =>
  layoutNames.get(code) ?? NAMES.get(code) ?? code.replace(/^(?:Key|Digit)/, '');

const namesOf = (codes: readonly string[]): string => codes.map(keyName).join(' / ') || UNBOUND;

/** The display names of the keys bound to an action. */
export function actionKeys(profile: InputProfile, id: string, preferences?: BindingPreferences): string {
  const action = boundActions(profile, preferences).find((bound) => bound.id === id);
  return action ? namesOf(codesOf(action)) : UNBOUND;
}

/** The name of the first key bound to an action. */
export function firstKey(
  profile: InputProfile,
  id: string,
  preferences?: BindingPreferences,
): string | undefined {
  const action = boundActions(profile, preferences).find((bound) => bound.id === id);
  const code = action && codesOf(action)[0];
  return code && keyName(code);
}

type KeysOf = (id: string) => string;

/** Maps the default key labels that vehicle authors write to the player's actual bindings. */
const DEFAULT_KEY_LABELS: ReadonlyMap<string, (keysOf: KeysOf, ahead: string) => string> = new Map([
  ['WASD', (keysOf) => `${keysOf('moveY')} / ${keysOf('moveX')}`],
  ['W/S', (keysOf) => keysOf('moveY')],
  ['W', (_keysOf, ahead) => ahead],
  ['Mouse / A/D', (keysOf) => `Mouse / ${keysOf('moveX')}`],
  ['Space/Ctrl', (keysOf) => `${keysOf('up')} / ${keysOf('down')}`],
  ['Right click', (keysOf) => keysOf('fire2')],
]);

/** The key label of a vehicle hint. */
export function hintKeys(
  { keys, action }: Pick<VehicleHint, 'keys' | 'action'>,
  profile: InputProfile,
  preferences?: BindingPreferences,
): string {
  const keysOf: KeysOf = (id) => actionKeys(profile, id, preferences);
  if (action) return keysOf(action);
  const moveY = boundActions(profile, preferences).find(({ id }) => id === 'moveY');
  const ahead = moveY?.type === 'axis' ? namesOf(moveY.positive) : UNBOUND;
  return DEFAULT_KEY_LABELS.get(keys)?.(keysOf, ahead) ?? keys;
}
