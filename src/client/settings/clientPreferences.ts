// The player's local settings. The record is validated on every read and write, so that a damaged, partial or outdated
// save yields a complete one.
import { type NumberRule, numberValue } from '#content/definitions/session/sessionField.ts';
import { fieldsOf, freezeData } from '#core/plainData.ts';
import { type ControlPreferences, controlPreferences } from './controlPreferences.ts';
import { type GraphicsSettings, graphicsValues } from './graphicsSettings.ts';
import { type HudPreferences, hudPreferences } from './hudPreferences.ts';
import { bindingValues, type LegacyBindings } from './legacyBindings.ts';
import { mergeChanges, readSaved, STORAGE_PREFIX, save } from './storage.ts';
import { type Theme, themeValue } from './theme.ts';
import { type VoicePreferences, voicePreferences } from './voicePreferences.ts';

export const PREFERENCES_KEY = `${STORAGE_PREFIX}preferences.v1`;

export interface ClientPreferences extends GraphicsSettings {
  /** Mouse look multiplier. */
  readonly sensitivity: number;
  /** Vertical, in degrees, when not aiming. */
  readonly fov: number;
  /** Master volume, 0 to 1. */
  readonly volume: number;
  readonly theme: Theme;
  readonly hud: HudPreferences;
  readonly voice: VoicePreferences;
  readonly controls: ControlPreferences;
  readonly bindings: LegacyBindings;
}

export const PREFERENCE_RANGES = Object.freeze({
  sensitivity: { min: 0.25, max: 3, step: 0.05, default: 1 },
  fov: { min: 60, max: 100, step: 1, default: 72 },
  volume: { min: 0, max: 1, step: 0.05, default: 1 },
} as const satisfies Record<string, NumberRule<number>>);

/** Kept, because parsing a media query is slow; its `matches` stays current. */
const coarsePointer = globalThis.matchMedia?.('(pointer: coarse)');

/** Cheap enough for every frame. False for a laptop whose screen can also be touched: its main pointer is fine. */
export const isTouchDevice = (): boolean => coarsePointer?.matches === true;

const defaultPreset = isTouchDevice() ? 'low' : 'medium';

/** A complete, valid record. Fields that this version doesn't know are dropped. */
export function clientValues(saved: unknown = {}): ClientPreferences {
  const given = fieldsOf(saved);
  return {
    sensitivity: numberValue(PREFERENCE_RANGES.sensitivity, given.sensitivity),
    fov: numberValue(PREFERENCE_RANGES.fov, given.fov),
    volume: numberValue(PREFERENCE_RANGES.volume, given.volume),
    theme: themeValue(given.theme),
    ...graphicsValues({ ...given, graphicsPreset: given.graphicsPreset ?? defaultPreset }),
    hud: hudPreferences(given.hud),
    voice: voicePreferences(given.voice),
    controls: controlPreferences(given.controls),
    bindings: bindingValues(given.bindings),
  };
}

export const CLIENT_DEFAULTS: ClientPreferences = freezeData(clientValues());

export const savedPreferences = (): ClientPreferences => clientValues(readSaved(PREFERENCES_KEY, {}));

/** Saves what this window changed. Returns false if the storage refuses. */
export function savePreferences(before: ClientPreferences, after: ClientPreferences): boolean {
  const merged = fieldsOf(mergeChanges(savedPreferences(), before, after));
  // A preset comes with all its values, also those that this window already had.
  const preset = after.graphicsPreset === before.graphicsPreset ? {} : graphicsValues(after);
  return save(PREFERENCES_KEY, clientValues({ ...merged, ...preset }));
}
