/*
 * Checks the validator of object definitions and the registry that stores its results. The first
 * suite feeds it broken definitions, then one that is valid but incomplete, to see the defaults
 * filled in. The second adds definitions to a fresh registry, reads them back, and confirms that a
 * refused one leaves no trace. Both build their input from the same small valid box, so each case
 * shows just what it changes.
 */
import { describe, expect, it } from 'vitest';
import { objectDefinition } from './objectDefinition.ts';
import { ObjectDefinitions } from './objectDefinitions.ts';

/**
 * The smallest valid definition: physics and components may be left out. Changes are spread last,
 * so they can replace a valid field with a broken one.
 */
const box = (changes: object = {}) => ({ label: 'Box', size: [1, 1, 1], color: 0, ...changes });
const having = (components: object, changes: object = {}) => box({ components, ...changes });
/**
 * A rule that releases the object, which is refused when the physics mode is "none". It omits
 * `conditions` and `disableDamage` so that the defaults test can see them added.
 */
const releasing = {
  version: 1,
  rules: [{ id: 'r', event: 'object.used', actions: [{ type: 'release' }] }],
};
const light = { type: 'point', intensity: 1, range: 1, color: 0, on: true };

describe('object definitions', () => {
  // The rows also pin the order of the checks. A definition with both an unknown component and an
  // extra field reports the component, and NaN as a colour fails the plain data check before the
  // colour check. Physics without a mode is refused, since "fixed" is assumed just when physics is
  // absent or null. `toString` must fail as a component although every plain object inherits it,
  // hence the own-key lookup. Health of 150 fails against its own maximum of 100, not a fixed
  // limit.
  it.each([
    [null, 'Object needs a label and size in meters'],
    [[], 'Object needs a label and size in meters'],
    [box({ label: '' }), 'Object needs a label and size in meters'],
    [box({ label: 'x'.repeat(81) }), 'Object needs a label and size in meters'],
    [box({ size: [1, 1, 0.01] }), 'Object needs a label and size in meters'],
    [box({ size: [1, 1] }), 'Object needs a label and size in meters'],
    [box({ color: 0x1000000 }), 'Invalid object color'],
    [box({ model: 'x'.repeat(129) }), 'Object model must be a registered model ID'],
    [box({ asset: 'no colon' }), 'Invalid installed model asset ID'],
    [box({ asset: 'a:b', assetYaw: 0.5 }), 'Installed model orientation must be a quarter turn'],
    [box({ assetYaw: 0 }), 'Installed model orientation must be a quarter turn'],
    [box({ model: 'm', asset: 'a:b' }), 'Choose an imported model or installed asset'],
    [box({ physics: { mass: 10 } }), 'Invalid object physics'],
    [box({ physics: { mode: 'fixed', mass: 0.005 } }), 'Invalid object physics'],
    [box({ physics: 'fixed' }), 'Invalid object physics'],
    [box({ physics: { mode: 'fixed', friction: 6 } }), 'Invalid object friction, restitution or collision'],
    [box({ components: [] }), 'Object capabilities must be named settings'],
    [having({ wheel: {} }, { extra: 1 }), 'Invalid or unsupported object component: wheel'],
    [having({ constructor: {} }), 'Unsafe content key'],
    [having({ toString: {} }), 'Invalid or unsupported object component: toString'],
    [having({ switch: false }), 'Invalid or unsupported object component: switch'],
    [having({ switch: {} }), 'Invalid or unsupported object component: switch'],
    [
      having({ switch: { initial: true, label: 'x'.repeat(81) } }),
      'Invalid or unsupported object component: switch',
    ],
    [having({ light: { ...light, range: 0.5 } }), 'Invalid or unsupported object component: light'],
    [having({ light: { ...light, type: 'sun' } }), 'Invalid or unsupported object component: light'],
    [having({ health: { maximum: 100, initial: 150 } }), 'Invalid or unsupported object component: health'],
    [
      having({ health: { maximum: 100, sources: ['fire'] } }),
      'Invalid or unsupported object component: health',
    ],
    [having({ trigger: { radius: 51 } }), 'Invalid or unsupported object component: trigger'],
    [having({ interaction: { toggle: 1 } }), 'Invalid or unsupported object component: interaction'],
    [having({ timer: { duration: 0 } }), 'Invalid or unsupported object component: timer'],
    [
      having({ explosion: { damage: 1, radius: 1, push: -1 } }),
      'Invalid or unsupported object component: explosion',
    ],
    [having({ door: { hinge: 'top' } }), 'Invalid door hinge'],
    [box({ extra: 1 }), 'Unsupported object definition field'],
    [
      having({ door: {} }, { size: [1, 2, 2.5] }),
      'Door behavior needs fixed solid physics and depth at most 2 meters',
    ],
    [
      having({ door: true }, { physics: { mode: 'fixed', collision: false } }),
      'Door behavior needs fixed solid physics and depth at most 2 meters',
    ],
    [box({ behavior: null }), 'behavior: expected version 1 and at most 64 rules'],
    [box({ physics: { mode: 'none' }, behavior: releasing }), 'Release needs a physical object'],
    [box({ color: Number.NaN }), 'Expected finite, acyclic JSON data'],
  ])('case %#: %j', (value, problem) => {
    // An Error as the expectation compares the whole message, where a string would accept a part
    // of it.
    expect(() => objectDefinition(value)).toThrow(new Error(problem));
  });

  it('get their defaults without mutating the input', () => {
    // Values that are falsy but valid: a switch label may be empty, unlike the object's own, and
    // initial health may be 0. `interaction: true` passes because both of its settings are
    // optional.
    const authored = having(
      { switch: { initial: false, label: '' }, health: { maximum: 5, initial: 0 }, interaction: true },
      { asset: 'a:b', assetYaw: Math.PI / 2, physics: { mode: 'dynamic', mass: 3 }, behavior: releasing },
    );
    // A separate copy is needed to notice mutation; comparing the input with itself would prove
    // nothing.
    const before = structuredClone(authored);
    expect(objectDefinition(authored)).toEqual({
      ...before,
      physics: { mode: 'dynamic', mass: 3, friction: 0.7, restitution: 0, collision: true },
      behavior: {
        version: 1,
        rules: [
          { ...releasing.rules[0], conditions: [], actions: [{ type: 'release', disableDamage: false }] },
        ],
      },
    });
    expect(authored).toEqual(before);
    // Null physics counts as absent and becomes "fixed" with the default mass, and missing
    // components become an empty record.
    expect(objectDefinition(box({ physics: null }))).toMatchObject({
      physics: { mode: 'fixed', mass: 10 },
      components: {},
    });
  });
});

describe('the objects of a world', () => {
  it('begin with those of the program and grow with its packages', () => {
    const objects = new ObjectDefinitions();
    expect(objects.define('pkg', 'pkg.crate', box())).toBe('pkg.crate');
    // The order matters: a Map lists its entries as they were inserted, so the built-ins precede
    // those of packages.
    expect(objects.list().map(({ id, owner }) => [id, owner])).toEqual([
      ['engine.button', 'engine'],
      ['engine.lamp', 'engine'],
      ['engine.crate', 'engine'],
      ['engine.trigger', 'engine'],
      ['pkg.crate', 'pkg'],
    ]);
    // The cast drops `readonly` so the test can write to the copy. The second `get` must still
    // return the stored label.
    const copy = objects.get('engine.crate') as { label: string };
    expect(copy).toMatchObject({ physics: { mode: 'dynamic', mass: 20, friction: 0.7, collision: true } });
    copy.label = 'Mine';
    expect(objects.get('engine.crate').label).toBe('Breakable crate');
  });

  // Each attempt carries the invalid colour -1, yet just `pkg.bad` reports it, so the ID and
  // duplicate checks come first. `pkg.a b` has the right prefix but is no valid ID.
  it.each([
    ['pkg', 'other.crate', 'Object ID must start with package ID and a dot'],
    ['pkg', 'pkg.a b', 'Object ID must start with package ID and a dot'],
    ['pkg', 'pkg.here', 'Object already defined: pkg.here'],
    ['engine', 'engine.button', 'Object already defined: engine.button'],
    ['pkg', 'pkg.bad', 'Invalid object color'],
  ])('refuse %s’s %s', (owner, id, problem) => {
    const objects = new ObjectDefinitions();
    objects.define('pkg', 'pkg.here', box());
    expect(() => objects.define(owner, id, box({ color: -1 }))).toThrow(new Error(problem));
    // Four built-ins and `pkg.here` make five. The validator throws before the map is written, so
    // nothing is left half defined.
    expect(objects.definitions.size).toBe(5);
    expect(() => objects.get('pkg.bad')).toThrow(new Error('Unknown object definition: pkg.bad'));
  });
});
