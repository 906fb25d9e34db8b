import { freezeData, isRecord } from '#core/plainData.ts';

/** What a screen can take from the game: the mouse, typing, looking, moving, and gameplay actions. */
export const CAPTURE_KEYS = Object.freeze(['cursor', 'keyboard', 'camera', 'movement', 'actions'] as const);
export type Capture = Readonly<Record<(typeof CAPTURE_KEYS)[number], boolean>>;

const LIFETIMES = ['session', 'round', 'transient', 'actor', 'persistent'] as const;
export type Lifetime = (typeof LIFETIMES)[number];

interface Behavior {
  readonly modal: boolean;
  readonly capture: Capture;
  /** Whether Back may close it. */
  readonly dismissible: boolean;
  /** Whether it takes part in Back at all. */
  readonly back: boolean;
  /** Whether it requests a local pause while open. */
  readonly pause: boolean;
  readonly lifetime: Lifetime;
}

const MENU: Behavior = {
  modal: true,
  capture: { cursor: true, keyboard: false, camera: true, movement: true, actions: true },
  dismissible: true,
  back: true,
  pause: false,
  lifetime: 'transient',
};
const NO_CAPTURE: Capture = {
  cursor: false,
  keyboard: false,
  camera: false,
  movement: false,
  actions: false,
};

export type Preset = 'menu' | 'picker' | 'conversation' | 'overlay' | 'system';

export const SCREEN_PRESETS: Readonly<Record<Preset, Behavior>> = freezeData({
  menu: MENU,
  /** A required decision: Back leaves it open. */
  picker: { ...MENU, dismissible: false },
  /** Typed input, such as chat. */
  conversation: { ...MENU, modal: false, capture: { ...MENU.capture, keyboard: true }, lifetime: 'session' },
  /** A passive display. */
  overlay: { ...MENU, modal: false, capture: NO_CAPTURE, back: false },
  /** The pause menu. */
  system: { ...MENU, pause: true, lifetime: 'session' },
} as const);

const SESSION: readonly Lifetime[] = ['session', 'round', 'transient', 'actor'];
const ROUND: readonly Lifetime[] = ['round', 'transient', 'actor'];
const ACTOR: readonly Lifetime[] = ['actor'];

/** The lifetimes that each event ends. */
export const LIFECYCLE_EVENTS = freezeData({
  'session-start': SESSION,
  'session-end': SESSION,
  'round-start': ROUND,
  'round-end': ROUND,
  'content-change': ROUND,
  death: ACTOR,
  respawn: ACTOR,
  'actor-change': ACTOR,
});
export type LifecycleEvent = keyof typeof LIFECYCLE_EVENTS;

export interface ScreenDefinition extends Behavior {
  readonly id: string;
  readonly label: string;
  readonly preset: Preset;
  /** Whether it is open at most once per owner. */
  readonly single: boolean;
}

export interface ScreenSettings extends Partial<Omit<ScreenDefinition, 'id' | 'capture'>> {
  readonly capture?: Partial<Capture>;
}

const ID = /^[a-z][\w-]*(?:\.[\w-]+)+$/i;
const MAX_ID_LENGTH = 96;
const MAX_LABEL_LENGTH = 80;
const FLAGS = ['modal', 'dismissible', 'back', 'pause', 'single'] as const;
const OVERRIDES: readonly string[] = [...FLAGS, 'capture', 'lifetime'];

/** Validates the settings and applies them over their preset. */
export function screenDefinition(id: string, settings: ScreenSettings = {}): ScreenDefinition {
  const { preset = 'menu', label, ...overrides } = settings;
  if (typeof id !== 'string' || id.length > MAX_ID_LENGTH || !ID.test(id)) {
    throw new Error(`Screen ID "${id}" must be namespaced, e.g. "mymode.shop"`);
  }
  if (!Object.hasOwn(SCREEN_PRESETS, preset)) {
    throw new Error(`Unknown screen preset "${preset}"; use ${Object.keys(SCREEN_PRESETS).join(', ')}`);
  }
  const unknown = Object.keys(overrides).find((key) => !OVERRIDES.includes(key));
  if (unknown !== undefined) throw new Error(`Unknown screen setting "${unknown}"`);
  const base = { ...SCREEN_PRESETS[preset], single: true };
  for (const key of FLAGS) {
    const value = overrides[key];
    if (value === undefined) continue;
    if (typeof value !== 'boolean') throw new Error(`Screen setting "${key}" must be boolean`);
    base[key] = value;
  }
  const { lifetime = base.lifetime } = overrides;
  if (!LIFETIMES.includes(lifetime)) throw new Error(`Screen lifetime must be ${LIFETIMES.join(', ')}`);
  return Object.freeze({
    ...base,
    id,
    label: String(label ?? id).slice(0, MAX_LABEL_LENGTH),
    preset,
    lifetime,
    capture: mergeCapture(base.capture, overrides.capture),
  });
}

function mergeCapture(base: Capture, given: unknown): Capture {
  if (given === undefined) return base;
  if (!isRecord(given)) throw new Error('Screen capture must be an object');
  const keys = Object.keys(given);
  const unknown = keys.find((key) => !Object.hasOwn(base, key));
  if (unknown !== undefined) {
    throw new Error(`Unknown screen capture "${unknown}"; use ${CAPTURE_KEYS.join(', ')}`);
  }
  const invalid = keys.find((key) => typeof given[key] !== 'boolean');
  if (invalid !== undefined) throw new Error(`Screen capture "${invalid}" must be true or false`);
  return Object.freeze({ ...base, ...given });
}
