// The texts that tell the user what the current tool does.
import { keyName } from '#client/bindings/keyNames.ts';
import { input } from '#client/input/deviceInput.ts';
import { moveKeys } from '#studio/shared/page/moveKeys.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import type { PendingPlacement } from './mapTool.ts';

/** The keys that turn a placement, "[ / ]" on a US keyboard, as the user's keyboard prints them. */
export const turnKeys = (): string => ['BracketLeft', 'BracketRight'].map(keyName).join(' / ');

export function placementHeightHint(
  { currentTool }: MapWorkshop,
  { previewHeight, verb }: PendingPlacement,
): string {
  const height = `${previewHeight >= 0 ? '+' : ''}${previewHeight}`;
  return `${currentTool.label} · Wheel up / down: raise / lower · Height ${height} m · Alt: 1 cm · ${turnKeys()} rotate · click ${verb} · right click / Escape cancels`;
}

export function viewportHint(workshop: MapWorkshop): string {
  if (workshop.testing) return 'Escape for cursor · Stop restores the map';
  const { movement, currentTool } = workshop;
  const { placement } = currentTool;
  if (placement?.isActive)
    return (!input.looking && placement.refusal) || placementHeightHint(workshop, placement);
  if (!input.looking) return `Right click enters the world: look around, ${moveKeys()} move · Tab settings`;
  const vertical = movement === 'walk' ? 'Space jump' : 'Space up · C down';
  return `N: ${movement.toUpperCase()} (cycle) · ${moveKeys()} move · ${vertical} · Tab advanced settings · wheel raises / lowers a Gravity selection · ${turnKeys()} preview rotation · right click cancels`;
}

export function viewportLabel({ testing, world, movement, tool }: MapWorkshop): string {
  if (testing) return `PLAYTEST · ${world?.modeClass.label}`;
  return `AUTHORING · ${movement} · ${tool.mode}`.toUpperCase();
}
