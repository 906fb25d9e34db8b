// Which one-click presets the Map Workshop and the spawn menu can offer, and why not.
import type { MapObject } from '#content/documents/mapDocument.ts';

export interface PresetAvailability<Id = string> {
  readonly id: Id;
  readonly label: string;
  readonly enabled: boolean;
  /** Empty when the preset is enabled. */
  readonly reason: string;
}

const NEEDS_RUNTIME_OBJECT =
  'Requires a runtime workshop object; author in Object Workshop and use Free construction';
const NEEDS_MAP_API = 'No supported map behavior API';

const UNSUPPORTED_MAP_PRESETS = [
  ['Physics joints', NEEDS_RUNTIME_OBJECT],
  ['Health', NEEDS_RUNTIME_OBJECT],
  ['Light', NEEDS_RUNTIME_OBJECT],
  ['Trigger', NEEDS_RUNTIME_OBJECT],
  ['Sound', NEEDS_MAP_API],
  ['Storage', NEEDS_MAP_API],
] as const;

/** Whether an object is static geometry, which can become a door or lose its collision. */
export const isStaticPanel = (object: Pick<MapObject, 'type'> | undefined): boolean =>
  object?.type === 'mesh' || object?.type === 'block' || object?.type === 'prop';

/** `count` is the number of selected objects. */
export function mapPresetAvailability(
  object: Pick<MapObject, 'type'> | undefined,
  { count = 1, testing = false, busy = false } = {},
): PresetAvailability[] {
  const context =
    (testing && 'Stop playtest before editing') ||
    (busy && 'Wait for the current operation') ||
    (count !== 1 && 'Select exactly one object, not a group');
  const preset = (id: string, label: string, ownReason: string): PresetAvailability => {
    const reason = context || ownReason;
    return { id, label, enabled: !reason, reason };
  };
  const unlessPanel = (reason: string): string => (isStaticPanel(object) ? '' : reason);
  return [
    preset(
      'convert-door',
      'Working hinged door',
      unlessPanel(object ? 'Requires a block, mesh or prop panel' : 'Select one panel'),
    ),
    preset('solid', 'Solid collision', unlessPanel('Requires a static block, mesh or prop')),
    ...UNSUPPORTED_MAP_PRESETS.map(([label, reason]) => preset(label.toLowerCase(), label, reason)),
  ];
}

const RUNTIME_PRESET_LABELS = {
  health: 'Breakable / health',
  light: 'Light',
  trigger: 'Trigger',
  switch: 'Switch',
  door: 'Working door',
  sound: 'Sound',
  storage: 'Storage',
} as const;

/** For each component, the first spawn entry whose object definition has it. */
export function runtimePresets(
  entries: readonly { readonly id: string; readonly kind: string; readonly content: string }[],
  definitions: readonly { readonly id: string; readonly components: object }[],
  maySpawn: boolean,
): PresetAvailability<string | undefined>[] {
  return Object.entries(RUNTIME_PRESET_LABELS).map(([component, label]) => {
    const supported = new Set(
      definitions.filter(({ components }) => Reflect.get(components, component)).map(({ id }) => id),
    );
    const entry = entries.find(({ kind, content }) => kind === 'object' && supported.has(content));
    const missing = entry ? '' : 'No installed supported reusable definition';
    const reason = maySpawn ? missing : 'Spawning permission is unavailable';
    return { id: entry?.id, label, enabled: !reason, reason };
  });
}
