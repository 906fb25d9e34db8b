// Touch settings and per-profile key overrides. Overrides apply when actions are read; registered profiles never change.
import {
  actionName,
  controlId,
  keyList,
  type TouchSpec,
  touchSpec,
} from '#content/definitions/input/inputBindings.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { savedChoice, savedNumber } from './savedValues.ts';

const TOUCH_MODES = ['auto', 'on', 'off'] as const;

/** A button has `keys`, an axis `negative` and `positive`. An empty list unbinds. */
export interface SavedBinding {
  readonly keys?: readonly string[];
  readonly negative?: readonly string[];
  readonly positive?: readonly string[];
}

/** Both records are keyed by action name and have no prototype. */
export interface ProfileOverride {
  readonly bindings: Readonly<Record<string, SavedBinding>>;
  readonly touch: Readonly<Record<string, TouchSpec>>;
}

export interface ControlPreferences {
  /** "auto" shows the touch controls on a device that has touch. */
  readonly touch: (typeof TOUCH_MODES)[number];
  /** Multiplies look drags. */
  readonly lookSensitivity: number;
  /** Multiplies the size of touch buttons. */
  readonly scale: number;
  readonly leftHanded: boolean;
  /** By the id of the input profile, without a prototype. */
  readonly profiles: Readonly<Record<string, ProfileOverride>>;
}

const MAX_ENTRIES = 64;

export function controlPreferences(value: unknown = {}): ControlPreferences {
  const { touch, lookSensitivity, scale, leftHanded, profiles } = fieldsOf(value);
  return {
    touch: savedChoice(TOUCH_MODES, touch, 'auto'),
    lookSensitivity: savedNumber(lookSensitivity, 0.25, 3, 1),
    scale: savedNumber(scale, 0.65, 1.5, 1),
    leftHanded: leftHanded === true,
    profiles: validEntries(profiles, controlId, profileOverride),
  };
}

function profileOverride(value: unknown): ProfileOverride {
  const { bindings, touch } = recordOnly(value);
  return {
    bindings: validEntries(bindings, actionName, savedBinding),
    touch: validEntries(touch, actionName, touchSpec),
  };
}

function savedBinding(value: unknown): SavedBinding {
  const saved = recordOnly(value);
  const binding: { -readonly [Field in keyof SavedBinding]: SavedBinding[Field] } = {};
  for (const field of ['keys', 'negative', 'positive'] as const) {
    // Whether interface keys suit the profile is decided where the binding is used.
    if (saved[field] !== undefined) binding[field] = keyList(saved[field], true);
  }
  return binding;
}

function recordOnly(value: unknown): Readonly<Record<string, unknown>> {
  if (!isRecord(value)) throw new Error('Expected a record');
  return value;
}

/** The entries whose name is valid and whose value can be read; the others are dropped. */
function validEntries<Value>(
  saved: unknown,
  validName: (name: string) => boolean,
  read: (value: unknown) => Value,
): Readonly<Record<string, Value>> {
  const valid: Record<string, Value> = Object.create(null);
  for (const [name, value] of Object.entries(fieldsOf(saved)).slice(0, MAX_ENTRIES)) {
    if (!validName(name)) continue;
    try {
      valid[name] = read(value);
    } catch {
      // An invalid entry is dropped.
    }
  }
  return valid;
}
