// Validators for key codes, action names and touch control layouts, used by input profiles and player rebindings.
import { isWithin } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';

const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map((letter) => `Key${letter}`);
const digits = [...'0123456789'].map((digit) => `Digit${digit}`);

/** Every device code that an action may be bound to. */
export const CONTROL_KEYS: readonly string[] = Object.freeze([
  ...letters,
  ...digits,
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Space',
  'ShiftLeft',
  'ShiftRight',
  'ControlLeft',
  'ControlRight',
  'AltLeft',
  'AltRight',
  'MouseLeft',
  'MouseRight',
  'WheelUp',
  'WheelDown',
  'BracketLeft',
  'BracketRight',
  'Minus',
  'Equal',
  'Backquote',
]);
/** Extra keys that UI input profiles may bind. */
export const UI_KEYS: readonly string[] = Object.freeze(['Tab', 'Enter', 'Escape', 'F1', 'F2']);

const controlKeys = new Set<unknown>(CONTROL_KEYS);
const uiKeys = new Set<unknown>(UI_KEYS);
const RESERVED_NAMES = new Set(['constructor', 'prototype', '__proto__']);

export const validControlKey = (code: unknown, withUiKeys = false): code is string =>
  controlKeys.has(code) || (withUiKeys && uiKeys.has(code));

/** Returns the de-duplicated key codes; throws unless there are at most eight and all are bindable. */
export function keyList(value: unknown, withUiKeys = false): readonly string[] {
  if (!Array.isArray(value) || value.length > 8) {
    throw new Error('Invalid control bindings', { cause: 'keys must be a list of at most 8' });
  }
  const unknown: unknown[] = value.filter((code) => !validControlKey(code, withUiKeys));
  if (unknown.length > 0) {
    throw new Error('Invalid control bindings', { cause: `there is no key "${unknown[0]}" to bind` });
  }
  return Object.freeze([...new Set<string>(value)]);
}

export const actionName = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z]\w{0,31}$/i.test(value) && !RESERVED_NAMES.has(value);

/** Ids of input profiles, movement, camera and vehicle controllers. */
export const controlId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][\w.-]{0,95}$/i.test(value) && !RESERVED_NAMES.has(value);

const TOUCH_CONTEXTS = ['weapon', 'tool', 'gravity', 'onFoot', 'vehicle', 'radio'] as const;
export type TouchContext = (typeof TOUCH_CONTEXTS)[number];

/** An action's touch control in one context. */
export interface TouchLayout {
  /** Percent of the width of the play area, in landscape. */
  readonly x?: number;
  /** Percent of its height. */
  readonly y?: number;
  /** Pixels. */
  readonly size?: number;
  /** A toggle stays on until the next tap. */
  readonly mode?: 'hold' | 'toggle';
  /** On screen, in the overflow drawer, or hidden. */
  readonly group?: 'primary' | 'more' | 'hidden';
  readonly label?: string;
  /** Shown in place of the label. */
  readonly icon?: string;
  /** The context in which the button shows. */
  readonly when?: 'always' | TouchContext;
}

export interface TouchSpec extends TouchLayout {
  /** What differs while the player holds or does something. */
  readonly variants?: { readonly [Context in TouchContext]?: TouchLayout };
}

const among =
  (...values: readonly unknown[]) =>
  (value: unknown): boolean =>
    values.includes(value);
const within = (lowest: number, highest: number) => (value: unknown) => isWithin(value, lowest, highest);
const textUpTo = (length: number) => (value: unknown) => typeof value === 'string' && value.length <= length;

const touchRules: ReadonlyMap<string, readonly [valid: (value: unknown) => boolean, message: string]> =
  new Map([
    ['x', [within(0, 100), 'Invalid touch position']],
    ['y', [within(0, 100), 'Invalid touch position']],
    ['size', [within(36, 160), 'Invalid touch size']],
    ['mode', [among('hold', 'toggle'), 'Invalid touch mode']],
    ['group', [among('primary', 'more', 'hidden'), 'Invalid touch group']],
    ['label', [textUpTo(40), 'Invalid touch label/icon']],
    ['icon', [textUpTo(12), 'Invalid touch label/icon']],
    ['when', [among('always', ...TOUCH_CONTEXTS), 'Invalid touch context']],
  ]);

/** Returns a validated, frozen copy of a touch spec; throws on the first invalid field. */
export const touchSpec = (value: unknown): TouchSpec => touchLayout(value, true);

function touchLayout(value: unknown, allowVariants: boolean): TouchSpec {
  if (!isRecord(value)) throw new Error('Invalid touch definition');
  const look: Record<string, unknown> = {};
  for (const [field, given] of Object.entries(value)) {
    if (field === 'variants') {
      look.variants = touchVariants(given, allowVariants);
      continue;
    }
    const rule = touchRules.get(field);
    if (!rule) throw new Error(`Unknown touch option: ${field}`);
    const [valid, message] = rule;
    if (!valid(given)) throw new Error(message);
    look[field] = given;
  }
  return Object.freeze(look);
}

function touchVariants(value: unknown, allowVariants: boolean): TouchSpec['variants'] {
  if (!allowVariants || !isRecord(value) || !Object.keys(value).every(among(...TOUCH_CONTEXTS))) {
    throw new Error('Invalid touch variants');
  }
  return Object.freeze(
    Object.fromEntries(Object.entries(value).map(([context, look]) => [context, touchLayout(look, false)])),
  );
}
