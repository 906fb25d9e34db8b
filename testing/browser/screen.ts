// A virtual display (Xvfb) for test windows. Where a real display exists, the windows are kept off-screen instead,
// unless the test needs a display of its own.
import { spawn } from 'node:child_process';
import type { Readable } from 'node:stream';

export interface Screen {
  /** The environment variables that a process needs to open windows on it. */
  readonly environment: Readonly<Record<string, string>>;
  close(): void;
}

export async function openScreen({ ownDisplay = false } = {}): Promise<Screen> {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform !== 'linux' || (!ownDisplay && (DISPLAY || WAYLAND_DISPLAY))) {
    return { environment: { ZEMBRICK_HIDDEN_WINDOWS: '1' }, close() {} };
  }
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-ac'],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  );
  // Xvfb picks a free display number and writes it to this descriptor.
  const display = await new Promise<string>((done, failed) => {
    (server.stdio[3] as Readable).once('data', (text) => done(`:${String(text).trim()}`));
    server.once('error', () =>
      failed(new Error('Without a screen, windows need Xvfb: please install the package xvfb.')),
    );
    server.once('exit', () => failed(new Error('Xvfb ended at once')));
  });
  return {
    environment: { DISPLAY: display, WAYLAND_DISPLAY: '', XDG_SESSION_TYPE: 'x11' },
    close: () => server.kill(),
  };
}
