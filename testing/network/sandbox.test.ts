// The sandbox mode, played by clients of a server over a slow line.
import { expect, test, vi } from 'vitest';
import { SandboxPreview } from '#client/presentation/visuals/sandboxPreview.ts';
import { toolVisuals } from '#client/presentation/visuals/toolVisuals.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { entrySpot, placementProblem } from '#game/sandbox/tools/placement.ts';
import type { ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import {
  buildCart,
  clickAt,
  pushCart,
  type SandboxPlayer,
  surveyWorld,
  wireLamp,
} from '../sandbox/builds.ts';
import { anglesTo } from '../sandbox/intentPlayer.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

/** Long enough for a request to arrive and its status to return. */
const ROUND_TRIP_SECONDS = 0.4;

async function startServer(settings?: Record<string, unknown>) {
  const server = await createTestServer({ settings }, { mode: 'sandbox' });
  const { run, join } = simulateNetwork(server, { latency: 100, jitter: 20 });
  const connect = async (name: string, x: number) => {
    const client = await join(name);
    const { world, input } = client;
    client.real().placeOnGround({ x, y: 0, z: 0 });
    run(1);
    const hold = (key: string, seconds: number): void => {
      client.press(key);
      run(seconds);
      input.down.delete(key);
    };
    const send = (name: string, ...args: unknown[]): void => {
      world.command(name, ...args);
      run(ROUND_TRIP_SECONDS);
    };
    const player = {
      select(entryId) {
        send('free.mode', 'spawn');
        send('free.select', entryId, {});
      },
      choose(action, axis?: 'x') {
        send('free.mode', 'manipulate');
        send('free.construct', action, axis ? { axis } : {});
      },
      aim(point) {
        Object.assign(client.body(), anglesTo(client.body(), point));
        run(0.1);
      },
      // Shorter than the interval at which input is sent.
      click() {
        input.clicked = true;
        run(ROUND_TRIP_SECONDS);
      },
      rotate(mouseDX, mouseDY) {
        Object.assign(input, { mouseDX, mouseDY });
        hold('KeyR', 0.1);
      },
      interact: () => hold('KeyF', ROUND_TRIP_SECONDS),
      walk: (seconds) => hold('KeyW', seconds),
      standAt(x, z) {
        client.real().placeOnGround({ x, y: 0, z });
        run(1);
      },
      wait: run,
      survey: () => surveyWorld(server),
    } satisfies SandboxPlayer;
    return { ...player, ...client, send, status: (): ToolGunStatus => world.status() };
  };
  // Everyone joins at the origin, so the owner comes last.
  return { server, connect, other: await connect('Other', 6), owner: await connect('Owner', 0) };
}

test('a client builds and pushes a cart and wires a lamp, and another client sees it', async () => {
  const { server, owner, other } = await startServer();
  const before = owner.survey();
  const seenBefore = surveyWorld(other);
  await wireLamp(owner);
  owner.interact();
  expect(owner.survey().objects[1]?.on).toBe(true);
  await buildCart(owner);
  expect(owner.status().construction?.joints.count).toBe(4);
  const { metres, spins } = await pushCart(owner);
  expect(metres).toBeGreaterThan(1);
  for (const spin of spins) expect(spin).toBeGreaterThan(3);
  for (const prop of server.world.physics?.props ?? []) expect(other.replicaOf(prop)).toBeDefined();
  // The client's preview agrees with the host.
  const crate = spawnRegistry.get('prop:crate');
  expect(crate && placementProblem(other.world, crate, new V(6, 0, -5))).toBe('');

  const wall = spawnRegistry.get('object:fixtures.wall');
  if (!wall) throw new Error('The kit has no wall');
  owner.select(wall.id);
  await clickAt(owner, [0, 0, -12]);
  owner.aim([0, 1, -12]);
  const { base, yaw } = entrySpot(owner.world, owner.body(), wall);
  expect(placementProblem(owner.world, wall, base, yaw)).toBe('Something is built here already');

  owner.send('free.cleanup');
  expect(owner.survey()).toEqual(before);
  expect(surveyWorld(other)).toEqual(seenBefore);
});

test('loose things go on top of those that are aimed at, where the preview shows them', async () => {
  const { owner } = await startServer();
  const lamp = spawnRegistry.get('object:fixtures.lamp-table');
  if (!lamp) throw new Error('The kit has no table lamp');
  for (const [id, x, top] of [
    ['prop:crate', -1, 0.9],
    ['object:fixtures.table', 2, 0.75],
  ] as const) {
    owner.select(id);
    await clickAt(owner, [x, 0, -3]);
    owner.wait(1);
    owner.select(lamp.id);
    owner.aim([x, top, -3]);
    const { base } = entrySpot(owner.world, owner.body(), lamp);
    expect(base.distanceTo(new V(x, top, -3)), id).toBeLessThan(0.1);
    owner.click();
    owner.wait(0.5);
    const [px, y, z] = owner.survey().objects.at(-1)?.position ?? [];
    expect([px, y, z], id).toEqual(
      [base.x, base.y + lamp.height / 2, base.z].map((metres) => expect.closeTo(metres, 1)),
    );
  }
});

test('everybody sees a rope between the things that it holds, until one of them is gone', async () => {
  const { server, connect, owner, other } = await startServer();
  owner.select('prop:crate');
  await clickAt(owner, [-1, 0, -5]);
  owner.select('object:fixtures.wheel');
  await clickAt(owner, [1, 0, -5]);
  owner.wait(1);
  owner.choose('rope');
  const { props, objects } = owner.survey();
  const ends = [props[0], objects[0]?.position] as Vector3Tuple[];
  for (const end of ends) await clickAt(owner, end);
  for (const { world } of [server, other, await connect('Late', 9)]) {
    expect(world.ropes).toMatchObject([{ length: 3 }]);
    const drawn = world.ropes.flatMap(({ from, to }) => [
      from?.matrix && new V().setFromMatrixPosition(from.matrix),
      to?.node?.position,
    ]);
    for (const [n, end] of ends.entries()) expect(drawn[n]?.distanceTo(new V(...end))).toBeLessThan(0.05);
  }
  const [wheel] = server.world.objects.all();
  if (wheel) server.world.objects.remove(wheel);
  owner.wait(1);
  for (const { world } of [server, other]) expect(world.ropes).toEqual([]);
});

const CRATE: Vector3Tuple = [3, 0.45, -3];

test('what a client moves follows its view in every frame, though the status comes less often', async () => {
  const { owner } = await startServer();
  const { world, body } = owner;
  const visuals = toolVisuals();
  vi.spyOn(world.presentation, 'sandboxVisuals').mockReturnValue(visuals);
  const tool = new SandboxPreview(world);
  const offset = new V();
  const sweep = (): Set<number> => {
    const ends = new Set<number>();
    for (let frame = 0; frame < 30; frame++) {
      body().yaw += 0.01;
      owner.wait(1 / 60);
      tool.update(owner.status());
      ends.add(visuals.beam.geometry.getAttribute('position').getX(1));
      const { x, z } = offset.subVectors(visuals.preview.position, body().pos);
      expect(Math.atan2(-x, -z)).toBeCloseTo(body().yaw, 2);
    }
    return ends;
  };
  await clickAt(owner, CRATE);
  owner.choose('grab');
  await clickAt(owner, owner.survey().props[0]);
  // Until the first status that follows the view, the thing is at rest.
  sweep();
  expect(sweep().size).toBe(30);
  owner.click();
  owner.wait(1);
  owner.choose('freeze');
  await clickAt(owner, owner.survey().props[0]);
  owner.choose('grab');
  owner.click();
  expect(owner.status().construction?.preview).toBeDefined();
  // While it is aimed at itself, it stays where it is.
  owner.aim([0, 0, -4]);
  sweep();
});

test('whoever is lifted on a panel rises on their own screen, too, and never falls back', async () => {
  const { other, owner } = await startServer();
  owner.select('object:fixtures.panel-large');
  await clickAt(owner, [0, 0, -5]);
  other.standAt(0, -5.1);
  owner.choose('grab');
  await clickAt(owner, [0.6, 0.05, -5]);
  owner.body().pitch = 0.4;
  let highest = 0;
  other.wait(2, () => {
    const { y } = other.body().pos;
    expect(y).toBeGreaterThan(highest - 0.1);
    highest = Math.max(highest, y);
  });
  expect(highest).toBeGreaterThan(1.5);
});

test('the physics survives what a player places and undoes between two ticks', async () => {
  const server = await createTestServer({}, { mode: 'sandbox' });
  const { run, join } = simulateNetwork(server);
  const { world } = await join('Builder');
  world.command('free.select', 'prop:crate', {});
  // Some snapshots are still being sent when the commands arrive.
  for (let times = 0; times < 6; times++) {
    world.command('free.place');
    world.command('free.undo');
    run();
  }
  const crate = server.world.physics?.addProp('crate', new V(3, 4, 0));
  run(2);
  expect(crate?.body.translation().y).toBeCloseTo(0.45, 1);
});

test("a player can't move, freeze, undo or clean up another's things", async () => {
  const { owner, other } = await startServer();
  await clickAt(owner, [3, 0, -3]);
  other.choose('grab');
  await clickAt(other, CRATE);
  expect(other.status()).toMatchObject({ message: 'You can only move your own spawned objects' });
  other.choose('freeze');
  await clickAt(other, CRATE);
  expect(other.status().message).toBe('You can only build with your own spawned objects');
  other.send('free.undo');
  other.send('free.cleanup');
  expect([owner.status().spawned, owner.survey().props.length]).toEqual([1, 1]);
});

test('with sharing on, a player can, but not while its owner holds it', async () => {
  const { owner, other } = await startServer({ sharing: true });
  await clickAt(owner, [3, 0, -3]);
  for (const player of [owner, other]) player.choose('grab');
  await clickAt(owner, CRATE);
  await clickAt(other, owner.survey().props[0]);
  expect(other.status().message).toBe('Someone else is holding that');
  owner.click();
  await clickAt(other, owner.survey().props[0]);
  expect([owner.status().held, other.status().held]).toEqual([undefined, expect.any(Array)]);
});
