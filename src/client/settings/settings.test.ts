import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  CLIENT_DEFAULTS,
  type ClientPreferences,
  clientValues,
  savedPreferences,
  savePreferences,
} from './clientPreferences.ts';
import { type ControlPreferences, controlPreferences } from './controlPreferences.ts';
import { withPreset } from './graphicsSettings.ts';
import { hudPreferences } from './hudPreferences.ts';
import { bindingValues, keyFor, RESERVED_KEYS } from './legacyBindings.ts';
import { migrateLegacyStorage, readSaved, save } from './storage.ts';
import { memoryStorage } from './testing/memoryStorage.ts';
import { voicePreferences } from './voicePreferences.ts';

test('a damaged member of the preferences costs itself alone', () => {
  expect(clientValues()).toEqual(CLIENT_DEFAULTS);
  expect(clientValues([])).toEqual(CLIENT_DEFAULTS);
  expect(CLIENT_DEFAULTS).toMatchObject({ sensitivity: 1, fov: 72, volume: 1, graphicsPreset: 'medium' });
  const saved = clientValues({
    sensitivity: '2',
    fov: 'wide',
    theme: 'Dark',
    shadows: false,
    resolution: 1.5,
    hud: 'big',
    voice: { volume: 0.5 },
    unknown: 1,
  });
  expect(saved).toMatchObject({ sensitivity: 2, fov: 72, theme: 'system', voice: { volume: 0.5 } });
  expect(saved).toMatchObject({ shadowQuality: 'off', resolution: 1.5, graphicsPreset: 'custom' });
  expect(saved).not.toHaveProperty('unknown');
  expect(clientValues(JSON.parse(JSON.stringify(saved)))).toEqual(saved);
});

test.each([
  ['sensitivity', 5, 3],
  ['sensitivity', 0.1, 0.25],
  ['sensitivity', 1.23, 1.25],
  ['sensitivity', ' ', 1],
  ['sensitivity', true, 1],
  ['fov', 72.5, 73],
  ['fov', 101, 100],
  ['volume', 0.33, 0.35],
  ['volume', -1, 0],
] as const)('%s %j becomes %d', (field, value, expected) => {
  expect(clientValues({ [field]: value })[field]).toBeCloseTo(expected, 10);
});

test('control choices are kept one by one', () => {
  expect(controlPreferences()).toEqual({
    touch: 'auto',
    lookSensitivity: 1,
    scale: 1,
    leftHanded: false,
    profiles: {},
  });
  const { profiles, ...rest } = controlPreferences(
    JSON.parse(`{
      "touch": "off", "lookSensitivity": 5, "scale": "2", "leftHanded": "true",
      "profiles": {
        "__proto__": {}, "1st": {}, "empty": {}, "list": [],
        "my.pro-file": {
          "bindings": {
            "jump": {"keys": ["KeyA", "KeyA", "Escape"]}, "prone": {"keys": []}, "fire": {},
            "aim": {"keys": ["F13"]}, "lean": {"negative": ["KeyQ"], "positive": "KeyE"}, "constructor": {}
          },
          "touch": {"moveStick": {"x": 50, "size": 40}, "fire": {"x": 150}, "aim": {"colour": 1}}
        }
      }
    }`),
  );
  expect(rest).toEqual({ touch: 'off', lookSensitivity: 3, scale: 1, leftHanded: false });
  expect(profiles).toEqual({
    empty: { bindings: {}, touch: {} },
    'my.pro-file': {
      bindings: { jump: { keys: ['KeyA', 'Escape'] }, prone: { keys: [] }, fire: {} },
      touch: { moveStick: { x: 50, size: 40 } },
    },
  });
  // A profile named like a member of every object has no choices until some are saved.
  expect(profiles.toString).toBeUndefined();

  const many = Object.fromEntries(Array.from({ length: 70 }, (_, n) => [n < 64 ? `-${n}` : `p${n}`, {}]));
  expect(controlPreferences({ profiles: many }).profiles).toEqual({});
});

test('the older key of "prone" keeps clear of the keys of the game', () => {
  expect(RESERVED_KEYS).toHaveLength(35);
  const keys = ['KeyZ', 'KeyN', 'Semicolon', 'F13', 5].map((prone) => bindingValues({ prone }).prone);
  expect(keys).toEqual(['KeyP', 'KeyN', 'Semicolon', 'KeyP', 'KeyP']);
  expect([keyFor({}, 'prone'), keyFor({ bindings: { prone: 'KeyN' } }, 'prone')]).toEqual(['KeyP', 'KeyN']);
});

test('HUD and voice choices are brought into their ranges', () => {
  expect(hudPreferences({ scale: 9, density: 'none' })).toEqual({ scale: 1.5, density: 'auto' });
  expect(voicePreferences({ microphone: 'm'.repeat(300), inputGain: -1, muted: 1 })).toEqual({
    microphone: 'm'.repeat(256),
    inputGain: 0,
    volume: 1,
    muted: false,
    deafen: false,
    toggle: false,
  });
});

test('saved values survive a storage that is missing, damaged or full', () => {
  const storage = memoryStorage({ five: '5', nothing: 'null', torn: '{"a":' });
  expect(['five', 'nothing', 'torn', 'absent'].map((key) => readSaved(key, 'fallback', storage))).toEqual([
    5,
    'fallback',
    'fallback',
    'fallback',
  ]);
  expect([save('key', { a: 1 }, storage), readSaved('key', null, storage)]).toEqual([true, { a: 1 }]);
  storage.refuse = true;
  expect(save('key', 2, storage)).toBe(false);
});

test('two windows keep each other’s preferences', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const change = (before: ClientPreferences, changes: Partial<ClientPreferences>) => {
    const after = clientValues({ ...before, ...changes });
    expect(savePreferences(before, after)).toBe(true);
    return after;
  };
  const keys = (code: string) => ({ bindings: { jump: { keys: [code] } }, touch: {} });
  const controls = (profiles: ControlPreferences['profiles']) => ({ ...CLIENT_DEFAULTS.controls, profiles });
  const first = change(CLIENT_DEFAULTS, {
    controls: controls({ shooter: keys('KeyJ') }),
    chunkShadows: 'all',
  });
  change(CLIENT_DEFAULTS, { controls: controls({ driver: keys('KeyK') }) });
  change(CLIENT_DEFAULTS, withPreset(CLIENT_DEFAULTS, 'low'));
  change(first, { controls: controls({}), volume: 0.5 });
  expect(savedPreferences()).toEqual({
    ...clientValues(withPreset(CLIENT_DEFAULTS, 'low')),
    controls: controls({ driver: keys('KeyK') }),
    volume: 0.5,
  });
});

test('keys of the former product are copied once and never over newer ones', () => {
  const storage = memoryStorage({ 'quorvane.a': '1', 'quorvane.b': '2', 'zembrick.b': '3', other: '4' });
  expect(migrateLegacyStorage(storage)).toBe(1);
  expect([storage.getItem('zembrick.a'), storage.getItem('zembrick.b')]).toEqual(['1', '3']);
  expect(storage.getItem('quorvane.a')).toBe('1');
  expect(migrateLegacyStorage(storage)).toBe(0);
  const full = memoryStorage({ 'quorvane.a': '1' });
  full.refuse = true;
  expect(migrateLegacyStorage(full)).toBe(0);
});

const page = () => ({ dataset: {} as DOMStringMap });
const system = Object.assign(new EventTarget(), { matches: true });
beforeEach(() => {
  vi.resetModules();
  vi.stubGlobal('matchMedia', () => system);
});
afterEach(() => vi.unstubAllGlobals());

test('a page follows the theme of the operating system until another theme is chosen', async () => {
  const { applyTheme } = await import('./theme.ts');
  const root = page();
  const change = (dark: boolean) => {
    system.matches = dark;
    system.dispatchEvent(new Event('change'));
    return root.dataset.theme;
  };
  expect([applyTheme('system', root), change(false), change(true)]).toEqual(['dark', 'light', 'dark']);
  expect(root.dataset.themePreference).toBe('system');
  expect([applyTheme('light', root), change(true)]).toEqual(['light', 'light']);
  expect(applyTheme('Light', root)).toBe('dark');
  expect(applyTheme('dark', undefined)).toBe('light');
});
