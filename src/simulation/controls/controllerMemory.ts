import { cloneData, isRecord, type PlainRecord, plainData } from '#core/plainData.ts';

/** The nesting depth of the state within replicated data, which counts against the depth limit. */
const REPLICATION_DEPTH = 32;
const MAX_JSON_LENGTH = 4096;

/** Validates and copies a controller's persistent state. Throws unless it is a small plain-data record. */
export function controllerMemory(value: unknown): PlainRecord {
  plainData(value, REPLICATION_DEPTH);
  if (!isRecord(value) || JSON.stringify(value).length > MAX_JSON_LENGTH) {
    throw new Error(`Controller state must be a JSON object up to ${MAX_JSON_LENGTH} characters`);
  }
  return cloneData(value);
}
