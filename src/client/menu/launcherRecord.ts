import { isRecord } from '#core/plainData.ts';
import { readSaved, STORAGE_PREFIX } from '../settings/storage.ts';

export const LAUNCHER_KEY = `${STORAGE_PREFIX}session.v1`;

/** A local session as set up on the Play page. */
export interface LaunchRecord {
  readonly map: string;
  readonly mode: string;
  /** Session field values, by field id. */
  readonly settings?: Readonly<Record<string, unknown>>;
  /** The ids of optional gameplay systems. */
  readonly systems?: readonly string[];
  readonly playerPreferences?: Readonly<Record<string, unknown>>;
  /** Empty for the role's default model. */
  readonly playerModel?: string;
}

/** The mode that the player last chose in the main menu. */
export function savedLauncherMode(): string | undefined {
  const saved = readSaved(LAUNCHER_KEY, {});
  return isRecord(saved) && typeof saved.mode === 'string' ? saved.mode : undefined;
}
