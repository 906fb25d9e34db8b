import { describe, expect, it } from 'vitest';
import type { EntityDelta, SnapshotPacket } from './packets.ts';
import { SnapshotStore } from './snapshotStore.ts';
import { expandPacket } from './wirePackets.ts';

const entity = (id: unknown, fields: unknown = { a: id }, type: unknown = 'thing') => ({ id, type, fields });

const packet = (values: object = {}): SnapshotPacket =>
  ({
    version: 1,
    round: 1,
    sequence: 5,
    base: null,
    full: true,
    tick: 9,
    time: 0.5,
    upserts: [entity(1), entity(2)],
    removed: [],
    ...values,
  }) as SnapshotPacket;

const delta = (values: object = {}): SnapshotPacket =>
  packet({ base: 5, sequence: 8, full: false, upserts: [], ...values });

describe('the store of a client', () => {
  it('follows packet by packet, whole entities at a time', () => {
    const store = new SnapshotStore();
    const first = packet({ upserts: [entity(1, { a: 1, b: [1] }), entity(2)] });
    store.apply(first);
    (first.upserts[0]?.fields.b as number[])[0] = 2;
    expect(store.entities.get(1)).toEqual(entity(1, { a: 1, b: [1] }));

    store.apply(delta({ upserts: [entity(1, { b: 3 })], removed: [2, 77], tick: 10 }));
    expect([...store.entities.values()]).toEqual([entity(1, { b: 3 })]);
    expect(store).toMatchObject({ round: 1, sequence: 8, tick: 10, time: 0.5 });

    store.apply(packet({ round: 2, sequence: 9, upserts: [entity(4)] }));
    expect([...store.entities.keys()]).toEqual([4]);
  });

  const mismatch = 'Snapshot baseline mismatch; request a full snapshot';
  const refused: [string, unknown, string][] = [
    ['nothing', undefined, 'Invalid snapshot packet'],
    ['another version', packet({ version: 2 }), 'Invalid snapshot packet'],
    ['half a round', packet({ round: 1.5, sequence: 9 }), 'Invalid snapshot packet'],
    ['no time', packet({ time: Number.NaN }), 'Invalid snapshot packet'],
    ['no list', packet({ removed: {} }), 'Invalid snapshot packet'],
    ['a doubled packet', packet(), 'Stale snapshot packet'],
    ['a late packet', packet({ sequence: 4 }), 'Stale snapshot packet'],
    ['a former round', packet({ sequence: 9, round: 0 }), 'Stale snapshot packet'],
    ['a full packet over another', packet({ sequence: 9, base: 5 }), mismatch],
    ['a full packet with removals', packet({ sequence: 9, removed: [1] }), mismatch],
    ['a packet after a lost one', delta({ base: 7 }), mismatch],
    ['a packet of the next round', delta({ round: 2 }), mismatch],
    ['an entity without an id', delta({ upserts: [entity(3), entity(0)] }), 'Invalid snapshot entity'],
    ['an entity named twice', delta({ upserts: [entity(3), entity(3)] }), 'Invalid snapshot entity'],
    ['a list for fields', delta({ upserts: [entity(3, [])] }), 'Invalid snapshot entity'],
    ['a field without a value', delta({ upserts: [entity(3, { a: undefined })] }), 'finite JSON data'],
    ['removal of a change', delta({ upserts: [entity(3)], removed: [3] }), 'Invalid snapshot removal'],
    ['removal named twice', delta({ removed: [1, 1] }), 'Invalid snapshot removal'],
  ];
  it.each(refused)('refuses %s, and changes nothing', (_, wrong, message) => {
    const store = new SnapshotStore().apply(packet());
    const before = structuredClone({ ...store });
    expect(() => store.apply(wrong)).toThrow(message);
    expect({ ...store }).toEqual(before);
  });

  it('begins with a full packet', () => {
    expect(() => new SnapshotStore().apply(delta())).toThrow(mismatch);
  });

  it('has room for a large map, and limits each field of it', () => {
    const upserts = Array.from({ length: 20_000 }, (_, index) => entity(index + 1, { a: [1, 2, 3, 4] }));
    expect(new SnapshotStore().apply(packet({ upserts })).entities.size).toBe(20_000);
    const huge = packet({ upserts: [entity(1, { a: new Array(50_000).fill(1) })] });
    expect(() => new SnapshotStore().apply(huge)).toThrow('Snapshot state exceeds size/depth limit');
  });
});

describe('a packet from the network', () => {
  const held = new Map([[1, { id: 1, type: 'thing', fields: { a: 1, b: 1, c: 1 } }]]);
  const expand = (upsert: unknown) => expandPacket(delta({ upserts: [upsert] }) as never, held).upserts[0];

  it('is expanded against the client baseline', () => {
    expect(expand({ id: 1, type: 'thing', f: { a: 2 }, x: ['b'] })).toEqual(entity(1, { a: 2, c: 1 }));
    expect(expand({ id: 1, type: 'thing', f: { a: 2 }, all: 1 })).toEqual(entity(1, { a: 2 }));
    const named = expand({ id: 1, type: 'thing', f: JSON.parse('{"__proto__":{"d":1}}') })?.fields;
    expect([Object.keys(named ?? {}), named?.d]).toEqual([['a', 'b', 'c', '__proto__'], undefined]);
  });

  const wrong: [Partial<EntityDelta> | null, string][] = [
    [null, 'Invalid snapshot entity'],
    [{ id: 1.5, type: 'thing', f: {} }, 'Invalid snapshot entity'],
    [{ id: 1, type: 'thing' }, 'Invalid snapshot entity'],
    [{ id: 1, type: 'thing', f: {}, x: 'a' as never }, 'Invalid snapshot entity'],
    [{ id: 2, type: 'thing', f: {} }, 'Snapshot baseline mismatch; request a full snapshot'],
    [{ id: 1, type: 'door', f: {} }, 'Snapshot baseline mismatch; request a full snapshot'],
  ];
  it.each(wrong)('is refused with %j', (upsert, message) => {
    expect(() => expand(upsert)).toThrow(message);
  });
});
