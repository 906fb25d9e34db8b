import { cloneData, isRecord, type PlainRecord, plainData } from '#core/plainData.ts';

/** Where the memory stands in what is replicated: so much deeper data may not nest. */
const LEVEL = 32;
const LONGEST = 4096;

/** A copy of what a controller keeps from call to call: a small record of plain data. Throws when it is not. */
export function controllerMemory(value: unknown): PlainRecord {
  plainData(value, LEVEL);
  if (!isRecord(value) || JSON.stringify(value).length > LONGEST) {
    throw new Error(`Controller state must be a JSON object up to ${LONGEST} characters`);
  }
  return cloneData(value);
}
