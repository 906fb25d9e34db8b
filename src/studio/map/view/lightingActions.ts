/*
 * Reads a map's lighting from its atmosphere and saves changes to it as one edit, then closes the
 * lighting dialog and reports the result.
 */
import { atmosphereLighting, type LightingSettings } from '#content/stock/lighting.ts';
import { edit } from '../editing/change.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { closeDialog } from '../tools/cursor.ts';

export const mapLighting = ({ document }: MapWorkshop): LightingSettings =>
  atmosphereLighting(document.data.atmosphere);

/** Replaces the atmosphere, legacy keys included, by one complete lighting record. On failure the dialog stays open. */
export async function applyLighting(
  workshop: MapWorkshop,
  changes: Partial<LightingSettings>,
): Promise<void> {
  // The given changes win over the current values, so a caller may pass just the members it wants
  // to alter.
  const merged = { ...mapLighting(workshop), ...changes };
  const lighting = { ...merged, sunDirection: [...merged.sunDirection] };
  await edit(workshop, { action: 'atmosphere', settings: { lighting } });
  // The edit is awaited, so by now the user may have closed the dialog or opened another, which
  // has to stay open.
  if (workshop.dialog === 'lighting') closeDialog(workshop);
  workshop.note('Map lighting saved in this project. Undo restores the previous lighting.');
}
