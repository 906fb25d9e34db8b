// The presets' objects that have behaviour, or derive from the built-in ones.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS, type BuiltinObjectId } from '#content/definitions/objects/objectDefinitions.ts';
import { cloneData } from '#core/plainData.ts';
import { applyBehaviorSettings } from './applyBehaviorSettings.ts';
import { IMPACT_LEVELS } from './behaviorSettings.ts';

/**
 * Gives a copy, so that a preset can be changed or frozen without touching the shared table.
 */
export const builtinPreset = (id: BuiltinObjectId): AuthoredObject => cloneData(BUILTIN_OBJECTS[id]);

/**
 * Matches the button model: its base starts at y = −0.085 and its knob ends at 0.085, 0.17 in all.
 */
export const BUTTON_SIZE = [0.28, 0.17, 0.25] as const;

/**
 * `physics` replaces the built-in block as a whole and doesn't merge with it. The size is still
 * the built-in one, so presets that show the lamp model set their own.
 */
export const LAMP_DEFINITION: AuthoredObject = {
  ...builtinPreset('engine.lamp'),
  physics: { mode: 'fixed', mass: 2 },
};

/**
 * The size is that of the switch model: the plate gives width and height, and the thicker middle
 * piece gives the depth of 0.06.
 */
export const WALL_SWITCH_DEFINITION: AuthoredObject = {
  label: 'Wall switch',
  size: [0.14, 0.22, 0.06],
  color: 0xe8e4da,
  physics: { mode: 'fixed', mass: 1 },
  components: { switch: { initial: false, label: 'Toggle lamp' } },
};

/**
 * The angle is in radians: π / 2 is a quarter turn.
 */
export const DOOR_DEFINITION: AuthoredObject = {
  label: 'Door',
  size: [1, 2.1, 0.12],
  color: 0x886644,
  physics: { mode: 'fixed', mass: 10 },
  components: {
    door: {
      hinge: 'left',
      hingeDepth: 0,
      openAngle: Math.PI / 2,
      duration: 0.65,
      swing: 'away',
      locked: false,
    },
  },
};

/**
 * Starts out fixed. The settings name three occasions for the release: a health figure, an impact
 * level and zero health.
 */
export const BREAKAWAY_SIGN = applyBehaviorSettings(
  {
    label: 'Breakaway sign',
    size: [0.75, 1.9, 0.4],
    color: 0xe7bb45,
    physics: { mode: 'fixed', mass: 25 },
    components: { health: { maximum: 100 } },
  },
  { releaseHealth: 60, releaseImpact: IMPACT_LEVELS.normal, zeroOutcome: 'release' },
);

/**
 * The push is 0.6 times the damage, 72 for 120. The charge below keeps the same ratio with 84 for
 * 140.
 */
export const GAS_CANISTER = applyBehaviorSettings(
  {
    label: 'Gas canister',
    size: [0.55, 1, 0.55],
    color: 0xb94c32,
    physics: { mode: 'dynamic', mass: 18 },
    components: { health: { maximum: 60 } },
  },
  { explosion: true, explosionDamage: 120, explosionRadius: 5, explosionPush: 72, zeroOutcome: 'explode' },
);

/**
 * Has no health component, so its explosion is set as the outcome of the timer.
 */
export const CHARGE = applyBehaviorSettings(
  { label: 'Timed charge', size: [0.44, 0.28, 0.34], color: 0x4e6044, physics: { mode: 'fixed', mass: 3 } },
  {
    timer: true,
    duration: 3,
    timerOutcome: 'explode',
    explosion: true,
    explosionDamage: 140,
    explosionRadius: 6,
    explosionPush: 84,
  },
);

/**
 * `emitOnUse` is the sending half of the link. The preset's connection carries the signal on to
 * the charge.
 */
export const DETONATOR = applyBehaviorSettings(
  {
    label: 'Placed detonator',
    size: BUTTON_SIZE,
    color: 0xcc4439,
    physics: { mode: 'fixed', mass: 1 },
  },
  { interaction: true, prompt: 'Start charge', emitOnUse: true },
);
