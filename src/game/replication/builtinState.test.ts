import { expect, it } from 'vitest';
import type { MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { SnapshotStore } from '#session/replication/snapshotStore.ts';
import { packetText } from '#session/replication/testing/packetText.ts';
import { expandPacket } from '#session/replication/wirePackets.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { refreshItemStats } from '#simulation/inventory/weaponStats.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import { createOnMap } from '../createWorld.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';

/** A character's fields as replicated to the viewer. */
function told(
  world: SmallWorld,
  who: object,
  viewer?: SmallWorld['characters'][number],
): Record<string, unknown> {
  const id = world.replication.id(who);
  const { entities } = world.replication.snapshot(viewer);
  return { ...entities.find((entity) => entity.id === id)?.fields };
}

it('replays all that happens in a world on another machine, from packets alone', async () => {
  const problems: string[] = [];
  const world = await createOnMap(
    kitMap(() => {}),
    { guard: new Guard((text) => problems.push(text)) },
  );
  const [me, other] = ['me', 'other'].map((name, n) => {
    const actor = world.addCharacter({ team: 'a', shirt: 0x102030, name });
    actor.placeOnGround(new V(n * 3, 0, 6));
    actor.inv.addNew('glock');
    return actor;
  });
  const box = { label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mass: 1 } };
  const handle = world.objects.create(box, { position: [4, 3, 0] });
  world.doors.create(testDoor());
  world.physics?.addProp('crate', new V(-5, 0, -5), 0);

  const stream = world.replication.follow({ character: me });
  const store = new SnapshotStore();
  let bytes = 0;
  for (let step = 0; step < 400; step++) {
    if (step === 20) world.doors.setOpen('door', true);
    if (step === 40) world.pickups.drop(other!, [makeItem('glock')]);
    if (step === 60) other!.input.moveY = 1;
    if (step === 100) world.objects.transform(handle, { renderTint: 0xff0000 });
    if (step === 200) world.removeCharacter(other!);
    world.simulate(1 / 60);
    const text = packetText(stream.next());
    if (step > 350) bytes += text.length;
    store.apply(expandPacket(JSON.parse(text), store.entities));
    const now = world.replication.snapshot(me);
    expect([...store.entities.keys()]).toEqual(now.entities.map(({ id }) => id));
    if (step % 20 === 0) {
      for (const { id, fields } of now.entities) expectClose(store.entities.get(id)?.fields, fields);
    }
  }
  expect(problems).toEqual([]);
  expect([...store.entities.values()].map(({ type }) => type).sort()).toEqual([
    'character',
    'door',
    'object',
    'pickup',
    'prop',
  ]);
  // While nothing moves, a packet holds little more than idle timers.
  expect(bytes / 49).toBeLessThan(350);
});

/** A replicated number may be off by 0.005, plus 0.0005 from encoding. */
function expectClose(told: unknown, real: unknown): void {
  if (typeof real === 'number' && typeof told === 'number')
    expect(Math.abs(told - real)).toBeLessThan(0.0106);
  else if (typeof real !== 'object' || real === null) expect(told).toBe(real);
  else {
    expect(Object.keys(told ?? {}).sort()).toEqual(Object.keys(real).sort());
    for (const key of Object.keys(real)) expectClose(told?.[key as never], real[key as never]);
  }
}

it('replicates private state to its owner only', () => {
  const world = new SmallWorld();
  const [me, other] = [world.character(), world.character()];
  const everybodys = ['identity', 'tag', 'transform', 'pose', 'attachment', 'clothing'];
  expect(Object.keys(told(world, other, me))).toEqual(everybodys);
  expect(Object.keys(told(world, me, me))).toEqual([
    ...everybodys,
    'vitals',
    'movement',
    'wallet',
    'inventory',
  ]);
});

it('tells owners of each change in their things', () => {
  const world = new SmallWorld();
  const me = world.character();
  const gun = makeItem('rifle');
  me.inv.add(gun);
  const inventory = (): string => JSON.stringify(told(world, me, me).inventory);
  const changes = [
    () => Object.assign(gun, { ammo: 3 }),
    () => Object.assign(gun, { emissionIndex: 1 }),
    () => Object.assign(gun, { durability: 5 }),
    () => me.inv.addNew('glock'),
  ];
  const states = changes.map((change) => {
    change();
    return inventory();
  });
  expect([new Set(states).size, inventory()]).toEqual([changes.length, states.at(-1)]);
});

it('labels characters per viewer, as the mode decides', () => {
  const world = new SmallWorld();
  const [me, other] = [world.character(), world.character()];
  const answers: [unknown, object][] = [
    [undefined, { auto: true }],
    [null, { none: true }],
    ['', { text: '' }],
    [7, { text: '7' }],
  ];
  expect(told(world, other, me).tag).toEqual({ auto: true });
  me.participant = { name: 'me' };
  for (const [answer, tag] of answers) {
    world.mode = {
      tag: (character, viewer) => (viewer === me.participant && character === other ? answer : 'else'),
    };
    expect([told(world, other, me).tag, told(world, other).tag]).toEqual([tag, { text: 'else' }]);
  }
  world.mode = {
    tag: () => {
      throw new Error('no idea');
    },
  };
  expect(told(world, other, me).tag).toEqual({ auto: true });
  expect(world.problems).toEqual(['The labels of the mode failed: no idea']);
});

it('replicates seats, swings, clothing and inventory', () => {
  const world = new SmallWorld();
  const me = world.character();
  expect(told(world, me)).toMatchObject({
    attachment: { boat: null, vehicle: null, seat: null },
    pose: { swingPhase: -1, held: 'rock', attachments: [], creatorMode: null },
    clothing: { shirt: null },
  });
  const boat = world.rowboat(0, 0);
  me.board(boat, new V());
  me.sit(boat.helm!);
  expect(told(world, me).attachment).toEqual({ boat: world.replication.id(boat), vehicle: null, seat: 0 });
  me.placeOnGround(new V());
  me.enterVehicle(world.tank(0, 0), 1);
  expect(told(world, me).attachment).toMatchObject({ seat: 1 });
  me.exitVehicle(new V());
  expect(told(world, me).attachment).toMatchObject({ seat: -1 });

  const carrier = makeItem('plateCarrier', { durability: 37.25, color: 0x112233 });
  me.inv.add(carrier);
  me.inv.insert(carrier, 'front', makeItem('plateL1'));
  me.inv.add(makeItem('glock', { count: Infinity }));
  me.held = 'sidearm';
  me.swing = { def: ITEMS.knife as MeleeDefinition, t: 0, hit: false };
  me.reloadT = 1e-17;
  const { pose, clothing, inventory } = told(world, me, me);
  expect(pose).toMatchObject({ held: 'glock', swingPhase: 0, reloadT: 0.01 });
  expect(clothing).toMatchObject({ vest: { id: 'plateCarrier', color: 0x112233, pieces: null }, head: null });
  expect(inventory).toMatchObject({
    held: 'sidearm',
    slots: {
      vest: { durability: 37.3, inserts: { front: { id: 'plateL1' }, back: null }, unlimited: false },
    },
    weapons: { sidearm: { uid: expect.any(Number), count: null, unlimited: true }, melee: null },
  });
});

it('describes a pile by its top item', () => {
  const world = new SmallWorld();
  const [items, cash] = [
    world.pickups.spawnItems([makeItem('glock')], new V(1, 0, 2)),
    world.pickups.spawnCash(new V(), 50),
  ];
  expect(told(world, items)).toEqual({
    appearance: { item: 'glock', cash: null, ring: true },
    transform: { position: [1, 0, 2], rotation: [0, 0, 0, 1], anchor: null },
  });
  expect(told(world, cash).appearance).toEqual({ item: 'cash', cash: 50, ring: true });
  const rifle = makeItem('rifle');
  Object.assign(rifle.inserts!, { optic: makeItem('redDot') });
  refreshItemStats(rifle);
  expect(told(world, world.pickups.spawnItems([rifle], new V())).appearance).toMatchObject({
    item: 'rifle',
    attachments: ['redDot'],
  });
  const cap = world.pickups.spawnItems([makeItem('cap', { color: 0x112233 })], new V());
  expect(told(world, cap).appearance).toMatchObject({ item: 'cap', color: 0x112233 });
  world.pickups.take(items);
  expect(told(world, items)).toEqual({});
});
