import { fieldsOf } from '#core/plainData.ts';
import { savedChoice, savedNumber } from './savedValues.ts';

const HUD_DENSITIES = ['auto', 'comfortable', 'compact', 'minimal'] as const;

export interface HudPreferences {
  readonly scale: number;
  readonly density: (typeof HUD_DENSITIES)[number];
}

/** Repairs instead of failing, so that saved preferences never break the HUD. */
export function hudPreferences(value: unknown = {}): HudPreferences {
  const { scale, density } = fieldsOf(value);
  return { scale: savedNumber(scale, 0.75, 1.5, 1), density: savedChoice(HUD_DENSITIES, density, 'auto') };
}
