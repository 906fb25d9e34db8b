// The guided behaviour settings, as read from a definition. They own the rules whose ids begin with "workshop-".
import type { AuthoredRule } from '#content/definitions/objects/behaviorCatalog.ts';
import type { AuthoredObject, DamageSource } from '#content/definitions/objects/objectDefinition.ts';
import { fieldsOf } from '#core/plainData.ts';

export interface BehaviorSettings {
  readonly collision: boolean;
  readonly friction: number;
  readonly restitution: number;
  readonly initialHealth: number;
  readonly damageSources: readonly DamageSource[];
  /** Breaks loose at or below this health; null is off. */
  readonly releaseHealth: number | null;
  /** Breaks loose at this contact force, in newtons; null is off. */
  readonly releaseImpact: number | null;
  readonly releaseStopsDamage: boolean;
  /** Taken from a collision of at least `collisionDamageForce` newtons; 0 is off. */
  readonly collisionDamage: number;
  readonly collisionDamageForce: number;
  /** "custom" (no rule), "remove", "release", "explode" or "replace". */
  readonly zeroOutcome: string;
  /** The installed model for "replace". */
  readonly brokenAsset: string;
  /** Seconds from zero health until the object is removed; 0 keeps it. */
  readonly cleanupDelay: number;
  readonly interaction: boolean;
  readonly prompt: string;
  readonly toggle: boolean;
  /** Using the object sends Activate to linked objects. */
  readonly emitOnUse: boolean;
  /** Has a fuse, which Activate starts. */
  readonly timer: boolean;
  /** Seconds. */
  readonly duration: number;
  readonly restart: boolean;
  readonly cancelOnDeactivate: boolean;
  /** "remove", "release" or "explode". */
  readonly timerOutcome: string;
  readonly explosion: boolean;
  readonly explosionDamage: number;
  /** Metres. */
  readonly explosionRadius: number;
  readonly explosionPush: number;
  readonly customRules: readonly unknown[];
}

export const RULE_PREFIX = 'workshop-';
export const DAMAGE_SOURCES = ['bullet', 'explosion', 'collision', 'script'] as const;
/** Newtons. */
export const IMPACT_LEVELS = Object.freeze({ easy: 1000, normal: 6000, hard: 20000 });
export const BEHAVIOR_DEFAULTS = Object.freeze({
  friction: 0.7,
  collisionDamageForce: 1000,
  prompt: 'Use object',
  duration: 3,
  explosionDamage: 120,
  explosionRadius: 5,
  // What the game gives an explosion of this damage.
  explosionPush: 72,
});

export const isWorkshopRule = (rule: unknown): boolean => {
  const { id } = fieldsOf(rule);
  return typeof id === 'string' && id.startsWith(RULE_PREFIX);
};

/** The first condition or action of a type. */
const first = <Operation extends { readonly type: string }, Type extends Operation['type']>(
  operations: readonly Operation[] | undefined,
  type: Type,
) =>
  operations?.find((operation): operation is Extract<Operation, { type: Type }> => operation.type === type);

export function behaviorSettings({ physics, components = {}, behavior }: AuthoredObject): BehaviorSettings {
  const rules = behavior?.rules ?? [];
  const rule = (name: string): AuthoredRule | undefined => rules.find(({ id }) => id === RULE_PREFIX + name);
  const { health, timer, explosion } = components;
  const interaction = components.interaction === true ? {} : components.interaction;
  const [byHealth, byImpact, atZero] = ['health-release', 'impact-release', 'zero-health'].map(rule);
  const zeroAction = atZero?.actions[0]?.type ?? 'custom';
  const collision = rule('collision-damage');
  return {
    collision: physics?.collision !== false,
    friction: physics?.friction ?? BEHAVIOR_DEFAULTS.friction,
    restitution: physics?.restitution ?? 0,
    initialHealth: health?.initial ?? health?.maximum ?? 100,
    damageSources: [...(health?.sources ?? DAMAGE_SOURCES)],
    releaseHealth: first(byHealth?.conditions, 'healthBelow')?.value ?? null,
    releaseImpact: first(byImpact?.conditions, 'impactAbove')?.value ?? null,
    releaseStopsDamage: first((byHealth ?? byImpact ?? atZero)?.actions, 'release')?.disableDamage ?? false,
    collisionDamage: first(collision?.actions, 'damage')?.amount ?? 0,
    collisionDamageForce:
      first(collision?.conditions, 'impactAbove')?.value ?? BEHAVIOR_DEFAULTS.collisionDamageForce,
    zeroOutcome: zeroAction === 'replaceModel' ? 'replace' : zeroAction,
    brokenAsset: first(atZero?.actions, 'replaceModel')?.asset ?? '',
    cleanupDelay: first(rule('start-cleanup')?.actions, 'startTimer')?.duration ?? 0,
    interaction: interaction !== undefined,
    prompt: interaction?.label ?? BEHAVIOR_DEFAULTS.prompt,
    toggle: interaction?.toggle ?? false,
    emitOnUse: rule('use-signal') !== undefined,
    // A clean-up delay alone also needs the timer component.
    timer: timer !== undefined && (rule('start-fuse') !== undefined || !rule('start-cleanup')),
    duration: timer?.duration ?? BEHAVIOR_DEFAULTS.duration,
    restart: timer?.restart ?? false,
    cancelOnDeactivate: rule('cancel-fuse') !== undefined,
    timerOutcome: rule('finish-fuse')?.actions[0]?.type ?? 'remove',
    explosion: explosion !== undefined,
    explosionDamage: explosion?.damage ?? BEHAVIOR_DEFAULTS.explosionDamage,
    explosionRadius: explosion?.radius ?? BEHAVIOR_DEFAULTS.explosionRadius,
    explosionPush: explosion?.push ?? BEHAVIOR_DEFAULTS.explosionPush,
    customRules: rules.filter((one) => !isWorkshopRule(one)),
  };
}
