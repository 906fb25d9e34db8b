/*
 * Tests validation of assemblies, the bounds computed from their parts, and the registry that
 * keeps them by package. `assembly` builds a valid document of four parts; `withState`, `wire` and
 * `joint` each vary one area of it. Refused cases mostly break one rule, and the accepted ones
 * show what validation fills in.
 */
import { describe, expect, it } from 'vitest';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { assemblyBounds } from './assemblyBounds.ts';
import { validateAssembly } from './assemblyCheck.ts';
import { AssemblyDefinitions } from './assemblyDefinitions.ts';

const {
  'engine.button': button,
  'engine.lamp': lamp,
  'engine.crate': crate,
  'engine.trigger': area,
} = BUILTIN_OBJECTS;
/**
 * Without a `state` in the changes, the part gets the initial state of its definition.
 */
const part = (id: string, definition: object, changes: object = {}) => ({
  id,
  definition,
  position: [0, 0, 0],
  rotation: [0, 0, 0],
  ...changes,
});
/**
 * `wire` and `joint` refer to these part ids, so a case that replaces `parts` can't rely on them.
 */
const assembly = (changes: object = {}) => ({
  format: 'zembrick.assembly',
  formatVersion: 1,
  label: 'Lit sign',
  parts: [part('switch', button), part('lamp', lamp), part('crate', crate), part('area', area)],
  ...changes,
});
const withState = (state: unknown, definition: object = crate) =>
  assembly({ parts: [part('one', definition, { state })] });
const wire = (from: string, to: string, input = 'power') => assembly({ connections: [{ from, to, input }] });
/**
 * Valid as it stands, as the round trip below confirms, so a refusal comes from the changes.
 */
const joint = (changes: object = {}) =>
  assembly({
    joints: [
      {
        from: 'lamp',
        to: 'crate',
        type: 'weld',
        length: 3,
        anchorA: [0, 0, 0],
        anchorB: [0, 0, 0],
        axis: [0, 1, 0],
        ...changes,
      },
    ],
  });

const NO_PARTS = 'An assembly needs a name and 1–64 parts';
const BAD_PART = 'Invalid or duplicate assembly part';
const BAD_STATE = 'Invalid assembly part state';
const BAD_LINK = 'Invalid assembly signal connection';
const BAD_JOINT = 'Invalid assembly physical joint';

describe('an assembly', () => {
  // The limits are exceeded by one: 65 parts, 257 connections, 101 health. The note alone fills 1
  // MiB, so the rest of the document takes it over. The 257 nulls aren't valid connections either,
  // but their number is reported first. An `anchorB` of undefined is not JSON data, so it gets
  // that message instead of the one for joints.
  it.each<[unknown, string]>([
    [null, 'Unsupported assembly format/version'],
    [assembly({ formatVersion: 2 }), 'Unsupported assembly format/version'],
    [assembly({ label: '  ' }), NO_PARTS],
    [assembly({ parts: [] }), NO_PARTS],
    [assembly({ parts: Array.from({ length: 65 }, (_, n) => part(`p${n}`, area)) }), NO_PARTS],
    [assembly({ note: 'x'.repeat(2 ** 20) }), 'Assembly data exceeds 1 MiB; keep model files in packages'],
    [assembly({ joints: {} }), 'Assembly connection/joint limits exceeded'],
    [assembly({ connections: Array(257).fill(null) }), 'Assembly connection/joint limits exceeded'],
    [assembly({ parts: [part('a', area), part('a', area)] }), BAD_PART],
    [assembly({ parts: [part('a b', area)] }), BAD_PART],
    [assembly({ parts: [part('a', area, { position: [0, 0, 1e6] })] }), BAD_PART],
    [assembly({ parts: [part('a', { ...area, color: -1 })] }), 'Invalid object color'],
    [withState('on'), BAD_STATE],
    [withState({ on: 1 }), BAD_STATE],
    [withState({ health: 101 }), BAD_STATE],
    [withState({ health: 0 }, area), BAD_STATE],
    [withState({ open: true }), BAD_STATE],
    [withState({ frozen: false }, button), 'Only dynamic or released parts can be unfrozen'],
    [wire('switch', 'nowhere'), BAD_LINK],
    [wire('lamp', 'switch'), BAD_LINK],
    [wire('switch', 'crate'), BAD_LINK],
    [wire('switch', 'lamp', 'blink'), BAD_LINK],
    [joint({ to: 'lamp' }), BAD_JOINT],
    [joint({ to: 'area' }), BAD_JOINT],
    [joint({ type: 'spring' }), BAD_JOINT],
    [joint({ axis: [0, 0, 0] }), BAD_JOINT],
    [joint({ anchorB: undefined }), 'Expected finite, acyclic JSON data'],
    [joint({ length: 0 }), BAD_JOINT],
  ])('case %#: is refused', (value, problem) => {
    expect(() => validateAssembly(value)).toThrow(new Error(problem));
  });

  it('gets the initial state of its definitions', () => {
    // Omitted connections and joints come back as empty lists.
    const { parts, connections, joints } = validateAssembly(assembly());
    expect([connections, joints]).toEqual([[], []]);
    expect(parts.map(({ state }) => state)).toEqual([
      { on: false, frozen: true, health: null },
      { on: false, frozen: false, health: null },
      { on: false, frozen: false, health: 100 },
      { on: false, frozen: true, health: null },
    ]);
    // A part may send a signal to itself, whereas a joint from the lamp to the lamp is refused
    // above.
    const again = validateAssembly({
      ...joint(),
      connections: [{ from: 'switch', to: 'switch', input: 'off' }],
    });
    // Validating a completed assembly again changes nothing, so results can be fed back in.
    expect(validateAssembly(again)).toEqual(again);
    // The same button with `frozen: false` alone is refused above; `released` is what permits it.
    expect(
      validateAssembly(withState({ frozen: false, released: true }, button)).parts[0]?.state,
    ).toMatchObject({
      released: true,
    });
  });

  it('has bounds that enclose its rotated parts', () => {
    // A quarter turn about Y swaps x and z, so the first board measures 1 × 4 × 2 and spans x from
    // 9.5 to 10.5. One about Z swaps x and y, so the second measures 4 × 2 × 1 and spans x from -2
    // to 2. Together they reach from -2 to 10.5, which is 12.5.
    const board = { ...area, size: [2, 4, 1] };
    const turned = [
      part('a', board, { position: [10, 0, 0], rotation: [0, Math.PI / 2, 0] }),
      part('b', board, { position: [0, 0, 0], rotation: [0, 0, Math.PI / 2] }),
    ];
    const { min, max, size } = assemblyBounds(assembly({ parts: turned }));
    // The cosine of `Math.PI / 2` is not exactly 0 in floating point, so the bounds are compared
    // approximately.
    const near = (values: number[]) => values.map((value) => expect.closeTo(value));
    expect(min).toEqual(near([-2, -2, -1]));
    expect(max).toEqual(near([10.5, 2, 1]));
    expect(size).toEqual(near([12.5, 4, 2]));
  });
});

describe('the assemblies of a world', () => {
  it('belong to packages, and are handed out as copies', () => {
    const assemblies = new AssemblyDefinitions();
    expect(assemblies.define('pkg', 'pkg.sign', assembly())).toBe('pkg.sign');
    // In turn: an id already taken, one with another package's prefix, and one with a space. They
    // share a message.
    for (const id of ['pkg.sign', 'other.sign', 'pkg.a b']) {
      expect(() => assemblies.define('pkg', id, assembly())).toThrow(
        'Assembly ID must be unique and start with the package ID',
      );
    }
    // The list gives the number of parts, not the parts themselves.
    expect(assemblies.list()).toEqual([{ id: 'pkg.sign', owner: 'pkg', label: 'Lit sign', parts: 4 }]);
    // The cast gets round `readonly` to write to the returned object; the next `get` must still
    // show the stored label.
    (assemblies.get('pkg.sign') as { label: string }).label = 'Mine';
    expect(assemblies.get('pkg.sign').label).toBe('Lit sign');
    expect(() => assemblies.get('pkg.none')).toThrow('Unknown assembly: pkg.none');
  });
});
