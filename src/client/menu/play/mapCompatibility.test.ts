import { expect, test } from 'vitest';
import { mapCompatibility } from './mapCompatibility.ts';

test('whether a mode fits a map is asked of the map, or of its package before it is built', () => {
  const mode = { needs: ['bases', 'port'], missingOn: () => ['port'] };
  const city = { id: 'city', menuFeatures: ['port'] };
  expect(mapCompatibility(mode, city, { def: { id: 'city' } })).toEqual({
    missing: ['port'],
    verified: true,
  });
  expect(mapCompatibility(mode, city, { def: { id: 'sea' } })).toEqual({
    missing: ['bases'],
    verified: false,
  });
  expect(mapCompatibility(mode, { id: 'sea' })).toEqual({ missing: [], verified: false });
});
