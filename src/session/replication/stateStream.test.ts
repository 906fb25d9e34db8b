import { expect, it } from 'vitest';
import { SmallWorld } from './testing/smallWorld.ts';

it('sends the changes since the previous packet', () => {
  const world = new SmallWorld();
  const [me, other] = [world.add(), world.add({ seen: 0.001 })];
  const stream = world.replication.stream(me);
  const first = stream.next();
  expect(first).toMatchObject({ version: 1, base: null, full: true, removed: [] });
  expect(first.upserts.map(({ id }) => id)).toEqual([1, 2]);
  // Mutating a packet must not affect the next one.
  (first.upserts[1]?.fields as Record<string, unknown>).seen = 5;

  expect(stream.next()).toMatchObject({ base: first.sequence, full: false, upserts: [], removed: [] });
  other.seen = 0.002;
  expect(stream.next().upserts).toMatchObject([{ id: 2, type: 'thing', fields: { seen: 0.002 } }]);
  world.things = [me];
  world.step();
  expect(stream.next().removed).toEqual([2]);

  stream.reset();
  expect(stream.next()).toMatchObject({ full: true, base: null });
  world.replication.beginRound({ retainEntities: true });
  expect(stream.next()).toMatchObject({ full: true, upserts: [{ id: 1 }] });
});
