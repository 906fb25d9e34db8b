// The mode's stamina costs and regeneration. Server, clients and NPCs all read them from the mode's class, so they need
// no replication.
import { CHARACTER } from '#content/stock/character.ts';
import { isWithin } from '#core/checks.ts';
import { freezeData, isPlainRecord } from '#core/plainData.ts';
import type { CharacterRules } from '../characterWorld.ts';

export interface StaminaPolicy {
  /** If false, sprinting and jumping are free. Swimming always costs stamina. */
  readonly enabled: boolean;
  readonly sprint: {
    /** Points per second. */
    readonly drain: number;
    /** Points per second, at rest out of the water. */
    readonly regen: number;
    /** Seconds of rest before regeneration starts. */
    readonly regenDelay: number;
    /** Points at which an exhausted character can sprint again, and at which a swimmer stops sprinting. */
    readonly recoverAt: number;
  };
  readonly jump: {
    /** Points. */
    readonly cost: number;
    /** Points required to jump. */
    readonly minimum: number;
    /** Whether exhausted characters can jump. */
    readonly whenExhausted: boolean;
    /** Whether time in the air counts as rest. */
    readonly airRest: boolean;
  };
  /** Points per second. */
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

/** The maximum of each numeric setting. Settings not listed are booleans. */
const SETTING_MAXIMA: Readonly<Record<string, number>> = {
  drain: 1000,
  regen: 1000,
  regenDelay: 60,
  recoverAt: CHARACTER.stamina,
  cost: CHARACTER.stamina,
  minimum: CHARACTER.stamina,
  idleDrain: 1000,
  moveDrain: 1000,
};

/** Resolves a mode's stamina setting: absent, false, or overrides of the defaults. Throws on the first error. */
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
      checkSetting(`${name}.${field}`, SETTING_MAXIMA[field], setting);
      section[field] = setting;
    }
  }
  return freezeData({ enabled: true, ...Object.fromEntries(sections) }) as unknown as StaminaPolicy;
}

function checkSetting(name: string, max: number | undefined, setting: unknown): void {
  if (max === undefined) {
    if (typeof setting !== 'boolean') throw new Error(`Stamina ${name} must be true or false`);
  } else if (!isWithin(setting, 0, max)) {
    throw new Error(`Stamina ${name} must be a number from 0 to ${max}`);
  }
}

const resolved = new WeakMap<object, { readonly from: unknown; readonly policy: StaminaPolicy }>();

/** The policy of a mode class, cached until its `stamina` value changes. */
export function staminaPolicyFor(modeClass: CharacterRules | undefined): StaminaPolicy {
  if (!modeClass) return DEFAULT_STAMINA;
  const from = modeClass.stamina;
  const known = resolved.get(modeClass);
  if (known && known.from === from) return known.policy;
  const policy = resolveStaminaPolicy(from);
  resolved.set(modeClass, { from, policy });
  return policy;
}
