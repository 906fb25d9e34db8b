// What effort costs and rest gives back, as the running mode has it. The server, its clients and the characters of
// the game read it from the class of the mode, so nobody has to be told.
import { CHARACTER } from '#content/stock/character.ts';
import { isWithin } from '#core/checks.ts';
import { freezeData, isRecord } from '#core/plainData.ts';
import type { CharacterRules } from './characterWorld.ts';

export interface StaminaPolicy {
  /** False: sprints and jumps cost nothing. Swimming always does. */
  readonly enabled: boolean;
  readonly sprint: {
    /** Points a second. */
    readonly drain: number;
    /** Points a second, at rest out of the water. */
    readonly regen: number;
    /** Seconds of rest before any come back. */
    readonly regenDelay: number;
    /** Points: who ran dry sprints again from here. */
    readonly recoverAt: number;
  };
  readonly jump: {
    /** Points. */
    readonly cost: number;
    /** Points that one must have. */
    readonly minimum: number;
    /** Whether those who ran dry can jump. */
    readonly whenExhausted: boolean;
    /** Whether time in the air is rest. */
    readonly airRest: boolean;
  };
  /** Points a second. */
  readonly swim: { readonly idleDrain: number; readonly moveDrain: number };
}

export const DEFAULT_STAMINA: StaminaPolicy = freezeData({
  enabled: true,
  sprint: {
    drain: CHARACTER.sprintDrain,
    regen: CHARACTER.staminaRegen,
    regenDelay: CHARACTER.staminaRegenDelay,
    recoverAt: CHARACTER.sprintRecover,
  },
  jump: { cost: 0, minimum: 0, whenExhausted: true, airRest: true },
  swim: { idleDrain: CHARACTER.staminaDrainIdle, moveDrain: CHARACTER.staminaDrainSwim },
});

/** The most that a number may be; settings without one are flags. */
const highest: Readonly<Record<string, number>> = {
  drain: 1000,
  regen: 1000,
  regenDelay: 60,
  recoverAt: CHARACTER.stamina,
  cost: CHARACTER.stamina,
  minimum: CHARACTER.stamina,
  idleDrain: 1000,
  moveDrain: 1000,
};

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  isRecord(value) && [Object.prototype, null].includes(Object.getPrototypeOf(value));

/** The policy that a mode asks for: nothing, false, or changes to the standard rules. Throws the first mistake. */
export function resolveStaminaPolicy(value: unknown): StaminaPolicy {
  if (value === undefined || value === null) return DEFAULT_STAMINA;
  if (value === false) return freezeData({ ...DEFAULT_STAMINA, enabled: false });
  if (!isPlainRecord(value)) throw new Error('Mode stamina must be null, false or a plain object');

  const { sprint, jump, swim } = DEFAULT_STAMINA;
  const sections = new Map<string, Record<string, unknown>>([
    ['sprint', { ...sprint }],
    ['jump', { ...jump }],
    ['swim', { ...swim }],
  ]);
  for (const [name, changes] of Object.entries(value)) {
    const section = sections.get(name);
    if (!section) throw new Error(`Unknown stamina section: ${name}`);
    if (!isPlainRecord(changes)) throw new Error(`Stamina ${name} must be a plain object`);
    for (const [field, setting] of Object.entries(changes)) {
      if (!Object.hasOwn(section, field)) throw new Error(`Unknown stamina setting: ${name}.${field}`);
      checkSetting(`${name}.${field}`, highest[field], setting);
      section[field] = setting;
    }
  }
  return freezeData({ enabled: true, ...Object.fromEntries(sections) }) as unknown as StaminaPolicy;
}

function checkSetting(name: string, most: number | undefined, setting: unknown): void {
  if (most === undefined) {
    if (typeof setting !== 'boolean') throw new Error(`Stamina ${name} must be true or false`);
  } else if (!isWithin(setting, 0, most)) {
    throw new Error(`Stamina ${name} must be a number from 0 to ${most}`);
  }
}

const resolved = new WeakMap<object, { readonly from: unknown; readonly policy: StaminaPolicy }>();

/** The policy of a mode's class, which is worked out again only when the class has another value. */
export function staminaPolicyFor(modeClass: CharacterRules | undefined): StaminaPolicy {
  if (!modeClass) return DEFAULT_STAMINA;
  const from = modeClass.stamina;
  const known = resolved.get(modeClass);
  if (known && known.from === from) return known.policy;
  const policy = resolveStaminaPolicy(from);
  resolved.set(modeClass, { from, policy });
  return policy;
}
