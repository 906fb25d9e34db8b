// The labels and options of the Settings page.
import { type GraphicsChoices, RESOLUTIONS } from '../../settings/graphicsSettings.ts';
import { optionsOf } from '../../ui/select.tsx';

export const GENERAL_SLIDERS = [
  { key: 'sensitivity', label: 'Mouse sensitivity', format: (value: number) => `${value.toFixed(2)}×` },
  { key: 'fov', label: 'Field of view', format: (degrees: number) => `${degrees}°` },
  { key: 'volume', label: 'Master volume', format: (volume: number) => `${Math.round(volume * 100)}%` },
] as const;

export const PRESETS = optionsOf({ low: 'Low', medium: 'Medium (laptops)', high: 'High', custom: 'Custom' });
export const THEME_OPTIONS = optionsOf({ system: 'System', light: 'Light', dark: 'Dark' });
export const DENSITIES = optionsOf({
  auto: 'Automatic',
  comfortable: 'Comfortable',
  compact: 'Compact',
  minimal: 'Minimal',
});

interface GraphicsSelect {
  readonly key: keyof GraphicsChoices;
  readonly label: string;
  readonly options: readonly { readonly value: string | number | boolean; readonly label: string }[];
}

const ON_OFF = [
  { value: true, label: 'On' },
  { value: false, label: 'Off' },
];

export const GRAPHICS_SELECTS: readonly GraphicsSelect[] = [
  {
    key: 'resolution',
    label: 'Render resolution cap',
    options: RESOLUTIONS.map((value) => ({ value, label: `${value}× device pixels maximum` })),
  },
  {
    key: 'shadowQuality',
    label: 'Shadow quality',
    options: optionsOf({ off: 'Off', low: 'Low (1024)', high: 'High (soft, 2048)' }),
  },
  {
    key: 'shadowDistance',
    label: 'Shadow distance',
    options: optionsOf({ near: 'Near (around you)', far: 'Far (cascaded, slower)' }),
  },
  { key: 'ambientOcclusion', label: 'Contact shading', options: ON_OFF },
  { key: 'bloom', label: 'Bloom', options: ON_OFF },
  { key: 'colorGrading', label: 'Haze and color grade', options: ON_OFF },
  { key: 'interiorShading', label: 'Darker interiors', options: ON_OFF },
  {
    key: 'toneMapping',
    label: 'Tone mapping',
    options: optionsOf({ aces: 'Filmic (ACES)', agx: 'Soft (AgX)', neutral: 'Neutral' }),
  },
  {
    key: 'chunkShadows',
    label: 'Map shadows',
    options: optionsOf({ large: 'Large structures only', all: 'Everything' }),
  },
  { key: 'antialias', label: 'Antialiasing (after restart)', options: ON_OFF },
];
