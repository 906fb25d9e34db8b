import { describe, expect, it } from 'vitest';
import type { StateSnapshot } from './packets.ts';
import type { StateSchema } from './stateType.ts';
import { SmallWorld, type Thing, thing } from './testing/smallWorld.ts';

const idsIn = ({ entities }: StateSnapshot): number[] => entities.map(({ id }) => id);

describe('network ids', () => {
  it('are sequential, stable and never reused', () => {
    const world = new SmallWorld();
    const { replication } = world;
    const [first, second] = [world.add(), world.add()];
    expect([replication.track('thing', second), replication.track('thing', first)]).toEqual([1, 2]);
    expect(replication.track('thing', second)).toBe(1);
    expect([replication.id(first), replication.get(1)]).toEqual([2, second]);
    expect(JSON.stringify(first)).not.toContain('netId');

    world.things = [];
    replication.beginRound();
    world.add();
    world.step();
    expect(idsIn(replication.snapshot())).toEqual([3]);
    expect([replication.id(first), replication.id(undefined), replication.round]).toEqual([
      undefined,
      undefined,
      1,
    ]);
  });

  it('are refused for invalid entities', () => {
    const { replication } = new SmallWorld();
    replication.define('other', { fields: { a: { visibility: 'public', read: () => 1 } } });
    const [gone, foreign, known] = [thing(), thing(), thing()];
    replication.track('thing', gone);
    replication.untrack(gone);
    replication.track('thing', known);
    new SmallWorld().replication.track('thing', foreign);
    expect(() => replication.track('nothing', thing())).toThrow('Unknown state type: nothing');
    expect(() => replication.track('thing', 5 as never)).toThrow('Entity must be an object');
    expect(() => replication.track('thing', foreign)).toThrow('Entity already has a network ID');
    for (const one of [gone, known]) {
      expect(() => replication.track('other', one)).toThrow('An entity cannot change type or be retracked');
    }
    replication.nextId = Number.MAX_SAFE_INTEGER + 1;
    expect(() => replication.track('thing', thing())).toThrow('Network ID space exhausted');
  });
});

describe('declaring a type', () => {
  const read = (): number => 1;
  const field = { visibility: 'public', read };
  const cases: [string, unknown, string][] = [
    ['Upper', { fields: { field } }, 'Invalid or duplicate state type: Upper'],
    ['thing', { fields: { field } }, 'Invalid or duplicate state type: thing'],
    ['a', { fields: {} }, 'State type needs declared fields'],
    ['a', null, 'State type needs declared fields'],
    ['a', { fields: { field }, owner: 1 }, 'State policies must be functions'],
    ['a', { fields: { field }, always: 'yes' }, 'State "always" must be a boolean or function'],
    ['a', { fields: { b: { read } } }, 'Field a.b needs read and visibility'],
    ['a', { fields: { b: null } }, 'Field a.b needs read and visibility'],
    ['a', { fields: { b: { ...field, validate: 1 } } }, 'Field validator must be a function'],
    ['a', { fields: { b: { ...field, perViewer: 1 } } }, 'Field perViewer must be a boolean'],
  ];
  it.each(cases)('%s %j: %s', (type, schema, message) => {
    const { replication } = new SmallWorld();
    expect(() => replication.define(type, schema as StateSchema)).toThrow(message);
    expect([...replication.types.keys()]).toEqual(['thing']);
  });

  it('gives it one list at most', () => {
    const { replication } = new SmallWorld();
    expect(() => replication.source('thing', () => [])).toThrow('Invalid state source: thing');
    expect(() => replication.source('other', () => [])).toThrow('Invalid state source: other');
  });
});

describe('a source list', () => {
  it('is tracked even if it holds invalid entries', () => {
    const world = new SmallWorld();
    const [gone, stays] = [world.add(), world.add()];
    world.step();
    world.replication.untrack(gone);
    for (let n = 0; n < 3; n++) world.step();
    expect(idsIn(world.replication.snapshot())).toEqual([2]);
    expect(world.problems).toHaveLength(1);

    stays.removed = true;
    world.add();
    world.step();
    expect(idsIn(world.replication.snapshot())).toEqual([3]);
  });

  it('that can not be read leaves its entities as they are', () => {
    const world = new SmallWorld();
    world.add();
    world.step();
    world.things = undefined as never;
    world.step();
    expect(world.replication.get(1)).toBeDefined();
    expect(world.problems).toHaveLength(1);
  });
});

describe('a snapshot', () => {
  const values = ({ entities }: StateSnapshot, name: string): unknown[] =>
    entities.map(({ fields }) => fields[name]);

  it('replicates owner fields only to the owner', () => {
    const world = new SmallWorld();
    const [me] = [world.add({ secret: 'mine' }), world.add({ secret: 'theirs' })];
    expect(values(world.replication.snapshot(me), 'secret')).toEqual(['mine', undefined]);
    expect(values(world.replication.snapshot(), 'secret')).toEqual([undefined, undefined]);
    expect(() => world.replication.snapshot(thing())).toThrow(
      'Viewer must be a current character in this world',
    );
    world.disposed = true;
    expect(() => world.replication.snapshot()).toThrow('Cannot snapshot a disposed world');
    expect(() => world.replication.frame()).toThrow('Cannot snapshot a disposed world');
  });

  it('accepts only true from visibility policies', () => {
    const world = new SmallWorld();
    const { replication } = world;
    const [red, blue, nobody] = [world.add({ team: 'red' }), world.add({ team: 'blue' }), world.add()];
    const fields = {
      team: { visibility: 'team', read: () => 1 },
      truthy: { visibility: () => 1 as never, read: () => 1 },
      // `perViewer` by default, as it declares the third parameter.
      eyes: { visibility: 'public', read: (_: Thing, __: SmallWorld, me?: Thing) => me?.team ?? null },
      shared: {
        visibility: 'public',
        perViewer: false,
        read: (_: Thing, __: SmallWorld, me?: Thing) => me?.team ?? null,
      },
    } as const;
    replication.define<Thing>('flag', { visible: (_, viewer) => viewer !== blue, fields });
    replication.define<Thing>('hidden', { visible: () => 1 as never, fields });
    replication.track('flag', thing({ team: 'red' }));
    replication.track('flag', thing());
    replication.track('hidden', thing());
    const flags = (viewer?: Thing) =>
      replication
        .snapshot(viewer)
        .entities.filter(({ type }) => type !== 'thing')
        .map(({ fields }) => ({ ...fields }));
    const told = { eyes: 'red', shared: null };
    expect(flags(red)).toEqual([{ team: 1, ...told }, told]);
    expect(flags(blue)).toEqual([]);
    expect(flags(nobody)).toEqual([
      { eyes: null, shared: null },
      { eyes: null, shared: null },
    ]);
  });

  it('omits unreadable entities and logs that once', () => {
    const world = new SmallWorld();
    const [bad, good] = [world.add({ seen: 1 }), world.add({ seen: 2 })];
    const wrong: unknown[] = [
      [Number.NaN],
      [undefined],
      new Date(),
      () => 1,
      { a: new Date() },
      new Array(60_000),
    ];
    for (const seen of wrong) {
      bad.seen = seen as never;
      for (let n = 0; n < 2; n++) expect(values(world.replication.snapshot(good), 'seen')).toEqual([2]);
    }
    bad.seen = 3;
    expect(values(world.replication.snapshot(), 'seen')).toEqual([3, 2]);
    // Only its owner would be sent this.
    bad.secret = [Number.NaN];
    expect(values(world.replication.snapshot(bad), 'seen')).toEqual([2]);
    expect(values(world.replication.snapshot(good), 'seen')).toEqual([3, 2]);
    expect(world.problems).toEqual([
      'State field thing.seen keeps its entity out of the snapshots: Snapshot state must contain only finite JSON data',
      'State field thing.seen keeps its entity out of the snapshots: Snapshot state exceeds size/depth limit',
      'State field thing.secret keeps its entity out of the snapshots: Snapshot state must contain only finite JSON data',
    ]);
  });

  it('reads everything once a tick for all viewers', () => {
    const world = new SmallWorld();
    const people = Array.from({ length: 5 }, () => world.add());
    const frame = world.replication.frame();
    for (const one of people) world.replication.snapshot(one, { frame });
    expect(world.reads).toEqual({ seen: 5, secret: 5 });

    people[0]!.seen = 'new';
    world.step();
    expect(values(world.replication.snapshot(people[1], { frame }), 'seen')[0]).toBe('new');
  });

  it('is detached from the world', () => {
    const world = new SmallWorld();
    const one = world.add({ seen: { deep: [1] } });
    const before = world.replication.snapshot();
    one.seen = { deep: [2] };
    one.at[0] = 5;
    expect(values(before, 'seen')).toEqual([{ deep: [1] }]);
    expect(values(before, 'transform')).toEqual([{ position: [0, 0, 0] }]);
  });

  it('culls distant entities, except the viewer, owned and always-relevant ones', () => {
    const world = new SmallWorld();
    const { replication } = world;
    const me = world.add({ at: [5000, 0, 0] });
    const edge = { origin: { x: 0, z: 0 }, range: 400 };
    world.add({ at: [400, 900, -400] });
    world.add({ at: [420, 0, 0] });
    world.add({ at: [0, 0, 441] });
    replication.define<Thing>('rules', {
      always: ({ seen }) => seen === true,
      fields: { position: { visibility: 'public', read: ({ at }) => at } },
    });
    replication.define('idea', { fields: { a: { visibility: 'public', read: () => 1 } } });
    world.step();
    replication.track('rules', thing({ at: [900, 0, 0], seen: true }));
    replication.track('rules', thing({ at: [900, 0, 0], seen: 1 }));
    replication.track('idea', thing());
    const seen = (interest: object) =>
      idsIn(replication.snapshot(me, { interest: { ...edge, ...interest } }));
    expect(seen({})).toEqual([1, 2, 5, 7]);
    expect(seen({ keep: new Set([3, 4]) })).toEqual([1, 2, 3, 5, 7]);
    expect(seen({ range: 0 })).toEqual([1, 2, 3, 4, 5, 6, 7]);
    expect(seen({ origin: undefined })).toEqual([1, 2, 3, 4, 5, 6, 7]);
  });

  it('culls by the position that the viewer may see', () => {
    const world = new SmallWorld();
    const [red, blue] = [world.add({ team: 'red' }), world.add({ team: 'blue' })];
    world.replication.define<Thing>('spy', {
      fields: {
        name: { visibility: 'public', read: () => 'Spy' },
        position: { visibility: 'team', read: ({ at }) => at },
      },
    });
    world.replication.track('spy', thing({ at: [900, 0, 0], team: 'red' }));
    const interest = { origin: { x: 0, z: 0 }, range: 400 };
    const sees = (viewer: Thing) =>
      values(world.replication.snapshot(viewer, { interest }), 'name').includes('Spy');
    expect({ red: sees(red), blue: sees(blue) }).toEqual({ red: false, blue: true });
  });
});
