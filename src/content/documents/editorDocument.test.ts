/*
 * Drives the editor through its public methods and compares serialized text, snapshots, revision
 * and undo state. Fixed cases pair a malformed or conflicting command with its message and require
 * an unchanged document. Others cover permissions, nested groups, large removals, forks and
 * isolation from callers. A seeded random run then combines commands and walks the resulting
 * history back and forth. The helpers build small valid objects and cast loosely, so that invalid
 * commands get past the type checker.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import type { EditorCommand } from './editorCommand.ts';
import { EditorDocument } from './editorDocument.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { MapObject, MapObjectType } from './mapDocument.ts';
import { newMap } from './newDocument.ts';

/**
 * Permits everything, unlike an editor without options, which refuses edits.
 */
const open = (historyLimit = 1000) =>
  new EditorDocument(newMap({ size: 16 }), { authorize: () => true, historyLimit });

const object = (id: string, type: MapObjectType = 'block', more: Partial<MapObject> = {}): MapObject => ({
  id,
  type,
  position: [0, 1, 0],
  size: [1, 2, 1],
  yaw: 0,
  color: 0xffffff,
  ...more,
});
const spawn = (id: string, type?: MapObjectType, more?: Partial<MapObject>): EditorCommand => ({
  action: 'spawn',
  object: object(id, type, more),
});
/**
 * One triangle in normalized coordinates, at most 0.5 from the centre. A case above that limit
 * replaces the first number by 0.6.
 */
const triangle = [0, 0, 0, 0.5, 0, 0, 0, 0.5, 0];
/**
 * Takes `unknown` so that empty, nested and otherwise invalid batches can be written.
 */
const batch = (...commands: unknown[]) => ({ action: 'batch', commands }) as EditorCommand;

describe('a refused edit', () => {
  const point = { properties: { name: 'gate' } };
  it.each<[string, unknown, string]>([
    ['no command', [], 'Expected an editor command'],
    ['an unknown action', { action: 'constructor' }, 'Unsupported editor action'],
    ['a duplicate id', spawn('a'), 'Duplicate object id a'],
    ['an unknown object', { action: 'remove', id: 'g' }, 'Unknown world object'],
    [
      'another identity',
      { action: 'replace', id: 'a', object: object('z') },
      'Replacement must preserve object identity',
    ],
    [
      'a foreign transform',
      { action: 'manipulate', id: 'a', transform: { color: 1 } },
      'Unsupported transform field',
    ],
    [
      'a flat object',
      { action: 'manipulate', id: 'a', transform: { size: [1, 0, 1] } },
      'Invalid object transform',
    ],
    [
      'nameless points',
      { action: 'configure', id: 'p', properties: { name: ' ' } },
      'A place marker needs a name',
    ],
    ['a light too strong', { action: 'atmosphere', settings: { light: 9 } }, 'Invalid atmosphere light'],
    [
      'a group with one',
      { action: 'group', group: { id: 'h', members: ['p'] } },
      'Group h needs at least two members',
    ],
    [
      'two parents',
      { action: 'group', group: { id: 'h', members: ['a', 'p'] } },
      'Object a is in more than one group',
    ],
    [
      'itself as member',
      { action: 'group', group: { id: 'h', members: ['h', 'p'] } },
      'A group cannot contain itself',
    ],
    [
      'a group named as an object',
      { action: 'group', group: { id: 'p', members: ['p', 'g'] } },
      'collides with an object',
    ],
    ['an object named as a group', spawn('g'), 'Group id g collides with an object id'],
    ['no group', { action: 'ungroup', id: 'a' }, 'Unknown group'],
    [
      'a height twice',
      {
        action: 'terrain',
        samples: [
          { index: 1, height: 1 },
          { index: 1, height: 2 },
        ],
      },
      'Invalid terrain sample',
    ],
    [
      'a scale too fine',
      { action: 'terrain.style', surface: 'sand', textureScale: 0.1 },
      'Texture scale must be',
    ],
    ['paint outside', { action: 'terrain.paint', surface: 'sand', indices: [289] }, 'Invalid paint samples'],
    [
      'a dry lake',
      { action: 'water', regions: [{ x: 0, z: 0, width: 0, depth: 1, level: 0 }] },
      'Invalid water regions',
    ],
    [
      'a foreign package',
      { ...spawn('n'), dependency: { key: 'assets:x', version: '1.0.0' } },
      'Invalid prop dependency',
    ],
    [
      'a missing material',
      spawn('m', 'mesh', { geometry: { positions: [0.6, ...triangle.slice(1)] } }),
      'Invalid normalized',
    ],
    ['no commands', batch(), 'Expected 1–2000 non-nested editor commands'],
    ['a batch in a batch', batch(batch(spawn('n'))), 'Expected 1–2000 non-nested editor commands'],
    ['a bad child', batch(spawn('n'), spawn('o'), spawn('n')), 'Duplicate object id n'],
    [
      'a group before its members',
      batch({ action: 'group', group: { id: 'h', members: ['n', 'p'] } }, spawn('n')),
      'references unknown object n',
    ],
    [
      'depth through a command',
      { action: 'configure', id: 'a', properties: nested(46) },
      'Content nesting is too deep',
    ],
  ])('with %s says so and changes nothing', (_, command, message) => {
    // The cases depend on this state: `a` and `b` are taken by group `g`, while `p` is a free,
    // named point. Building it in one batch makes it a single revision and a single undo step.
    const editor = open();
    editor.execute(
      batch(
        spawn('a'),
        spawn('b'),
        { action: 'group', group: { id: 'g', members: ['a', 'b'] } },
        spawn('p', 'point', point),
      ),
    );
    const before = editor.serialize();
    expect(() => editor.execute(command as EditorCommand)).toThrow(message);
    // For a batch this means all or nothing: in the case of the bad child, `n` and `o` are spawned
    // before the second `n` fails, and neither may remain.
    expect(editor.serialize()).toBe(before);
    expect([editor.revision, editor.canUndo, editor.canRedo]).toEqual([1, true, false]);
  });

  it('is the default without permissions, also for undo', () => {
    const closed = new EditorDocument(newMap());
    expect(() => closed.execute(spawn('a'))).toThrow('Editing operation is not permitted');
    // With no step to take back, undo returns false instead of raising a permission error.
    expect(closed.undo()).toBe(false);
    // Undo asks for permission under an action name of its own, so edits can be allowed while
    // history is not. The refused undo must leave its step available.
    const oneWay = new EditorDocument(newMap(), { authorize: (action) => !action.startsWith('history') });
    oneWay.execute(spawn('a'));
    expect(() => oneWay.undo()).toThrow('Undo is not permitted');
    expect(oneWay.canUndo).toBe(true);
  });
});

/**
 * Wraps an empty record the given number of times: two levels give { in: { in: {} } }.
 */
function nested(levels: number): Record<string, never> {
  let value = {};
  for (let level = 0; level < levels; level++) value = { in: value };
  return value;
}

describe('groups', () => {
  it('dissolve when one member is left, recursively upwards', () => {
    const editor = open();
    const group = (id: string, ...members: string[]) => ({ action: 'group', group: { id, members } });
    const names = ['a', 'b', 'c', 'd'];
    editor.execute(
      batch(...names.map((id) => spawn(id)), group('inner', 'a', 'b'), group('outer', 'c', 'inner', 'd')),
    );
    editor.execute({ action: 'remove', id: 'a' });
    // Without `a`, `inner` has one member left, so it dissolves and `b` takes its place in
    // `outer`, between `c` and `d`.
    expect(editor.snapshot().data.groups).toEqual([{ id: 'outer', members: ['c', 'b', 'd'] }]);
    editor.execute(batch({ action: 'remove', id: 'c' }, { action: 'remove', id: 'd' }));
    // Now `outer` is down to `b` and dissolves too; the key itself disappears instead of leaving
    // an empty list.
    expect(editor.snapshot().data).not.toHaveProperty('groups');
    editor.undo();
    editor.undo();
    // The two undos brought back both groups. Ungrouping puts all members of `inner` where it
    // stood, in their order.
    editor.execute({ action: 'ungroup', id: 'inner' });
    expect(editor.snapshot().data.groups).toEqual([{ id: 'outer', members: ['c', 'a', 'b', 'd'] }]);
  });
});

it('removes thousands of members from a group of a hundred thousand', () => {
  const map = newMap();
  map.data.objects = Array.from({ length: 100_000 }, (_, n) => object(`o${n}`));
  map.data.groups = [{ id: 'all', members: map.data.objects.map(({ id }) => id) }];
  const editor = new EditorDocument(map, { authorize: () => true });
  // Takes every fiftieth object, `o0` to `o99950`, in one batch of the largest permitted length.
  // That leaves 98,000 members, the first being `o1`.
  const gone = Array.from({ length: 2000 }, (_, n) => ({ action: 'remove', id: `o${n * 50}` }));
  editor.apply(batch(...gone));
  const { groups } = editor.snapshot().data;
  expect([groups?.[0]?.members.length, groups?.[0]?.members[0]]).toEqual([98_000, 'o1']);
});

it('keeps an empty list of groups no longer than the first removal, and all that is said of a package', () => {
  const map = newMap();
  map.data.groups = [];
  const editor = new EditorDocument(map, { authorize: () => true });
  // The extra field must survive, and the dependency stays listed even after the object that
  // brought it is removed.
  const dependency = { key: 'assets:a', version: '1.0.0', sha256: 'x' };
  editor.apply({ ...spawn('a', 'prop', { asset: 'a:lamp' }), dependency } as EditorCommand);
  editor.apply({ action: 'remove', id: 'a' });
  const { data, dependencies } = editor.snapshot();
  expect([Object.hasOwn(data, 'groups'), dependencies]).toEqual([false, [dependency]]);
});

describe('history', () => {
  it('restores every document byte for byte, whatever was edited, and never holds an invalid one', () => {
    // The fixed seed makes a failure repeatable. Adding a maker or another random call changes the
    // whole sequence that follows.
    const random = mulberry32(7);
    const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item;
    // With so few ids, duplicates and references to absent objects come up often.
    const ids = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'];
    // The ranges deliberately straddle what is valid. Heights of objects run from -0.5 to 2.5,
    // water depths from -0.1 to 0.9, and terrain indices up to 299 although a fresh map ends at
    // 288.
    const makers: (() => unknown)[] = [
      () =>
        spawn(
          pick(ids),
          pick(['block', 'mesh', 'door']),
          pick([{}, { geometry: { positions: triangle, uv: [0, 0, 1, 0, 0, 1] } }]),
        ),
      () => spawn(pick(ids), pick(['point', 'prop']), { properties: { name: 'x' }, asset: 'city:lamp' }),
      () => ({ action: 'remove', id: pick(ids) }),
      () => ({
        action: 'manipulate',
        id: pick(ids),
        transform: { yaw: random(), size: [1, random() * 3 - 0.5, 1] },
      }),
      () => ({ action: 'configure', id: pick(ids), properties: { [pick(ids)]: random() } }),
      () => ({
        action: 'group',
        group: { id: `g${pick(ids)}`, members: [pick(ids), pick([...ids, 'ga', 'gb'])] },
      }),
      () => ({ action: 'ungroup', id: `g${pick(ids)}` }),
      () => ({ action: 'atmosphere', settings: pick([undefined, { light: random() * 6 }]) }),
      () => ({ action: 'terrain', samples: [{ index: Math.floor(random() * 300), height: random() }] }),
      () => ({
        action: 'terrain.paint',
        surface: pick(['sand', 'rock']),
        indices: [Math.floor(random() * 289)],
      }),
      () => ({
        action: 'terrain.style',
        surface: 'grass',
        textureScale: random() * 3,
        clearPaint: random() < 0.5,
      }),
      () => ({ action: 'terrain.expand', west: pick([0, 1]), height: 1 }),
      () => ({
        action: 'water',
        regions: pick([undefined, [{ x: 0, z: 0, width: 1, depth: random() - 0.1, level: 0 }]]),
      }),
    ];
    const editor = open();
    // The text of the opening document, then one more for each accepted command or batch.
    const texts = [editor.serialize()];
    let refused = 0;
    for (let step = 0; step < 1500; step++) {
      const count = random() < 0.3 ? 3 : 1;
      const commands = Array.from({ length: count }, () => pick(makers)());
      try {
        const snapshot = editor.execute((count === 1 ? commands[0] : batch(...commands)) as EditorCommand);
        // An invalid snapshot would throw into the catch below, but the edit would already be in
        // the editor, so the comparison with the last text would fail there.
        validateEnvelope(snapshot);
        texts.push(editor.serialize());
      } catch {
        refused++;
        expect(editor.serialize()).toBe(texts.at(-1));
      }
    }
    // Guards the run itself: it proves little unless many edits succeed and many are refused.
    expect(texts.length).toBeGreaterThan(300);
    expect(refused).toBeGreaterThan(300);
    // The history holds 1000 steps, which lead through 1001 documents including the current one.
    // The loop skips that one, since the first undo arrives at the text before it.
    const kept = texts.slice(-1001);
    for (const text of kept.toReversed().slice(1)) {
      expect(editor.undo()).toBe(true);
      // Compares directly first, so `expect` is reached just to report a difference.
      if (editor.serialize() !== text) expect(editor.serialize()).toBe(text);
    }
    // Redo returns false once nothing is left, which ends the loop.
    while (editor.redo());
    expect(editor.serialize()).toBe(texts.at(-1));
  });

  it('keeps no more steps than its limit, and clears the redo stack on a new edit', () => {
    const editor = open(1);
    editor.execute(spawn('a'));
    editor.execute(spawn('b'));
    // Spawning `b` pushed the step for `a` out of the history, so the first undo works and the
    // second finds nothing.
    expect([editor.undo(), editor.undo(), editor.canRedo]).toEqual([true, false, true]);
    editor.execute(spawn('c'));
    expect(editor.canRedo).toBe(false);
  });

  it('is independent in a fork', () => {
    const editor = open();
    editor.execute(spawn('a'));
    const fork = editor.fork();
    fork.execute(spawn('b'));
    fork.undo();
    // The fork inherits the step made before it was split off, so it can undo `a` as well as its
    // own `b`.
    fork.undo();
    expect(editor.snapshot().data.objects.map(({ id }) => id)).toEqual(['a']);
    // Undo raises the revision too: the fork starts at 1 and adds one edit and two undos.
    expect([editor.revision, fork.revision]).toEqual([1, 4]);
  });

  it('shares nothing with its callers', () => {
    const editor = open();
    const command = spawn('a') as { object: MapObject };
    const snapshot = editor.execute(command as unknown as EditorCommand);
    // Changes the command after it ran, and the next line empties the returned snapshot. The
    // editor must still hold the object at x = 0.
    Object.assign(command.object.position, { 0: 9 });
    snapshot.data.objects.length = 0;
    expect(editor.snapshot().data.objects[0]?.position[0]).toBe(0);
  });
});
