// The texts that tell the user what the current tool does.
import type { CreatorMode } from '#content/documents/creatorTool.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

export const TOOL_HELP: Readonly<Record<CreatorMode, string>> = {
  spawn:
    'Aim the ghost; wheel raises / lowers, Alt + wheel adjusts 1 cm, [ / ] rotates; click spawns. Right click / Escape resets height; right click with a free cursor enters the world.',
  manipulate:
    'Select an object; aim the ghost, wheel raises / lowers, Alt + wheel adjusts 1 cm, [ / ] rotates; click commits. Right click / Escape cancels. Tab: advanced presets.',
  configure: 'Click an object, then edit its settings in Properties.',
  terrain: 'Hold fire to brush terrain. Tab opens brushes, textures, water and map expansion.',
};

export const TOOL_MENU_TITLES: Readonly<Record<CreatorMode, string>> = {
  spawn: 'Spawn',
  manipulate: 'Gravity / properties',
  configure: 'Properties',
  terrain: 'Terrain',
};

/** Whether the wheel and the bracket keys have something to raise and turn. */
export const isPlacing = ({ tool, selected }: MapWorkshop): boolean =>
  tool.mode === 'spawn' || (tool.mode === 'manipulate' && selected !== undefined);

export function placementHeightHint({ tool, previewHeight }: MapWorkshop): string {
  const [name, verb] = tool.mode === 'spawn' ? ['Spawn', 'spawns'] : ['Gravity', 'commits'];
  const height = `${previewHeight >= 0 ? '+' : ''}${previewHeight}`;
  return `${name} · Wheel up / down: raise / lower · Height ${height} m · Alt: 1 cm · [ / ] rotate · click ${verb} · right click / Escape cancels`;
}

export function viewportHint(workshop: MapWorkshop): string {
  if (workshop.testing) return 'Escape for cursor · Stop restores the map';
  if (isPlacing(workshop)) return placementHeightHint(workshop);
  const { movement } = workshop;
  const vertical = movement === 'walk' ? 'Space jump' : 'Space up · C down';
  return `N: ${movement.toUpperCase()} (cycle) · WASD move · ${vertical} · Tab advanced settings · wheel raises / lowers a Gravity selection · [ / ] preview rotation · right click cancels`;
}

export function viewportLabel({ testing, world, movement, tool }: MapWorkshop): string {
  if (testing) return `PLAYTEST · ${world?.modeClass.label}`;
  return `AUTHORING · ${movement} · ${tool.mode}`.toUpperCase();
}
