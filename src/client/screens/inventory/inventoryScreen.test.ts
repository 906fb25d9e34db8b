import { expect, test } from 'vitest';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import { STALE_VIEW } from '#simulation/inventory/service/inventoryService.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { allItems, type DisplayItem, groundGrid } from './displayItems.ts';
import { resolveDrop } from './drag.ts';
import { inventoryLayout } from './inventoryLayout.ts';
import { HELP, InventoryScreen } from './inventoryScreen.ts';
import { type InventoryTransport, localTransport } from './inventoryTransport.ts';

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** An open screen on a real world, with a body in reach. */
async function setUp() {
  const { world, player, step } = await createTestWorld();
  const body = world.addCharacter({ team: 'neutral', shirt: 0 });
  body.placeOnGround({ ...player.pos, x: player.pos.x + 1 });
  for (const { inv } of [player, body]) inv.add(makeItem('daypack'));
  body.damage(1000);
  step(0.5);
  const ammo = makeItem('ammo9', { count: 7 });
  player.inv.add(ammo);

  const clock = { ms: 0 };
  const transport: InventoryTransport = localTransport(world);
  const screen = new InventoryScreen(world, {
    transport: () => transport,
    now: () => clock.ms,
    onOpen() {},
    onClose() {},
  });
  screen.show();
  await settle();
  const shown = ({ uid }: ItemInstance) => allItems(screen.view!.self).find((item) => item.uid === uid)!;
  function poll(afterMs = 301) {
    clock.ms += afterMs;
    screen.update();
    return settle();
  }
  return { player, body, ammo, screen, transport, shown, poll };
}

test('the newest search waits for an outstanding poll', async () => {
  const { screen, body, poll } = await setUp();
  const polled = poll();
  screen.show({ target: { kind: 'pickup', id: 'gone' } });
  screen.show({ body });
  await polled;
  expect([screen.view?.selected?.target.kind, screen.status]).toEqual(['body', HELP]);
});

test('an answer from before a closing is discarded', async () => {
  const { screen, body } = await setUp();
  const searched: unknown[] = [];
  screen.subscribe(() => searched.push(screen.view?.selected));
  screen.show({ body });
  screen.toggle();
  screen.toggle();
  await settle();
  expect(searched.filter(Boolean)).toEqual([]);
});

test('a transfer goes to the searched body, one operation at a time', async () => {
  const { screen, player, body, ammo, shown } = await setUp();
  screen.show({ body });
  await settle();
  screen.select(shown(ammo));
  await Promise.all([screen.operation({ action: 'quick' }), screen.operation({ action: 'drop' })]);
  expect([player.inv.count('ammo9'), body.inv.count('ammo9')]).toEqual([0, 7]);
  expect([screen.status, screen.selected]).toEqual(['Transfer', undefined]);
});

test("a change of the player's own inventory doesn't stop a transfer, but one of the searched body does", async () => {
  const { screen, player, body, ammo, shown } = await setUp();
  screen.show({ body });
  await settle();
  body.inv.changed();
  await screen.operation({ action: 'quick' }, shown(ammo));
  expect([screen.status, body.inv.count('ammo9')]).toEqual([STALE_VIEW, 0]);
  player.inv.changed();
  await screen.operation({ action: 'quick' }, shown(ammo));
  expect([screen.status, body.inv.count('ammo9')]).toEqual(['Transfer', 7]);
});

test('two players take different things from a body at the same time', async () => {
  const { screen, player, body } = await setUp();
  body.inv.addNew('rocket');
  screen.show({ body });
  await settle();
  const rocket = allItems(screen.view!.selected!).find(({ id }) => id === 'rocket');
  body.inv.changed();
  await screen.operation({ action: 'quick' }, rocket);
  expect([screen.status, player.inv.count('rocket')]).toEqual(['Transfer', 1]);
});

test('a refusal outlasts the next polls, which redraw nothing', async () => {
  const { screen, ammo, shown, poll } = await setUp();
  screen.select(shown(ammo));
  screen.askSplit();
  screen.finishSplit(Number('many'));
  await settle();
  let redraws = 0;
  screen.subscribe(() => redraws++);
  await poll();
  expect([screen.status, redraws]).toEqual(['Choose a smaller positive stack amount', 0]);
  await poll(3000);
  expect(screen.status).toBe(HELP);
});

test.each([
  [5, 7],
  [6, 0],
])('a drag of %i px to the drop zone leaves %i rounds', async (x, left) => {
  const { screen, player, ammo, shown } = await setUp();
  screen.armDrag(shown(ammo), 0, 1, { x: 0, y: 0 });
  screen.moveDrag({ x, y: 0 }, { kind: 'dropZone', box: { x: 0, y: 0, width: 9, height: 9 } });
  screen.releaseDrag();
  await settle();
  expect(player.inv.count('ammo9')).toBe(left);
});

test('a failing transport is named, and death closes the screen for good', async () => {
  const { screen, player, transport, poll } = await setUp();
  transport.inspect = () => Promise.reject(new Error('Disconnected'));
  await poll();
  expect([screen.status, screen.open]).toEqual(['Disconnected', true]);
  player.damage(1000);
  await poll();
  screen.show();
  expect(screen.open).toBe(false);
});

test('the ground grid grows for an item that does not fit', () => {
  expect(groundGrid([{ def: { size: [1, 8] } } as unknown as DisplayItem])).toMatchObject({ w: 8, h: 14 });
});

test.each([
  [2, 1, 0, 1],
  [2, 3, 2, 3],
  [0, 2, 0, 2],
])('a rifle dropped at %i, %i lands at %i, %i, unless it would displace the magazine', (x, y, ...landing) => {
  const item = { uid: 1, def: { size: [4, 2] } } as unknown as DisplayItem;
  const magazine = { uid: 2, def: {} } as unknown as DisplayItem;
  const grid = { w: 4, h: 4, items: [{ x: 1, y: 3, rot: 0, item: magazine }] } as const;
  const box = { x: 0, y: 0, width: 9, height: 9 };
  const hover = { kind: 'grid', to: { x, y }, occupied: false, box, grid } as const;
  const { operation } = resolveDrop({
    item,
    hover,
    rot: 0,
    pointerId: 1,
    origin: box,
    point: box,
    started: true,
  });
  expect([operation?.to?.x, operation?.to?.y]).toEqual(landing);
});

test.each([
  [1920, 1080, false, 46],
  [1366, 650, false, 39],
  [1050, 550, false, 32],
  [1049, 900, true, 28],
  [1050, 549, true, 28],
])('the layout of a %i × %i window', (width, height, compact, cell) => {
  expect(inventoryLayout(width, height)).toEqual({ compact, cell });
});
