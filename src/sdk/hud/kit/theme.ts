import { hudColor } from '#content/definitions/ui/hudDocument.ts';
import { isWithin } from '#core/checks.ts';

export interface HudTheme {
  /** "#rgb", "#rgba", "#rrggbb" or "#rrggbbaa". */
  readonly accent?: string;
  readonly panel?: string;
  readonly ink?: string;
  /** Pixels, 0 to 32. */
  readonly radius?: number;
  readonly font?: 'system' | 'condensed' | 'mono';
}

const COLORS = ['accent', 'panel', 'ink'];
const FONTS = new Map<unknown, string>([
  ['system', 'system-ui, sans-serif'],
  ['condensed', '"Barlow Condensed", system-ui, sans-serif'],
  ['mono', 'ui-monospace, monospace'],
]);

/** Applies the keys in order, and throws at the first invalid one. */
export function applyHudTheme({ style }: HTMLElement, theme: HudTheme): void {
  for (const [key, value] of Object.entries(theme)) style.setProperty(`--hud-${key}`, cssValue(key, value));
}

export function clearHudTheme({ style }: HTMLElement): void {
  for (const key of [...COLORS, 'radius', 'font']) style.removeProperty(`--hud-${key}`);
}

function cssValue(key: string, value: unknown): string {
  if (key === 'font') {
    const font = FONTS.get(value);
    if (!font) throw new Error('HUD font must be system, condensed or mono');
    return font;
  }
  if (key === 'radius') {
    if (!isWithin(value, 0, 32)) throw new Error('HUD radius must be 0–32');
    return `${value}px`;
  }
  const color = hudColor(value, '');
  if (!COLORS.includes(key) || !color) throw new Error('HUD colors must be hex colors');
  return color;
}
