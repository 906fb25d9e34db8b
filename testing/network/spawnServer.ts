// The built server as a process of its own, with content of the caller's choice.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type ContentOptions, installContent } from '../testContent.ts';

const BUILD = resolve(import.meta.dirname, '../../dist');
const START_TIMEOUT_MS = 120_000;

export interface ServerProcess {
  readonly address: string;
  /** Everything that it has printed. */
  output(): string;
  /** Sends SIGTERM, and resolves with the exit code. */
  stop(): Promise<number>;
}

export interface SpawnedServer extends ServerProcess {
  /** Stops the server and removes its files. */
  close(): Promise<void>;
}

/**
 * Port 0 lets the system choose an unused port. It is released before this returns, so nothing
 * reserves it for the caller.
 */
export async function freePort(): Promise<number> {
  const probe = createServer().listen(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port } = probe.address() as AddressInfo;
  await once(probe.close(), 'close');
  return port;
}

/** Resolves once the server listens, or rejects with its output. */
export async function spawnServer(options: ContentOptions, settings: object = {}): Promise<SpawnedServer> {
  const built = (path: string) => pathToFileURL(join(BUILD, path)).href;
  const modules = readdirSync(join(BUILD, 'js/sdk')).map((name) => `js/sdk/${name}`);
  // Each SDK module in the content folder only re-exports the built one by its URL, so that
  // content and server share one instance of it. The links are spread last and win over a caller's
  // file at the same path.
  const links = Object.fromEntries(modules.map((path) => [path, `export * from '${built(path)}';`]));
  const { folder, map, mode, remove } = installContent({ ...options, files: { ...options.files, ...links } });
  const root = mkdtempSync(join(tmpdir(), 'zembrick-server-'));
  symlinkSync(BUILD, join(root, 'dist'), 'junction');
  symlinkSync(folder, join(root, 'installed'), 'junction');
  const [host, port] = ['127.0.0.1', await freePort()];
  // `settings` may override `map` and `mode`, but must leave `host` and `port` alone, as the
  // returned address is made from the local values.
  writeFileSync(join(root, 'server.json'), JSON.stringify({ host, port, map, mode, ...settings }));

  // With `-e` there is no script path in `argv`, so `slice(1)` yields just the two paths, and what
  // `main` returns becomes the exit code.
  const program = `process.exit(await (await import('${built('js/server/main.js')}')).main(...process.argv.slice(1)))`;
  const child = spawn(process.execPath, [
    '--input-type=module',
    '-e',
    program,
    join(root, 'dist'),
    join(root, 'server.json'),
  ]);
  let output = '';
  // Listened for from the start, so that `stop` also resolves if the process has already ended.
  // `close` comes after both output streams have ended, so `output` is then complete.
  const exited = once(child, 'close');
  const stop = async (): Promise<number> => {
    child.kill('SIGTERM');
    return (await exited)[0];
  };
  const close = async (): Promise<void> => {
    await stop();
    // Only after the process has ended, since it runs on these files.
    rmSync(root, { recursive: true });
    remove();
  };
  const listening = new Promise<void>((resolve) => {
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', (text) => {
        output += text;
        // Searches all the output so far, as a chunk may end in the middle of the phrase.
        if (output.includes(' listening on ')) resolve();
      });
    }
  });
  const timeout = AbortSignal.timeout(START_TIMEOUT_MS);
  await Promise.race([listening, exited, once(timeout, 'abort')]);
  // An early exit or the timeout also settles the race without an error, so success has to be
  // checked here.
  if (child.exitCode !== null || timeout.aborted) {
    await close();
    throw new Error(`Exit code ${child.exitCode}: ${output}`);
  }
  return { address: `${host}:${port}`, output: () => output, stop, close };
}
