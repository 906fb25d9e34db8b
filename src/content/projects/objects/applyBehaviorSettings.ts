// Turns the guided behaviour settings into components, physics values and rules.
import type { ObjectEventId } from '#content/definitions/objects/behaviorCatalog.ts';
import { objectBehavior } from '#content/definitions/objects/behaviorRules.ts';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { assert } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import {
  BEHAVIOR_DEFAULTS,
  type BehaviorSettings,
  DAMAGE_SOURCES,
  isWorkshopRule,
  RULE_PREFIX,
} from './behaviorSettings.ts';

/**
 * Settings after the defaults are applied: those with a default are present, the others may be
 * absent.
 */
type Settings = Partial<BehaviorSettings> & Pick<BehaviorSettings, keyof typeof BEHAVIOR_DEFAULTS>;

const REMOVE = { type: 'remove' };
const EXPLODE_AND_REMOVE = [{ type: 'explode' }, REMOVE];

/** Returns a new definition. The author's own rules come first, unchanged. */
export function applyBehaviorSettings(
  definition: AuthoredObject,
  given: Partial<BehaviorSettings>,
  customRules: unknown = [],
): AuthoredObject {
  // A key given as undefined would still replace its default, so callers should leave such keys
  // out.
  const settings = { ...BEHAVIOR_DEFAULTS, ...given };
  const { collision, friction, restitution = 0 } = settings;
  const components = componentsWith(definition.components ?? {}, settings);
  assert(Array.isArray(customRules), 'Custom rules must be a JSON list');
  // Reserved ids are refused because reading the settings back would take such a rule for a
  // generated one and drop it from the custom rules.
  assert(
    !customRules.some(isWorkshopRule),
    'Custom rule IDs cannot start with the reserved workshop- prefix',
  );
  const rules = [...customRules, ...workshopRules(settings)];
  // A mode in the definition wins over `fixed`, but collision, friction and restitution come after
  // the spread, so the settings win over earlier physics values.
  return cloneData({
    ...definition,
    physics: { mode: 'fixed', ...definition.physics, collision: collision !== false, friction, restitution },
    components,
    behavior: objectBehavior({ version: 1, rules }, { ...components }),
  });
}

function componentsWith(components: ObjectComponents, settings: Settings): ObjectComponents {
  // These three components belong to the settings. They are taken out first, so that switching one
  // off removes it instead of leaving the old one behind.
  const { interaction: _interaction, timer: _timer, explosion: _explosion, ...kept } = components;
  const { health } = kept;
  const { initialHealth, damageSources = DAMAGE_SOURCES, prompt, toggle = false } = settings;
  const { cleanupDelay = 0, duration, restart = false } = settings;
  const { explosionDamage: damage, explosionRadius: radius, explosionPush: push } = settings;
  // Health is adjusted only where the definition already has it; the settings cannot add it.
  // Without an initial value, the object starts at its maximum. An empty prompt falls back to the
  // default label.
  return {
    ...kept,
    ...(health && {
      health: { ...health, initial: initialHealth ?? health.maximum, sources: damageSources },
    }),
    ...(settings.interaction && { interaction: { label: prompt || BEHAVIOR_DEFAULTS.prompt, toggle } }),
    ...((settings.timer || cleanupDelay > 0) && { timer: { duration, restart } }),
    ...(settings.explosion && { explosion: { damage, radius, push } }),
  };
}

/**
 * Builds the generated rules in a fixed order, each under a fixed name. `behaviorSettings` finds
 * them again by these names and reads values out of their conditions and actions, so a change here
 * needs the same change there.
 */
function workshopRules(settings: Settings): object[] {
  const { releaseHealth = null, releaseImpact = null, collisionDamage = 0, cleanupDelay = 0 } = settings;
  const { timer, timerOutcome, zeroOutcome } = settings;
  const rules: object[] = [];
  const add = (name: string, event: ObjectEventId, actions: object[], ...conditions: object[]): void => {
    rules.push({ id: RULE_PREFIX + name, event, conditions, actions });
  };
  const release = [{ type: 'release', disableDamage: settings.releaseStopsDamage ?? false }];
  const impactAbove = (value: number) => ({ type: 'impactAbove', value });
  const timerNamed = (value: string) => ({ type: 'timerName', value });

  // The comparison is with null because 0 is a real threshold, not off.
  if (releaseHealth !== null) {
    add('health-release', 'object.damaged', release, { type: 'healthBelow', value: releaseHealth });
  }
  if (releaseImpact !== null) add('impact-release', 'object.impact', release, impactAbove(releaseImpact));
  if (collisionDamage > 0) {
    const damage = { type: 'damage', amount: collisionDamage };
    add('collision-damage', 'object.impact', [damage], impactAbove(settings.collisionDamageForce));
  }
  // The fuse takes its duration from the timer component, so `startTimer` names none. Fuse and
  // clean-up can run on one object; the `timerName` condition keeps the end of one from triggering
  // the other's outcome.
  if (timer) {
    add('start-fuse', 'object.activated', [{ type: 'startTimer', name: 'fuse' }]);
    if (settings.cancelOnDeactivate) {
      add('cancel-fuse', 'object.deactivated', [{ type: 'cancelTimer', name: 'fuse' }]);
    }
    // A timer outcome other than `release` or `explode`, including an absent one, removes the
    // object.
    const otherwise = timerOutcome === 'release' ? { type: 'release' } : REMOVE;
    const outcome = timerOutcome === 'explode' ? EXPLODE_AND_REMOVE : [otherwise];
    add('finish-fuse', 'object.timerFinished', outcome, timerNamed('fuse'));
  }
  if (settings.emitOnUse) add('use-signal', 'object.used', [{ type: 'emit', input: 'activate' }]);
  // `custom` produces no rule, which is also how it is read back: a missing `zero-health` rule
  // gives `custom`.
  if (zeroOutcome && zeroOutcome !== 'custom') {
    add('zero-health', 'object.zeroHealth', zeroOutcome === 'release' ? release : destruction(settings));
  }
  // The delay stands in the action itself. With a delay of 30 and the default duration of 3, the
  // component holds 3 and this rule starts a timer of 30.
  if (cleanupDelay > 0) {
    add('start-cleanup', 'object.zeroHealth', [
      { type: 'startTimer', name: 'cleanup', duration: cleanupDelay },
    ]);
    add('finish-cleanup', 'object.timerFinished', [REMOVE], timerNamed('cleanup'));
  }
  return rules;
}

function destruction({ zeroOutcome, brokenAsset }: Settings): object[] {
  if (zeroOutcome === 'remove') return [REMOVE];
  if (zeroOutcome === 'explode') return EXPLODE_AND_REMOVE;
  // An unknown outcome ends here as well, with the same message as a replacement without a model.
  assert(zeroOutcome === 'replace' && brokenAsset, 'Choose a broken replacement model');
  return [{ type: 'replaceModel', asset: brokenAsset }];
}
