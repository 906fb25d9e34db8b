// The test room's actions and frames, on a real world that isn't drawn.
import { beforeEach, expect, it, vi } from 'vitest';
import { Disposal } from '#core/disposal.ts';
import type { StudioRuntime } from '#studio/shared/runtime/studioWorld.ts';
import type { TestPlan, TestSession } from '#studio/shared/testRoom/testSession.ts';
import { createTestWorld, type TestGame } from '#testing/testWorld.ts';
import { ObjectWorkshop } from '../objectWorkshop.ts';
import { ObjectTestRoom } from './objectTestRoom.ts';
import { testActions, workbenchActions } from './testActions.ts';

let round: TestGame;
let workshop: ObjectWorkshop;
let testRoom: ObjectTestRoom;
beforeEach(async () => {
  vi.stubGlobal('zembrickStudio', { dirty() {} });
  round = await createTestWorld();
  const owned = new Disposal();
  const runtime = { world: round.world } as StudioRuntime;
  const start = async ({ setUp }: TestPlan) => {
    await setUp(runtime, owned);
    return runtime;
  };
  workshop = new ObjectWorkshop();
  testRoom = new ObjectTestRoom(workshop, { runtime, start, frame() {} } as unknown as TestSession);
  workshop.page.actions = { ...workbenchActions(workshop, testRoom), ...testActions(workshop, testRoom) };
  return () => owned.dispose();
});

async function run(name: string): Promise<string> {
  await workshop.page.run(name);
  return workshop.page.status;
}

it('shows why the pack failed to install, and stays in editing', async () => {
  const { packages } = testRoom.session.runtime?.world ?? {};
  packages?.claims.set('objects:studio-preview-1.lamp', 'rival');
  expect(await run('test')).toContain('failed to install: Packages rival and studio-preview-1 both provide');
  expect([workshop.page.failed, workshop.testing]).toEqual([true, false]);
  expect(await run('test')).toContain('Test room active');
});

it('launches impact weights until the room holds 64 objects', async () => {
  await run('test');
  const { objects } = testRoom.active.workbench.game;
  while (objects.all().length < 63) objects.create('engine.button', { position: [5, 3, 0] });
  expect(await run('impact')).toContain('Launched');
  expect(await run('impact')).toBe('The assembly workbench supports up to 64 parts');
  expect(objects.all()).toHaveLength(64);
});

it('removes a part that has fallen out of the world', async () => {
  await run('test');
  const { game, fields } = testRoom.active.workbench;
  const { body } = round.world.objects.require(testRoom.active.workbench.roomObject(fields.part));
  body?.setTranslation({ x: 0, y: -200_000, z: 0 }, true);
  await run('room-add');
  expect(workshop.page.failed).toBe(true);
  await run('room-remove');
  expect(workshop.page.failed).toBe(false);
  expect(game.objects.all()).toHaveLength(1);
});

it('asks before it discards what was built and not saved as an assembly', async () => {
  const { page, store } = workshop;
  const leave = async (): Promise<string | undefined> => {
    const leaving = page.run('stop');
    const question = page.question?.text;
    page.question?.answer(false);
    await leaving;
    return question;
  };
  await run('test');
  await run('room-add');
  expect(await leave()).toContain('Discard the parts');
  expect([workshop.testing, store.dirty]).toEqual([true, true]);
  await run('room-capture');
  await run('assembly-restore');
  expect([await leave(), workshop.testing]).toEqual([undefined, false]);
});

it.each(['walk', 'fly'] as const)('keeps the rifle firing beyond its magazine (%s)', async (movement) => {
  await run('test');
  testRoom.movement = movement;
  let shots = 0;
  for (let frame = 0; frame < 200 && shots <= 30; frame++) {
    testRoom.frame(0.05);
    if ((await run('shoot')).startsWith('Fired')) shots++;
  }
  expect(shots).toBe(31);
});
