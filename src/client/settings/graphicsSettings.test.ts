import { expect, test } from 'vitest';
import { GRAPHICS_PRESETS, graphicsValues, pixelRatio, shadowSetup, withPreset } from './graphicsSettings.ts';

const medium = { ...GRAPHICS_PRESETS.medium, graphicsPreset: 'medium', shadows: true };
const high = { ...GRAPHICS_PRESETS.high, graphicsPreset: 'high', shadows: true };
const custom = { graphicsPreset: 'custom' };

test.each([
  ['nothing', {}, medium],
  ['no record', 'high', medium],
  ['a preset', { graphicsPreset: 'high' }, high],
  ['a preset with a change', { graphicsPreset: 'high', bloom: false }, { ...high, ...custom, bloom: false }],
  ['the player’s own without a change', custom, { ...medium, ...custom }],
  ['an unknown preset', { graphicsPreset: 'constructor' }, medium],
  [
    'an old save without shadows',
    { shadows: false },
    { ...medium, ...custom, shadowQuality: 'off', shadows: false },
  ],
  [
    'an old flag beside a quality',
    { shadows: false, shadowQuality: 'high' },
    { ...medium, ...custom, shadowQuality: 'high' },
  ],
  ['a resolution as text', { resolution: '1.5' }, { ...medium, ...custom, resolution: 1.5 }],
  ['a resolution that is not offered', { resolution: 3 }, medium],
  ['too far', { characterShadowDistance: 130 }, { ...medium, ...custom, characterShadowDistance: 120 }],
  ['half a metre', { characterShadowDistance: 12.5 }, { ...medium, ...custom, characterShadowDistance: 13 }],
  [
    'less than nothing',
    { characterShadowDistance: -4 },
    { ...medium, ...custom, characterShadowDistance: 0 },
  ],
  ['an empty text', { characterShadowDistance: '' }, medium],
  [
    'values of other kinds',
    { bloom: 'yes', toneMapping: 'toString', antialias: 1, chunkShadows: null },
    medium,
  ],
])('settings from %s are complete and valid', (_, saved, expected) => {
  expect(graphicsValues(saved)).toEqual(expected);
});

test('a preset fills every setting, any other name only marks them', () => {
  const settings = graphicsValues({ graphicsPreset: 'low' });
  expect(graphicsValues(withPreset(settings, 'high'))).toEqual(high);
  expect(withPreset(settings, 'constructor')).toEqual({ ...settings, ...custom });
});

test('the device’s pixel ratio is never exceeded', () => {
  expect(pixelRatio({ resolution: 2 }, 1)).toBe(1);
  expect(pixelRatio({ resolution: 1.25 }, 3)).toBe(1.25);
});

test('both levels of shadows are filtered and differ in size', () => {
  expect(shadowSetup('off').enabled).toBe(false);
  expect(shadowSetup('low').type).toBe(shadowSetup('high').type);
  expect([shadowSetup('low').mapSize, shadowSetup('high').mapSize]).toEqual([1024, 2048]);
});
