// Reads the heartbeat records that servers on this machine write to a shared directory. Any program can write there:
// unreadable records are skipped and stale ones deleted.
import { constants } from 'node:fs';
import { lstat, open, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { parse } from '#session/servers/discoveryProtocol.ts';

const MAX_RECORDS = 128;
const MAX_RECORD_BYTES = 1024;
const RECORD_TTL_MS = 15_000;
const MAX_CLOCK_SKEW_MS = 2000;
/** Matches a record or its leftover temporary file. */
const recordName = /^[0-9a-f-]{36}\.json(\.tmp)?$/;

export interface LocalServerRecord {
  readonly port: unknown;
  readonly host: unknown;
}

interface ServerRecords {
  readonly records: readonly LocalServerRecord[];
  /** Some records could not be read. A missing directory or record doesn't count. */
  readonly failed: boolean;
}

const isMissing = (failure: unknown): boolean => (failure as NodeJS.ErrnoException).code === 'ENOENT';

export async function readServerRecords(directory: string): Promise<ServerRecords> {
  let names: string[];
  try {
    names = await readdir(directory);
  } catch (failure) {
    return { records: [], failed: !isMissing(failure) };
  }
  let failed = false;
  /** Isolates errors, so that one bad record doesn't affect the others. */
  const attempt = async <Result>(step: () => Promise<Result | undefined>): Promise<Result | undefined> => {
    try {
      return await step();
    } catch (failure) {
      if (!isMissing(failure)) failed = true;
      return undefined;
    }
  };

  const now = Date.now();
  const files: { path: string; written: number }[] = [];
  for (const name of names) {
    if (!recordName.test(name)) continue;
    const path = join(directory, name);
    const status = await attempt(() => lstat(path));
    if (!status?.isFile()) continue;
    if (now - status.mtimeMs > RECORD_TTL_MS) await remove(path);
    else if (name.endsWith('.json')) files.push({ path, written: status.mtimeMs });
  }
  files.sort((a, b) => b.written - a.written);

  const records: LocalServerRecord[] = [];
  for (const { path } of files.slice(0, MAX_RECORDS)) {
    const record = await attempt(() => readRecord(path));
    if (!record || typeof record.at !== 'number') continue;
    const age = now - record.at;
    if (age > RECORD_TTL_MS) await remove(path);
    else if (age >= -MAX_CLOCK_SKEW_MS) records.push({ port: record.port, host: record.host });
  }
  return { records, failed };
}

async function readRecord(path: string): Promise<Readonly<Record<string, unknown>> | undefined> {
  // The file may have been replaced by a symlink or FIFO since it was listed: don't follow, don't block.
  const file = await open(
    path,
    constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0),
  );
  try {
    const status = await file.stat();
    if (!status.isFile() || status.size > MAX_RECORD_BYTES) return undefined;
    const { buffer, bytesRead } = await file.read(Buffer.alloc(MAX_RECORD_BYTES), 0, MAX_RECORD_BYTES, 0);
    return parse(buffer.subarray(0, bytesRead));
  } finally {
    await file.close();
  }
}

/** Best effort: another user's record may not be deletable. */
const remove = (path: string): Promise<void> => rm(path, { force: true }).catch(() => {});
