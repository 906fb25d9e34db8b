import { expect, test } from 'vitest';
import { exportObjectFiles } from '#content/projects/objects/exportObjects.ts';
import { packOf } from '../objectPacks.ts';
import { surveyWorld } from '../sandbox/builds.ts';
import { anglesTo } from '../sandbox/intentPlayer.ts';
import { bundledPackage } from '../testContent.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test('a client spawns an exported assembly on a server, and switches its lamp on', async () => {
  const files = bundledPackage(exportObjectFiles(packOf('switch-lamp')));
  const server = await createTestServer({}, { mode: 'sandbox', files });
  const { run, join } = simulateNetwork(server, { latency: 50, jitter: 0 });
  const client = await join('Builder');
  client.real().placeOnGround({ x: 0, y: 0, z: 0 });
  run(1);
  client.world.command('free.select', 'assembly:my-objects.lamp-with-switch', {});
  Object.assign(client.body(), anglesTo(client.body(), [0, 0, -2]));
  run(0.4);
  client.input.clicked = true;
  run(0.4);
  const { objects } = surveyWorld(server);
  expect(objects.map(({ on }) => on)).toEqual([false, false]);

  Object.assign(client.body(), anglesTo(client.body(), objects[1]?.position ?? [0, 0, 0]));
  run(0.2);
  client.press('KeyF');
  run(0.4);
  const replicas = Array.from(server.world.objects.records.values(), (record) => client.replicaOf(record));
  const lit = (id: string) => ({
    objectState: { on: true, definition: { model: `my-objects.${id}.model` } },
  });
  expect(replicas).toMatchObject([lit('lamp-2'), lit('wall-switch')]);
});
