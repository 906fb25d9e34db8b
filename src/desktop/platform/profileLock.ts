// Single-instance lock per profile. The holder writes its loopback port to a lock file; a later launch reads the file,
// notifies the holder and exits. A stale lock file is removed.
import { randomBytes, randomUUID } from 'node:crypto';
import {
  linkSync,
  mkdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  unlinkSync,
  writeFileSync,
} from 'node:fs';
import { unlink } from 'node:fs/promises';
import { type AddressInfo, connect, createServer } from 'node:net';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { retryWhileInUse } from '../retryWhileInUse.ts';

interface Holder {
  readonly port: number;
  /** Only processes that can read the profile folder can contact the holder. */
  readonly secret: string;
}

/** A holder that doesn't respond within this time is considered dead. */
const HOLDER_TIMEOUT_MS = 5000;

export interface ProfileLock {
  /** Stops accepting launches: they wait until this process exits and then start on their own. */
  stopAccepting(): void;
}

/** Resolves to the lock, or to undefined if another process holds it and has been notified. */
export async function lockProfile(profile: string, launched: () => void): Promise<ProfileLock | undefined> {
  mkdirSync(profile, { recursive: true });
  const path = join(profile, 'shell.lock');
  const secret = randomBytes(16).toString('hex');
  let leaving = false;
  const server = createServer((socket) => {
    // The lock must not keep the process alive.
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
    if (await createLockFile(path, text)) {
      return {
        stopAccepting() {
          leaving = true;
        },
      };
    }
    const held = read(path);
    if (held !== undefined && (await notifyHolder(held))) {
      server.close();
      return undefined;
    }
    if (held !== undefined) removeStaleLock(path, held);
  }
}

/** Creates the file atomically with its full content. Returns false if it exists. */
async function createLockFile(path: string, text: string): Promise<boolean> {
  const draft = `${path}.${randomUUID()}`;
  writeFileSync(draft, text, { mode: 0o600 });
  try {
    linkSync(draft, path);
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  } finally {
    await retryWhileInUse(() => unlink(draft));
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

function notifyHolder(held: string): Promise<boolean> {
  const taken = new Promise<boolean>((done) => {
    const { port, secret } = JSON.parse(held) as Holder;
    const socket = connect({ host: '127.0.0.1', port }, () => socket.write(String(secret)));
    socket.setTimeout(HOLDER_TIMEOUT_MS, () => socket.destroy());
    let reply = '';
    socket.on('data', (data) => {
      reply += data;
    });
    // The port may have been reused by another program, which won't send this reply.
    socket.on('close', () => done(reply === 'taken'));
    socket.on('error', () => {});
  });
  // A corrupt lock file counts as stale.
  return taken.catch(() => false);
}

/** Removes a stale lock file, but restores one that a concurrent launch has just created in its place. */
function removeStaleLock(path: string, stale: string): void {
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
      // A third launch has taken the lock by now; the retry will notify it.
    }
  }
  unlinkSync(aside);
}

/**
 * Removes what a killed browser left if this computer has been renamed since. The browser's lock has the form
 * "computer-pid", and for another computer the browser would ask what to do. Call it while holding the profile lock.
 */
export function removeLockOfOldName(dataFolder: string): void {
  const path = join(dataFolder, 'SingletonLock');
  try {
    const computer = readlinkSync(path).replace(/-\d+$/, '');
    if (computer !== hostname()) unlinkSync(path);
  } catch {
    // There is none, as on Windows.
  }
}
