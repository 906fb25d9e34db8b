// A screen for windows that nobody has to see. Where there is a real one, tests keep their windows off it instead.
import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';

export interface Screen {
  /** What a program needs in its environment to open windows there. */
  readonly environment: Readonly<Record<string, string>>;
  close(): void;
}

export async function openScreen(): Promise<Screen> {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) {
    return { environment: { ZEMBRICK_HIDDEN_WINDOWS: '1' }, close() {} };
  }
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  // It picks a free number and says which.
  const display = await new Promise<string>((done, failed) => {
    (server.stdio[3] as Readable).once('data', (text) => done(`:${String(text).trim()}`));
    server.once('error', () =>
      failed(new Error('Without a screen, windows need Xvfb: please install the package xvfb.')),
    );
    server.once('exit', () => failed(new Error('Xvfb ended at once')));
  });
  return { environment: { DISPLAY: display }, close: () => server.kill() };
}
