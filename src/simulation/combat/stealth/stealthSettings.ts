import { STEALTH, type StealthSettings } from '#content/stock/stealth.ts';
import { deepMerge } from '#core/deepMerge.ts';
import { cloneData, freezeData } from '#core/plainData.ts';

export interface EffectiveStealth extends StealthSettings {
  /** False: every target in sight is spotted at once. */
  readonly enabled?: boolean;
}

/** The stock settings under a mode's overrides. Records merge key by key; other values replace. */
export const resolveStealth = (overrides: unknown): EffectiveStealth =>
  freezeData(cloneData(deepMerge(STEALTH, overrides)) as unknown as EffectiveStealth);
