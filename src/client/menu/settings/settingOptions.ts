// The labels and options of the Settings page.
import type { ClientPreferences, PREFERENCE_RANGES } from '../../settings/clientPreferences.ts';
import { type GraphicsChoices, RESOLUTIONS } from '../../settings/graphicsSettings.ts';
import { optionsOf } from '../../ui/select.tsx';

interface GeneralSlider {
  readonly label: string;
  format(value: number): string;
}

export const GENERAL_SLIDERS: Readonly<Record<keyof typeof PREFERENCE_RANGES, GeneralSlider>> = {
  sensitivity: { label: 'Mouse sensitivity', format: (value) => `${value.toFixed(2)}×` },
  fov: { label: 'Field of view', format: (degrees) => `${degrees}°` },
  volume: { label: 'Master volume', format: (volume) => `${Math.round(volume * 100)}%` },
};

export const PRESETS = optionsOf<ClientPreferences['graphicsPreset']>({
  low: 'Low',
  medium: 'Medium (laptops)',
  high: 'High',
  custom: 'Custom',
});
export const THEME_OPTIONS = optionsOf<ClientPreferences['theme']>({
  system: 'System',
  light: 'Light',
  dark: 'Dark',
});
export const DENSITIES = optionsOf<ClientPreferences['hud']['density']>({
  auto: 'Automatic',
  comfortable: 'Comfortable',
  compact: 'Compact',
  minimal: 'Minimal',
});

interface GraphicsSelect<Value> {
  readonly label: string;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
}

/** The character shadow distance is a slider. */
type SelectedChoices = Omit<GraphicsChoices, 'characterShadowDistance'>;

const ON_OFF = [
  { value: true, label: 'On' },
  { value: false, label: 'Off' },
];

/** In the order in which they are shown. */
export const GRAPHICS_SELECTS: {
  readonly [Key in keyof SelectedChoices]: GraphicsSelect<SelectedChoices[Key]>;
} = {
  resolution: {
    label: 'Render resolution cap',
    options: RESOLUTIONS.map((value) => ({ value, label: `${value}× device pixels maximum` })),
  },
  shadowQuality: {
    label: 'Shadow quality',
    options: optionsOf<GraphicsChoices['shadowQuality']>({
      off: 'Off',
      low: 'Low (1024)',
      high: 'High (soft, 2048)',
    }),
  },
  shadowDistance: {
    label: 'Shadow distance',
    options: optionsOf<GraphicsChoices['shadowDistance']>({
      near: 'Near (around you)',
      far: 'Far (cascaded, slower)',
    }),
  },
  ambientOcclusion: { label: 'Contact shading', options: ON_OFF },
  bloom: { label: 'Bloom', options: ON_OFF },
  colorGrading: { label: 'Haze and color grade', options: ON_OFF },
  interiorShading: { label: 'Darker interiors', options: ON_OFF },
  toneMapping: {
    label: 'Tone mapping',
    options: optionsOf<GraphicsChoices['toneMapping']>({
      aces: 'Filmic (ACES)',
      agx: 'Soft (AgX)',
      neutral: 'Neutral',
    }),
  },
  chunkShadows: {
    label: 'Map shadows',
    options: optionsOf<GraphicsChoices['chunkShadows']>({
      large: 'Large structures only',
      all: 'Everything',
    }),
  },
  antialias: { label: 'Antialiasing (after restart)', options: ON_OFF },
};
