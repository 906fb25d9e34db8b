// One process a profile folder. The holder writes where it listens into a file of the folder; a later launch finds
// the file, reports itself there and leaves. A file whose holder is gone is cleared away.
import { randomBytes, randomUUID } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer } from 'node:net';
import { join } from 'node:path';

interface Holder {
  readonly port: number;
  /** Only who can read the profile folder can speak to its holder. */
  readonly secret: string;
}

/** How long a holder may take to answer a launch before it counts as gone, in ms. */
const PATIENCE = 5000;

export interface ProfileLock {
  /** Takes no more launches: they wait until this process has ended, and then start for themselves. */
  leave(): void;
}

/** The lock, or nothing when its holder has been told of this launch. */
export async function lockProfile(profile: string, launched: () => void): Promise<ProfileLock | undefined> {
  mkdirSync(profile, { recursive: true });
  const path = join(profile, 'shell.lock');
  const secret = randomBytes(16).toString('hex');
  let leaving = false;
  const server = createServer((socket) => {
    // The lock ends with the process and keeps it from nothing.
    socket.unref();
    if (leaving) return;
    socket.setEncoding('utf8');
    socket.on('error', () => socket.destroy());
    socket.once('data', (text) => {
      if (String(text) !== secret) return socket.destroy();
      socket.end('taken');
      launched();
    });
  });
  await new Promise<void>((done, failed) => {
    server.once('error', failed);
    server.listen(0, '127.0.0.1', done);
  });
  server.unref();
  const text = JSON.stringify({ port: (server.address() as AddressInfo).port, secret } satisfies Holder);

  for (;;) {
    if (place(path, text)) {
      return {
        leave() {
          leaving = true;
        },
      };
    }
    const held = read(path);
    if (held !== undefined && (await report(held))) {
      server.close();
      return undefined;
    }
    if (held !== undefined) clear(path, held);
  }
}

/** Puts the whole file there at once, unless there is one. */
function place(path: string, text: string): boolean {
  const draft = `${path}.${randomUUID()}`;
  writeFileSync(draft, text, { mode: 0o600 });
  try {
    linkSync(draft, path);
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  } finally {
    rmSync(draft);
  }
}

function read(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

function report(held: string): Promise<boolean> {
  const taken = new Promise<boolean>((done) => {
    const { port, secret } = JSON.parse(held) as Holder;
    const socket = connect({ host: '127.0.0.1', port }, () => socket.write(String(secret)));
    socket.setTimeout(PATIENCE, () => socket.destroy());
    let answer = '';
    socket.on('data', (data) => {
      answer += data;
    });
    // Another program may have got the port since: it doesn't know the answer.
    socket.on('close', () => done(answer === 'taken'));
    socket.on('error', () => {});
  });
  // A damaged file names nobody.
  return taken.catch(() => false);
}

/** Removes the file of a holder that is gone, and not the one that another launch has just placed instead. */
function clear(path: string, stale: string): void {
  const aside = `${path}.${randomUUID()}`;
  try {
    renameSync(path, aside);
  } catch {
    return;
  }
  if (readFileSync(aside, 'utf8') !== stale) {
    try {
      linkSync(aside, path);
    } catch {
      // A third launch has placed its own by now, and hears of ours.
    }
  }
  rmSync(aside);
}
