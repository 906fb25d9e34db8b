// A real server in the test's process. It ticks only when the test says so.
import { onTestFinished } from 'vitest';
import { openServer } from '#server/gameServer.ts';
import { SERVER_DEFAULTS, type ServerConfig } from '#server/serverConfig.ts';
import { tick } from '#server/tick.ts';
import { createTestWorld, type TestWorldOptions } from '../testWorld.ts';
import { ARENA } from './arenaMode.ts';

export type TestServer = Awaited<ReturnType<typeof createTestServer>>;

export async function createTestServer(settings: Partial<ServerConfig> = {}, content: TestWorldOptions = {}) {
  const options = { map: 'flat', mode: 'arena', ...ARENA, ...content };
  const { world, problems } = await createTestWorld(options);
  for (const participant of world.participants) world.leave(participant);
  const log: string[] = [];
  const { map, mode } = options;
  const config = { ...SERVER_DEFAULTS, host: '127.0.0.1', port: 0, map, mode, ...settings };
  const { state, port, close } = await openServer(world, config, (line) => log.push(line));
  onTestFinished(close);
  return {
    state,
    world,
    port,
    log,
    problems,
    tick(count = 1): void {
      for (let n = 0; n < count; n++) tick(state);
    },
  };
}
