import { onTestFinished } from 'vitest';
import type { ContentOptions } from '../testContent.ts';
import { type ServerProcess, spawnServer } from './spawnServer.ts';

/** Resolves once the server listens, or rejects with its output. It is stopped when the test ends. */
export async function startServerProcess(
  options: ContentOptions,
  settings: object = {},
): Promise<ServerProcess> {
  const server = await spawnServer(options, settings);
  onTestFinished(server.close);
  return server;
}
