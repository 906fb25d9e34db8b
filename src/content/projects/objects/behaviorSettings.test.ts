/*
 * Checks that guided settings survive the way into a definition and back. Generated settings go
 * through `applyBehaviorSettings`, are read with `behaviorSettings` and applied again, which must
 * give an equal definition. Fixed cases then pin the order of rules, the difference between a fuse
 * and a clean-up delay, and the messages for refused input.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { type AuthoredObject, objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { freezeData } from '#core/plainData.ts';
import { applyBehaviorSettings } from './applyBehaviorSettings.ts';
import { behaviorSettings, DAMAGE_SOURCES } from './behaviorSettings.ts';

const BOX: AuthoredObject = freezeData({ label: 'Box', size: [1, 1, 1], color: 0 });
/**
 * A minimal rule. Whether it counts as custom or reserved depends only on the id passed in.
 */
const rule = (id: string) => ({ id, event: 'object.created', conditions: [], actions: [{ type: 'toggle' }] });

const flag = fc.boolean();
const number = (min: number, max: number) => fc.double({ min, max, noNaN: true });
/**
 * No key is required, so runs also cover absent settings and their defaults. A replacement model
 * is always added, since `replace` is refused without one. Combinations that explode without the
 * explosion capability are filtered out, as a later case expects them to be refused.
 */
const anySettings = fc
  .record(
    {
      collision: flag,
      friction: number(0, 5),
      restitution: number(0, 1),
      initialHealth: number(0, 500),
      damageSources: fc.subarray([...DAMAGE_SOURCES]),
      releaseHealth: fc.option(number(0, 500)),
      releaseImpact: fc.option(number(0, 1e7)),
      releaseStopsDamage: flag,
      collisionDamage: number(0, 100),
      collisionDamageForce: number(0, 1e7),
      zeroOutcome: fc.constantFrom('custom', 'remove', 'release', 'explode', 'replace'),
      cleanupDelay: fc.oneof(fc.constant(0), number(0.01, 86_400)),
      interaction: flag,
      prompt: fc.string(),
      toggle: flag,
      emitOnUse: flag,
      timer: flag,
      duration: number(0.01, 60),
      restart: flag,
      cancelOnDeactivate: flag,
      timerOutcome: fc.constantFrom('remove', 'release', 'explode'),
      explosion: flag,
      explosionDamage: number(0, 999),
      explosionRadius: number(0.1, 100),
      explosionPush: number(0, 99),
    },
    { requiredKeys: [] },
  )
  .map((settings) => ({ ...settings, brokenAsset: 'town:rubble' }))
  .filter(
    ({ explosion, zeroOutcome, timerOutcome }) =>
      explosion || ![zeroOutcome, timerOutcome].includes('explode'),
  );

test('settings that are applied, read back and applied again give the same definition', () => {
  // One base has health and one has none, because the health settings only take effect where that
  // component exists.
  const anyBase = fc.constantFrom(BOX, { ...BOX, components: { health: { maximum: 500 } } });
  const anyRules = fc.subarray(['one', 'two', 'three'].map(rule));
  fc.assert(
    fc.property(anyBase, anySettings, anySettings, anyRules, (base, earlier, settings, rules) => {
      // `objectDefinition` is applied to both sides of the comparison, so they are compared in the
      // same form.
      const first = objectDefinition(applyBehaviorSettings(base, settings, rules));
      const read = behaviorSettings(first);
      expect(read.customRules).toEqual(rules);
      // Nothing of earlier settings stays behind, either.
      for (const start of [first, applyBehaviorSettings(base, earlier)]) {
        // The second start carries unrelated earlier settings and no custom rules. Equality shows
        // that old components and generated rules are replaced rather than merged.
        expect(objectDefinition(applyBehaviorSettings(start, read, read.customRules))).toEqual(first);
      }
    }),
    { numRuns: 500 },
  );
});

test('custom rules come first, and a clean-up delay is no fuse', () => {
  // A threshold of 0 must still produce its rule, and a delay of 30 must not be read back as a
  // fuse although it adds a timer component.
  const definition = applyBehaviorSettings(BOX, { releaseHealth: 0, cleanupDelay: 30 }, [rule('mine')]);
  expect(definition.behavior?.rules.map(({ id }) => id)).toEqual([
    'mine',
    'workshop-health-release',
    'workshop-start-cleanup',
    'workshop-finish-cleanup',
  ]);
  expect(behaviorSettings(definition)).toMatchObject({ timer: false, cleanupDelay: 30, releaseHealth: 0 });
});

// The null rule passes the list and prefix checks, so its message names the field at fault in the
// rule.
test.each([
  [{}, {}, 'Custom rules must be a JSON list'],
  [{}, [rule('workshop-light')], 'reserved workshop- prefix'],
  [{}, [null], 'behavior.rules[0].id'],
  [{ zeroOutcome: 'replace' }, [], 'Choose a broken replacement model'],
  [{ zeroOutcome: 'explode' }, [], 'Explode needs explosion capability'],
])('%o with the rules %j is refused', (settings, rules, message) => {
  expect(() => applyBehaviorSettings(BOX, settings, rules)).toThrow(message);
});
