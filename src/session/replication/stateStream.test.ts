import { describe, expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { PacketEncoder } from './packetEncoder.ts';
import type { SnapshotEntity } from './packets.ts';
import { SnapshotStore } from './snapshotStore.ts';
import { stateText } from './stateText.ts';
import { packetText } from './testing/packetText.ts';
import { SmallWorld, type Thing } from './testing/smallWorld.ts';
import { expandPacket } from './wirePackets.ts';

describe('a stream of whole entities', () => {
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
});

describe("a participant's stream", () => {
  it('names changed fields, and fields that are secret now', () => {
    const world = new SmallWorld();
    const [me, other] = [world.add(), world.add()];
    let isOpen = true;
    world.replication.define<Thing>('box', {
      fields: {
        lid: { visibility: 'public', read: ({ seen }) => seen },
        inside: { visibility: () => isOpen, read: () => 'gold' },
        controllerState: { visibility: 'public', read: ({ secret }) => secret },
      },
    });
    const box = { at: [0, 0, 0], seen: 1.001, secret: 1 / 3 } as Thing;
    world.step();
    world.replication.track('box', box);
    const stream = world.replication.follow({ character: me });
    expect(stream.next().upserts[2]).toMatchObject({ all: 1, f: { lid: 1.001, inside: 'gold' } });

    box.seen = 1.004;
    other.at[0] = 0.004;
    expect(stream.next().upserts).toEqual([]);
    isOpen = false;
    expect(stream.next().upserts).toEqual([{ id: 3, type: 'box', f: {}, x: ['inside'] }]);
    box.secret = 1 / 3 + 1e-9;
    other.seen = 1;
    const packet = stream.next();
    expect(packet.upserts).toEqual([
      { id: 2, type: 'thing', f: { seen: 1 } },
      { id: 3, type: 'box', f: { controllerState: 1 / 3 + 1e-9 } },
    ]);
    expect(JSON.parse(packetText(packet))).toEqual(packet);
  });

  it('is encoded together with those of other participants, who see some entities differently', () => {
    const world = new SmallWorld();
    const people = Array.from({ length: 40 }, (_, n) => world.add({ secret: `ž${n}`, at: [n, 0, 0] }));
    const streams = people.map((character) => world.replication.follow({ character }));
    for (let step = 0; step < 3; step++) {
      const encoder = new PacketEncoder();
      for (const [n, stream] of streams.entries()) {
        const packet = stream.next({ interest: { origin: { x: n, z: 0 }, range: 15 } });
        expect(JSON.parse(packetText(packet, encoder))).toEqual(packet);
      }
      for (const [n, person] of people.entries()) if (n % 3 !== step) person.seen = step;
    }
  });

  it('sends a full packet for a new character, and continues without one', () => {
    const world = new SmallWorld();
    const participant: { character?: Thing } = { character: world.add({ secret: 'first' }) };
    const stream = world.replication.follow(participant);
    const secrets = () => stream.next().upserts.map(({ f }) => f.secret);
    expect(secrets()).toEqual(['first']);
    expect(secrets()).toEqual([]);
    world.things = [];
    expect(stream.next()).toMatchObject({ full: true, upserts: [] });
    participant.character = world.add({ secret: 'second' });
    expect(secrets()).toEqual(['second']);
  });
});

/**
 * A server and a client on an unreliable link that drops, duplicates, delays and reorders packets. The client's state
 * must always equal the server's snapshot for the sequence number it last applied.
 */
describe.each([1, 2, 3, 4, 5, 6])('over a link that drops, duplicates and delays packets (%i)', (seed) => {
  it('the client asks for a full packet, and never holds a wrong state', () => {
    const random = mulberry32(seed);
    const chance = (share: number): boolean => random() < share;
    const pick = <Value>(values: readonly Value[]): Value =>
      values[Math.floor(random() * values.length)] as Value;

    const world = new SmallWorld();
    const participant: { character?: Thing } = {};
    const stream = world.replication.follow(participant);
    const store = new SnapshotStore();
    /** Expected state by sequence number. */
    const meant = new Map<number | undefined, string>();
    const serialize = (entities: Iterable<SnapshotEntity>): string =>
      Array.from(entities)
        .flatMap(({ id, type, fields }) =>
          Object.keys(fields).map((name) => `${id} ${type} ${name} ${stateText(fields[name])}`),
        )
        .sort()
        .join('\n');
    let keep = new Set<number>();
    let line: { readonly text: string; readonly due: number }[] = [];
    const counts = { taken: 0, refused: 0 };

    for (let tick = 0; tick < 600; tick++) {
      if (chance(0.1)) world.add({ seen: tick });
      if (chance(0.05)) world.things = world.things.filter(() => chance(0.9));
      if (chance(0.05)) participant.character = pick([...world.things, undefined]);
      if (chance(0.01)) {
        world.things = [];
        world.replication.beginRound();
      }
      for (const one of world.things) {
        // Multiples of 0.01, plus jitter below the quantization step.
        if (chance(0.3)) one.at = [Math.round(random() * 1e4) / 100 + pick([-0.002, 0, 0.002]), 0, 0];
        if (chance(0.1)) one.secret = pick([null, 'text', { list: [tick] }, Number.NaN]);
      }
      world.step();

      const interest = { origin: { x: 50, z: 0 }, range: pick([0, 30]) };
      const viewer = world.hasCharacter(participant.character) ? participant.character : undefined;
      const { entities } = world.replication.snapshot(viewer, { interest: { ...interest, keep } });
      keep = new Set(entities.map(({ id }) => id));
      const packet = stream.next({ interest });
      meant.set(packet.sequence, serialize(entities));

      const isGood = tick > 590;
      for (let copies = isGood ? 1 : pick([0, 1, 1, 1, 1, 1, 1, 2]); copies > 0; copies--) {
        line.push({ text: packetText(packet), due: isGood || chance(0.8) ? tick : tick + pick([1, 2, 5]) });
      }
      const arrived = line.filter(({ due }) => due <= tick);
      line = line.filter(({ due }) => due > tick);
      for (const { text } of arrived) {
        try {
          store.apply(expandPacket(JSON.parse(text), store.entities));
          counts.taken++;
        } catch {
          counts.refused++;
          if (isGood || chance(0.7)) stream.reset();
        }
        expect(serialize(store.entities.values())).toBe(meant.get(store.sequence) ?? '');
      }
    }
    expect(store.sequence).toBe(world.replication.sequence);
    expect(counts.taken).toBeGreaterThan(200);
    expect(counts.refused).toBeGreaterThan(50);
  });
});
