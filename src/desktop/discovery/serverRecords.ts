// The records that the running servers of this computer keep in a folder they share. Any program may write there:
// what can't be read is passed over, what is out of date is deleted.
import { constants } from 'node:fs';
import { lstat, open, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { parse } from '#session/servers/discoveryProtocol.ts';

const MOST_RECORDS = 128;
const LARGEST_RECORD = 1024;
const FRESH_MS = 15_000;
const CLOCK_SLACK_MS = 2000;
/** A server's record, or one that it had no time to finish. */
const recordName = /^[0-9a-f-]{36}\.json(\.tmp)?$/;

export interface LocalServerRecord {
  readonly port: unknown;
  readonly host: unknown;
}

export interface ServerRecords {
  readonly records: readonly LocalServerRecord[];
  /** Some could not be read. A folder or record that is not there is no failure. */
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
  /** What one record costs is lost with it, never the others. */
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
    if (now - status.mtimeMs > FRESH_MS) await remove(path);
    else if (name.endsWith('.json')) files.push({ path, written: status.mtimeMs });
  }
  files.sort((a, b) => b.written - a.written);

  const records: LocalServerRecord[] = [];
  for (const { path } of files.slice(0, MOST_RECORDS)) {
    const record = await attempt(() => readRecord(path));
    if (!record || typeof record.at !== 'number') continue;
    const age = now - record.at;
    if (age > FRESH_MS) await remove(path);
    else if (age >= -CLOCK_SLACK_MS) records.push({ port: record.port, host: record.host });
  }
  return { records, failed };
}

async function readRecord(path: string): Promise<Readonly<Record<string, unknown>> | undefined> {
  // The file may have become a link or a pipe since it was listed: neither is followed or waited for.
  const file = await open(
    path,
    constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0),
  );
  try {
    const status = await file.stat();
    if (!status.isFile() || status.size > LARGEST_RECORD) return undefined;
    const { buffer, bytesRead } = await file.read(Buffer.alloc(LARGEST_RECORD), 0, LARGEST_RECORD, 0);
    return parse(buffer.subarray(0, bytesRead));
  } finally {
    await file.close();
  }
}

/** Another user's record may refuse; it is passed over all the same. */
const remove = (path: string): Promise<void> => rm(path, { force: true }).catch(() => {});
