/*
 * Checks which model definitions are completed and which are refused, with `given` supplying a
 * valid base for the changes of each case.
 */
import { expect, it } from 'vitest';
import { weaponModelDefinition } from './weaponModel.ts';

const given = (changes: object) => ({ apiVersion: 1, url: 'guns/pipe.glb', ...changes });

// The extension matches in any case, and the URL comes back as written, not in lower case.
it('fills in what is missing and drops what it does not know', () => {
  expect(weaponModelDefinition(given({ url: 'guns/PIPE.GLB', colour: 'red' }))).toEqual({
    apiVersion: 1,
    url: 'guns/PIPE.GLB',
    scale: 1,
    rotation: [0, 0, 0],
    offset: [0, 0, 0],
  });
});

// A query or fragment may follow `.glb`, and a blob URL needs no extension.
it.each([['pipe.glb?v=2'], ['pipe.glb#node'], ['blob:null/123']])('accepts the URL %s', (url) => {
  expect(weaponModelDefinition(given({ url })).url).toBe(url);
});

const SCALE_PROBLEM = 'Invalid weapon model definition: scale must be a number above 0 and at most 1000';

// `pipe.glb/other` contains `.glb`, but neither the end, `?` nor `#` follows it. The empty URL has
// its own message because it is caught before the extension is looked at.
it.each([
  [undefined, 'Invalid weapon model definition: apiVersion must be 1'],
  [given({ apiVersion: 2 }), 'Invalid weapon model definition: apiVersion must be 1'],
  [given({ url: '' }), 'Invalid weapon model definition: url must be the address of a GLB file'],
  [given({ scale: 0 }), SCALE_PROBLEM],
  [given({ scale: 1000.1 }), SCALE_PROBLEM],
  [given({ scale: '2' }), SCALE_PROBLEM],
  [given({ url: 'pipe.gltf' }), 'Weapon models must be self-contained GLB files'],
  [given({ url: 'pipe.glb/other' }), 'Weapon models must be self-contained GLB files'],
  [given({ rotation: [0, 1] }), 'Invalid model rotation'],
  [given({ offset: [0, 1, Number.NaN] }), 'Invalid model offset'],
])('refuses %j', (value, problem) => {
  expect(() => weaponModelDefinition(value)).toThrow(new Error(problem));
});
