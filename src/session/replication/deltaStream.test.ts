import { expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import type { SnapshotEntity, WirePacket } from './packets.ts';
import { SnapshotStore } from './snapshotStore.ts';
import { stateText } from './stateText.ts';
import { packetText } from './testing/packetText.ts';
import { SmallWorld, type Thing, thing } from './testing/smallWorld.ts';
import { expandPacket } from './wirePackets.ts';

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
  const box = thing({ seen: 1.001, secret: 1 / 3 });
  world.step();
  world.replication.track('box', box);
  const stream = world.replication.follow({ character: me });
  const next = (): WirePacket => JSON.parse(packetText(stream.next()));
  expect(next().upserts[2]).toMatchObject({ all: 1, f: { lid: 1.001, inside: 'gold' } });

  box.seen = 1.004;
  other.at[0] = 0.004;
  expect(next().upserts).toEqual([]);
  isOpen = false;
  expect(next().upserts).toEqual([{ id: 3, type: 'box', f: {}, x: ['inside'] }]);
  box.secret = 1 / 3 + 1e-9;
  other.seen = 1;
  expect(next().upserts).toEqual([
    { id: 2, type: 'thing', f: { seen: 1 } },
    { id: 3, type: 'box', f: { controllerState: 1 / 3 + 1e-9 } },
  ]);
});

it('sends clients what is endless, and null for what is missing', () => {
  const world = new SmallWorld();
  const seen = { health: Infinity, least: -Infinity, team: undefined, scores: [{ kills: Number.NaN }] };
  const one = world.add({ seen: seen as never, secret: Object.freeze({ cash: Infinity }) });
  const stream = world.replication.follow({ character: one });
  const store = new SnapshotStore();
  for (const x of [1, 2]) {
    one.at[0] = x;
    const packet: WirePacket = JSON.parse(packetText(stream.next()));
    expect(Object.keys(packet.upserts[0]?.f ?? {}).length).toBe(x === 1 ? 3 : 1);
    store.apply(expandPacket(packet, store.entities));
    expect(store.entities.get(1)?.fields).toEqual({
      transform: { position: [x, 0, 0] },
      seen: { health: Infinity, least: -Infinity, team: null, scores: [{ kills: null }] },
      secret: { cash: Infinity },
    });
  }
  expect(world.problems).toEqual([]);
});

it('goes on from one character to the next, and without one', () => {
  const world = new SmallWorld();
  const participant: { character?: Thing } = { character: world.add({ secret: 'first' }) };
  const stream = world.replication.follow(participant);
  const next = (): WirePacket => JSON.parse(packetText(stream.next()));
  expect(next().upserts).toMatchObject([{ id: 1, f: { secret: 'first' } }]);
  world.things = [];
  expect(next()).toMatchObject({ upserts: [], removed: [1] });
  participant.character = world.add({ secret: 'second' });
  expect(next()).toMatchObject({ full: false, upserts: [{ id: 2, f: { secret: 'second' } }] });
  world.replication.beginRound({ retainEntities: true });
  expect(next()).toMatchObject({ full: true, upserts: [{ id: 2 }] });
});

const serialize = (entities: Iterable<SnapshotEntity>): string =>
  Array.from(entities)
    .flatMap(({ id, type, fields }) =>
      Object.keys(fields).map((name) => `${id} ${type} ${name} ${stateText(fields[name])}`),
    )
    .sort()
    .join('\n');

const COLOURS = ['red', 'blue', 'blind'];

/**
 * Clients see different parts of a world in which everything changes, and get their packets over links that drop,
 * duplicate and delay them. Each must always hold what a full snapshot gave it at the packet that it last applied.
 */
it.each([1, 2, 3, 4, 5, 6, 7, 8])('every client holds what a full snapshot gives it (%i)', (seed) => {
  const random = mulberry32(seed);
  const chance = (share: number): boolean => random() < share;
  const pick = <Value>(values: readonly Value[]): Value =>
    values[Math.floor(random() * values.length)] as Value;

  const world = new SmallWorld();
  const { replication } = world;
  let isOpen = true;
  const labels = COLOURS.map((text) => Object.freeze({ text }));
  replication.define<Thing>('box', {
    visible: (_, viewer) => viewer?.team !== 'blind',
    fields: {
      inside: { visibility: () => isOpen, read: ({ seen }) => seen },
      plan: { visibility: 'team', read: ({ secret }) => secret },
      position: { visibility: 'public', read: ({ at }) => at },
    },
  });
  replication.define<Thing>('sign', {
    owner: ({ seen }) => world.things.find((one) => one.seen === seen),
    fields: {
      text: {
        visibility: 'public',
        read(_, __, viewer) {
          if (viewer?.secret === null) throw new Error('No label');
          return labels[COLOURS.indexOf(viewer?.team ?? 'red')];
        },
      },
      note: { visibility: 'owner', read: ({ secret }) => secret },
      // Only a team knows where it is, so the others get it at any distance.
      transform: { visibility: 'team', read: ({ at }) => ({ position: at }) },
    },
  });
  const others: Thing[] = [];
  const clients = Array.from({ length: 6 }, () => {
    const participant: { character?: Thing } = {};
    return {
      participant,
      stream: replication.follow(participant),
      store: new SnapshotStore(),
      /** What the server believes that the client holds. */
      keep: new Set<number>(),
      /** Expected state by sequence number. */
      meant: new Map<number | undefined, string>([[undefined, '']]),
      line: [] as { readonly text: string; readonly due: number }[],
    };
  });
  const counts = { taken: 0, refused: 0 };

  for (let tick = 0; tick < 400; tick++) {
    const place = (): Thing['at'] => [Math.round(random() * 1e4) / 100, 0, 0];
    const fresh = () => ({ at: place(), seen: tick, secret: tick, team: pick(COLOURS) });
    if (chance(0.1)) world.add(fresh());
    if (chance(0.1)) {
      const one = thing(fresh());
      others.push(one);
      replication.track(pick(['box', 'sign']), one);
    }
    if (chance(0.05)) replication.untrack(pick([...others, {}]));
    if (chance(0.05)) world.things = world.things.filter(() => chance(0.9));
    if (chance(0.1)) isOpen = !isOpen;
    if (chance(0.01)) {
      world.things = [];
      replication.beginRound();
    }
    for (const one of [...world.things, ...others]) {
      // Multiples of 0.01, plus jitter below the quantization step.
      if (chance(0.3)) one.at = [place()[0] + pick([-0.002, 0, 0.002]), 0, 0];
      if (chance(0.1)) one.secret = pick([null, 'ž', { list: [tick] }, Number.NaN]);
      if (chance(0.02)) one.team = pick(COLOURS);
    }
    world.step();

    const isGood = tick > 390;
    const frame = replication.frame();
    for (const client of clients) {
      const { participant, stream, store, meant, keep } = client;
      if (chance(0.05)) participant.character = pick([...world.things, undefined]);
      // A slow client skips packets.
      if (!isGood && chance(0.2)) continue;
      const viewer = world.hasCharacter(participant.character) ? participant.character : undefined;
      const interest = { origin: { x: viewer?.at[0] ?? 50, z: 0 }, range: pick([0, 30, 30, 30, 30]) };
      const text = packetText(stream.next({ frame, interest }));
      const { sequence, full, upserts }: WirePacket = JSON.parse(text);
      if (full) keep.clear();
      const { entities } = replication.snapshot(viewer, { frame, interest: { ...interest, keep } });
      client.keep = new Set(entities.map(({ id }) => id));
      meant.set(sequence, serialize(entities));
      const ids = upserts.map(({ id }) => id);
      expect(ids).toEqual(ids.toSorted((a, b) => a - b));

      for (let copies = isGood ? 1 : pick([0, 1, 1, 1, 1, 1, 1, 2]); copies > 0; copies--)
        client.line.push({ text, due: isGood || chance(0.8) ? tick : tick + pick([1, 2, 5]) });
      const arrived = client.line.filter(({ due }) => due <= tick);
      client.line = client.line.filter(({ due }) => due > tick);
      for (const { text } of arrived) {
        try {
          store.apply(expandPacket(JSON.parse(text), store.entities));
          counts.taken++;
        } catch {
          counts.refused++;
          if (isGood || chance(0.7)) stream.reset();
        }
        expect(serialize(store.entities.values())).toBe(meant.get(store.sequence));
      }
    }
  }
  expect(counts.taken).toBeGreaterThan(500);
  expect(counts.refused).toBeGreaterThan(50);
});
