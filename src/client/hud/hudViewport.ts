import type { HudViewport } from '#sdk/hud/hudHost.ts';
import { hudPreferences } from '../settings/hudPreferences.ts';

/** Window sizes in CSS pixels below which the automatic density changes. */
const MINIMAL_HEIGHT = 350;
const COMPACT_HEIGHT = 560;
const COMPACT_WIDTH = 900;

export function hudViewport(
  width: number,
  height: number,
  touch: boolean,
  preferences: unknown = {},
): HudViewport {
  const { scale, density: preferred } = hudPreferences(preferences);
  const density = preferred === 'auto' ? automaticDensity(width, height, touch) : preferred;
  return Object.freeze({ width, height, touch, density, compact: density !== 'comfortable', scale });
}

function automaticDensity(width: number, height: number, touch: boolean): HudViewport['density'] {
  if (height < MINIMAL_HEIGHT) return 'minimal';
  return touch || width < COMPACT_WIDTH || height < COMPACT_HEIGHT ? 'compact' : 'comfortable';
}
