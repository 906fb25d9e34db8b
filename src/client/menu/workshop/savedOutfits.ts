// The named outfit presets on this computer. Each operation throws the sentence that the page shows.
import { fieldsOf } from '#core/plainData.ts';
import { readSaved, STORAGE_PREFIX, save } from '../../settings/storage.ts';
import type { WorkshopState } from './workshopState.ts';

const KEY = `${STORAGE_PREFIX}workshop.presets.v1`;
const MAX_OUTFITS = 30;

const read = (): Map<string, unknown> => new Map(Object.entries(fieldsOf(readSaved(KEY, {}))));
const write = (presets: Map<string, unknown>): boolean => save(KEY, Object.fromEntries(presets));

export const savedOutfitNames = (): string[] => [...read().keys()].sort();

/** Returns the name that the outfit was saved under. */
export function saveOutfit(state: WorkshopState, typedName: string): string {
  const name = typedName.trim();
  if (!name) throw new Error('Enter an outfit name first.');
  const presets = read();
  if (!presets.has(name) && presets.size >= MAX_OUTFITS) {
    throw new Error(`Remove a saved outfit first (${MAX_OUTFITS} maximum).`);
  }
  if (!write(presets.set(name, state.exportPreset()))) {
    throw new Error('Browser storage is unavailable. Use Export JSON to keep this outfit.');
  }
  return name;
}

export function loadOutfit(state: WorkshopState, name: string): void {
  const presets = read();
  if (!presets.has(name)) throw new Error('Choose a saved outfit.');
  state.loadPreset(presets.get(name));
}

export function deleteOutfit(name: string): void {
  const presets = read();
  if (!presets.delete(name)) throw new Error('Choose a saved outfit.');
  if (!write(presets)) throw new Error('Browser storage is unavailable.');
}
