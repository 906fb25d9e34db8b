import { input } from '#client/input/deviceInput.ts';
import { atmosphereLighting, type LightingSettings } from '#content/stock/lighting.ts';
import { edit } from '../editing/change.ts';
import type { MapWorkshop } from '../workshop.ts';

export const mapLighting = ({ document }: MapWorkshop): LightingSettings =>
  atmosphereLighting(document.data.atmosphere);

export function openLighting(workshop: MapWorkshop): void {
  if (workshop.testing || workshop.working) return;
  input.exitLock();
  input.ui = true;
  workshop.dialog = 'lighting';
  workshop.redraw();
}

export function closeLighting(workshop: MapWorkshop): void {
  if (workshop.dialog === 'lighting') workshop.dialog = undefined;
  workshop.redraw();
}

/** Replaces the atmosphere, legacy keys included, by one complete lighting record. On failure the dialog stays open. */
export async function applyLighting(
  workshop: MapWorkshop,
  changes: Partial<LightingSettings>,
): Promise<void> {
  const merged = { ...mapLighting(workshop), ...changes };
  const lighting = { ...merged, sunDirection: [...merged.sunDirection] };
  await edit(workshop, { action: 'atmosphere', settings: { lighting } });
  closeLighting(workshop);
  workshop.note('Map lighting saved in this project. Undo restores the previous lighting.');
}
