// Graphics settings, their presets and validation. They are local; no server overrides them.
import { clamp } from '#core/math.ts';
import { fieldsOf, recordKeys } from '#core/plainData.ts';
import { CHUNK_SHADOWS, type ChunkShadows } from '#scene/mapChunks.ts';
import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  NeutralToneMapping,
  PCFShadowMap,
  type ShadowMapType,
  type ToneMapping,
} from '#scene/three.ts';
import { savedChoice } from './savedValues.ts';

/** The caps on the renderer's pixel ratio that a player can choose. */
export const RESOLUTIONS = [0.75, 1, 1.25, 1.5, 2] as const;
export const SHADOW_QUALITIES = ['off', 'low', 'high'] as const;
export const SHADOW_DISTANCES = ['near', 'far'] as const;
/** How far the sun's far shadows reach, in metres. */
export const SHADOW_FAR_DISTANCE = 260;
/** The longest `characterShadowDistance`, in metres. */
export const MAX_CHARACTER_SHADOW_DISTANCE = 120;

/** The operators that map bright scene light into the screen's range. */
export const TONE_MAPPINGS = {
  aces: ACESFilmicToneMapping,
  agx: AgXToneMapping,
  neutral: NeutralToneMapping,
} as const satisfies Record<string, ToneMapping>;

export type Resolution = (typeof RESOLUTIONS)[number];
type ShadowQuality = (typeof SHADOW_QUALITIES)[number];
type ShadowDistance = (typeof SHADOW_DISTANCES)[number];
type ToneMappingName = keyof typeof TONE_MAPPINGS;
type GraphicsPreset = 'low' | 'medium' | 'high';

/** The settings that a preset fills. */
export interface GraphicsChoices {
  /** Cap of the pixel ratio; the device's own is never exceeded. */
  readonly resolution: Resolution;
  readonly shadowQuality: ShadowQuality;
  /** Near: one sharp shadow area around the player. Far: shadows out to `SHADOW_FAR_DISTANCE`. */
  readonly shadowDistance: ShadowDistance;
  /** Characters within this many metres of the camera cast shadows. */
  readonly characterShadowDistance: number;
  readonly ambientOcclusion: boolean;
  readonly bloom: boolean;
  /** Distance haze and the final colour grade. */
  readonly colorGrading: boolean;
  /** Places under a roof get less light from the sky. */
  readonly interiorShading: boolean;
  readonly toneMapping: ToneMappingName;
  /** Read when the stage is created; a change waits for the next start. */
  readonly antialias: boolean;
  readonly chunkShadows: ChunkShadows;
}

export interface GraphicsSettings extends GraphicsChoices {
  /** The preset that the values came from, "custom" once one differs from it. */
  readonly graphicsPreset: GraphicsPreset | 'custom';
  /** Whether there are sun shadows at all; kept for older readers. */
  readonly shadows: boolean;
}

export const GRAPHICS_PRESETS: Readonly<Record<GraphicsPreset, GraphicsChoices>> = Object.freeze({
  low: Object.freeze({
    resolution: 1,
    shadowQuality: 'off',
    shadowDistance: 'near',
    characterShadowDistance: 0,
    ambientOcclusion: false,
    bloom: false,
    colorGrading: false,
    interiorShading: false,
    toneMapping: 'aces',
    antialias: false,
    chunkShadows: 'large',
  }),
  medium: Object.freeze({
    resolution: 1.25,
    shadowQuality: 'low',
    shadowDistance: 'near',
    characterShadowDistance: 40,
    ambientOcclusion: true,
    bloom: true,
    colorGrading: true,
    interiorShading: true,
    toneMapping: 'aces',
    antialias: true,
    chunkShadows: 'large',
  }),
  high: Object.freeze({
    resolution: 2,
    shadowQuality: 'high',
    shadowDistance: 'far',
    characterShadowDistance: 60,
    ambientOcclusion: true,
    bloom: true,
    colorGrading: true,
    interiorShading: true,
    toneMapping: 'aces',
    antialias: true,
    chunkShadows: 'all',
  }),
});

/** Light enough for a laptop. */
export const DEFAULT_GRAPHICS_PRESET: GraphicsPreset = 'medium';

const GRAPHICS_KEYS = recordKeys(GRAPHICS_PRESETS.low);

const isPreset = (value: unknown): value is GraphicsPreset =>
  typeof value === 'string' && Object.hasOwn(GRAPHICS_PRESETS, value);

const isToneMapping = (value: unknown): value is ToneMappingName =>
  typeof value === 'string' && Object.hasOwn(TONE_MAPPINGS, value);

/** Numbers were saved as texts once. */
function readNumber(value: unknown): number | undefined {
  if (typeof value === 'string' && value.trim() === '') return undefined;
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : undefined;
}

const flag = (value: unknown, base: boolean): boolean => (typeof value === 'boolean' ? value : base);

function readShadowDistance(value: unknown, base: number): number {
  const metres = readNumber(value);
  return metres === undefined ? base : Math.round(clamp(metres, 0, MAX_CHARACTER_SHADOW_DISTANCE));
}

/**
 * Complete, valid settings from whatever was saved. Every value that isn't valid is replaced by the preset's, and
 * saves that only hold a `shadows` flag carry over.
 */
export function graphicsValues(saved: unknown = {}): GraphicsSettings {
  const given = fieldsOf(saved);
  const named =
    isPreset(given.graphicsPreset) || given.graphicsPreset === 'custom'
      ? given.graphicsPreset
      : DEFAULT_GRAPHICS_PRESET;
  const base = GRAPHICS_PRESETS[named === 'custom' ? DEFAULT_GRAPHICS_PRESET : named];
  const choices: GraphicsChoices = {
    resolution: savedChoice(RESOLUTIONS, readNumber(given.resolution), base.resolution),
    shadowQuality: savedChoice(
      SHADOW_QUALITIES,
      given.shadowQuality,
      given.shadows === false ? 'off' : base.shadowQuality,
    ),
    characterShadowDistance: readShadowDistance(given.characterShadowDistance, base.characterShadowDistance),
    shadowDistance: savedChoice(SHADOW_DISTANCES, given.shadowDistance, base.shadowDistance),
    ambientOcclusion: flag(given.ambientOcclusion, base.ambientOcclusion),
    bloom: flag(given.bloom, base.bloom),
    colorGrading: flag(given.colorGrading, base.colorGrading),
    interiorShading: flag(given.interiorShading, base.interiorShading),
    toneMapping: isToneMapping(given.toneMapping) ? given.toneMapping : base.toneMapping,
    antialias: flag(given.antialias, base.antialias),
    chunkShadows: savedChoice(CHUNK_SHADOWS, given.chunkShadows, base.chunkShadows),
  };
  const untouched = GRAPHICS_KEYS.every((key) => choices[key] === base[key]);
  return {
    graphicsPreset: untouched ? named : 'custom',
    ...choices,
    shadows: choices.shadowQuality !== 'off',
  };
}

/** The settings with every value of a preset; any other name only marks them as custom. */
export function withPreset(settings: GraphicsSettings, preset: string): GraphicsSettings {
  return isPreset(preset)
    ? { ...settings, ...GRAPHICS_PRESETS[preset], graphicsPreset: preset }
    : { ...settings, graphicsPreset: 'custom' };
}

interface ShadowSetup {
  readonly enabled: boolean;
  /** Absent while there are no shadows. */
  readonly type: ShadowMapType | undefined;
  /** Texels along a side of the sun's shadow map. */
  readonly mapSize: number;
}

const SHADOW_SETUPS = {
  off: { enabled: false, type: undefined, mapSize: 0 },
  low: { enabled: true, type: PCFShadowMap, mapSize: 1024 },
  high: { enabled: true, type: PCFShadowMap, mapSize: 2048 },
} as const satisfies Record<ShadowQuality, ShadowSetup>;

export const shadowSetup = (quality: ShadowQuality): ShadowSetup => SHADOW_SETUPS[quality];

/** The pixel ratio to draw at. */
export const pixelRatio = (
  settings: Pick<GraphicsSettings, 'resolution'>,
  deviceRatio: number = globalThis.devicePixelRatio || 1,
): number => Math.min(deviceRatio, settings.resolution);
