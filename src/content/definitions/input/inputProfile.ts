// An input profile maps keys and touch buttons to actions. All other code reads actions only.
import { isRecord } from '#core/plainData.ts';
import { actionName, keyList, type TouchSpec, touchSpec } from './inputBindings.ts';
import { TOUCH_DEFAULTS } from './touchDefaults.ts';

interface ActionBase {
  /** Shown in settings and help. */
  readonly label?: string;
  /** Its button on touch screens. */
  readonly touch?: TouchSpec;
  /** The action is suppressed while a screen captures this group. */
  readonly captureGroup?: 'movement' | 'actions';
}

/** On or off. */
interface ButtonAction extends ActionBase {
  /** A "button" is on or off, an "axis" a value from −1 to 1. */
  readonly type: 'button';
  /** Key codes, such as "KeyE" or "MouseLeft". */
  readonly keys: readonly string[];
  /** UI profiles only: held rather than tapped. */
  readonly continuous?: boolean;
}

/** From −1 to 1. */
interface AxisAction extends ActionBase {
  readonly type: 'axis';
  /** Keys for −1. */
  readonly negative: readonly string[];
  /** Keys for 1. */
  readonly positive: readonly string[];
}

export type InputAction = ButtonAction | AxisAction;

/** A profile as authors write it. */
export interface AuthoredInputProfile {
  readonly apiVersion: 1;
  readonly label?: string;
  /** A profile of UI actions, which work while a screen has keyboard focus. */
  readonly ui?: boolean;
  /** Fires weapons and changes items. */
  readonly weapons?: boolean;
  /** By action name. Names such as `fire`, `jump`, `moveX` and `interact` have a fixed meaning. */
  readonly actions: Readonly<Record<string, InputAction>>;
}

export interface InputProfile extends AuthoredInputProfile {
  readonly id: string;
  readonly weapons: boolean;
}

const MAX_ACTIONS = 32;
const AXES = new Set(['moveX', 'moveY', 'lean']);
const BUTTONS = new Set([
  'sprint',
  'crouch',
  'prone',
  'aim',
  'fire',
  'jump',
  'reload',
  'interact',
  'up',
  'down',
  'fire2',
  'switchSeat',
]);

/** Returns a validated, frozen copy of a profile; throws on the first error. */
export function inputDefinition(value: Readonly<Record<string, unknown>> & { id: string }): InputProfile {
  const { ui, actions, weapons } = value;
  if (ui !== undefined && typeof ui !== 'boolean') throw new Error('Invalid UI input policy');
  if (!isRecord(actions) || Object.keys(actions).length > MAX_ACTIONS) {
    throw new Error(`Input profiles need at most ${MAX_ACTIONS} actions`);
  }
  const checked = Object.entries(actions).map(([name, action]) => [
    name,
    inputAction(name, action, ui === true),
  ]);
  return Object.freeze({
    ...value,
    weapons: weapons === true,
    actions: Object.freeze(Object.fromEntries(checked)),
  }) as unknown as InputProfile;
}

function inputAction(name: string, value: unknown, ui: boolean): InputAction {
  if (!actionName(name)) throw new Error('Invalid input action name');
  const action: Record<string, unknown> = isRecord(value) ? { ...value } : {};
  const { type, label, touch, captureGroup, continuous } = action;
  if ((AXES.has(name) && type !== 'axis') || (BUTTONS.has(name) && type !== 'button')) {
    const cause = `${name} must be ${AXES.has(name) ? 'an "axis"' : 'a "button"'}`;
    throw new Error('Invalid standard action type', { cause });
  }
  const { label: defaultLabel, ...defaultTouch } = Object.hasOwn(TOUCH_DEFAULTS, name)
    ? (TOUCH_DEFAULTS[name] ?? {})
    : {};
  if (label !== undefined && (typeof label !== 'string' || label.length > 80)) {
    throw new Error('Invalid action label');
  }
  if (touch !== undefined && !isRecord(touch)) throw new Error('Invalid touch definition');
  const shown = touchSpec({ ...defaultTouch, ...touch });
  if (captureGroup !== undefined && captureGroup !== 'movement' && captureGroup !== 'actions') {
    throw new Error('Invalid action captureGroup');
  }
  if (ui && type !== 'button') throw new Error('UI input actions must be buttons');
  if (continuous !== undefined && (typeof continuous !== 'boolean' || !ui)) {
    throw new Error('Continuous UI actions need a boolean');
  }
  return Object.freeze({
    ...action,
    ...((label ?? defaultLabel) === undefined ? {} : { label: label ?? defaultLabel }),
    touch: shown,
    ...keysOf(action, ui),
  }) as unknown as InputAction;
}

function keysOf({ type, keys, negative, positive }: Record<string, unknown>, ui: boolean): object {
  if (type === 'button') return { keys: keyList(keys, ui) };
  if (type === 'axis') return { negative: keyList(negative, ui), positive: keyList(positive, ui) };
  throw new Error('Unknown input action type');
}
