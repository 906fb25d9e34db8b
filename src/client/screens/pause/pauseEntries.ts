import { isRecord } from '#core/plainData.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';

/** A button that a mode's HUD panel adds to the pause menu. */
export interface PauseMenuEntry {
  readonly id: string;
  readonly label: string;
  /** Only entries of the default tab, "game", are shown. */
  readonly tab?: string;
  readonly disabled?: boolean;
  /** The tooltip; also shown under a disabled entry. */
  readonly reason?: string;
  /** The name of its shortcut. */
  readonly key?: string;
  /** Return false to keep the menu open. */
  run?(): unknown;
}

export interface PauseMenuHook {
  pauseMenu?(entries: PauseMenuEntry[], status: Status): unknown;
}

/** The entries after the panel's hook has edited them, without malformed ones and duplicates. */
export function pauseEntries(
  panel: PauseMenuHook | undefined,
  status: Status,
  base: readonly PauseMenuEntry[] = [],
): PauseMenuEntry[] {
  let entries: readonly unknown[] = base;
  try {
    const given = [...base];
    const edited = panel?.pauseMenu?.(given, status);
    entries = Array.isArray(edited) ? edited : given;
  } catch (failure) {
    console.error('pauseMenu hook failed', failure);
  }
  return entries.filter(isEntry).filter((entry, n, all) => all.findIndex(({ id }) => id === entry.id) === n);
}

const isEntry = (entry: unknown): entry is PauseMenuEntry =>
  isRecord(entry) && typeof entry.id === 'string' && typeof entry.label === 'string';
