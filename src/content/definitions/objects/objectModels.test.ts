/*
 * Checks the registry of package models: defaults, ID rules, undoing additions and refusing bad
 * definitions.
 */
import { expect, it } from 'vitest';
import { ObjectModelDefinitions } from './objectModels.ts';

const GIVEN = { apiVersion: 1, url: 'models/chair.glb' };

it('keeps the models of packages, each under an id of its own', () => {
  const models = new ObjectModelDefinitions();
  // Captured while the registry is empty, so restoring must remove the model defined next.
  const restore = models.capture();
  // `colour` is dropped, as the validator builds its result from known fields alone, unlike object
  // definitions, which refuse unknown ones.
  expect(models.define('den', 'den.chair', { ...GIVEN, scale: 2, colour: 'red' })).toBe('den.chair');
  expect(models.get('den.chair')).toEqual({ ...GIVEN, scale: 2, rotation: [0, 0, 0], offset: [0, 0, 0] });
  expect(() => models.define('den', 'den.chair', GIVEN)).toThrow('must be unique');
  expect(() => models.define('den', 'chair', GIVEN)).toThrow('start with its package ID');
  restore();
  expect([models.list(), models.has('den.chair')]).toEqual([[], false]);
  expect(() => models.get('den.chair')).toThrow('Unknown object model: den.chair');
});

// Scale must be above 0, and an offset of 10,001 is just past the limit of 10,000.
it.each([
  [undefined, 'Object models need a self-contained GLB URL and apiVersion 1'],
  [{ ...GIVEN, apiVersion: 2 }, 'Object models need a self-contained GLB URL and apiVersion 1'],
  [{ ...GIVEN, url: 'chair.gltf' }, 'Object models need a self-contained GLB URL and apiVersion 1'],
  [{ ...GIVEN, scale: 0 }, 'Invalid object model scale'],
  [{ ...GIVEN, rotation: [0, 0] }, 'Invalid object model rotation'],
  [{ ...GIVEN, offset: [0, 0, 10_001] }, 'Invalid object model offset'],
])('refuses %j', (value, problem) => {
  expect(() => new ObjectModelDefinitions().define('den', 'den.chair', value)).toThrow(problem);
});
