import { expect, it } from 'vitest';
import { weaponModelDefinition } from './weaponModel.ts';

const given = (changes: object) => ({ apiVersion: 1, url: 'guns/pipe.glb', ...changes });

it('fills in what is missing and drops what it does not know', () => {
  expect(weaponModelDefinition(given({ url: 'guns/PIPE.GLB', colour: 'red' }))).toEqual({
    apiVersion: 1,
    url: 'guns/PIPE.GLB',
    scale: 1,
    rotation: [0, 0, 0],
    offset: [0, 0, 0],
  });
});

it.each([['pipe.glb?v=2'], ['pipe.glb#node'], ['blob:null/123']])('accepts the URL %s', (url) => {
  expect(weaponModelDefinition(given({ url })).url).toBe(url);
});

it.each([
  [undefined, 'Invalid weapon model definition'],
  [given({ apiVersion: 2 }), 'Invalid weapon model definition'],
  [given({ url: '' }), 'Invalid weapon model definition'],
  [given({ scale: 0 }), 'Invalid weapon model definition'],
  [given({ scale: 1000.1 }), 'Invalid weapon model definition'],
  [given({ scale: '2' }), 'Invalid weapon model definition'],
  [given({ url: 'pipe.gltf' }), 'Weapon models must be self-contained GLB files'],
  [given({ url: 'pipe.glb/other' }), 'Weapon models must be self-contained GLB files'],
  [given({ rotation: [0, 1] }), 'Invalid model rotation'],
  [given({ offset: [0, 1, Number.NaN] }), 'Invalid model offset'],
])('refuses %j', (value, problem) => {
  expect(() => weaponModelDefinition(value)).toThrow(new Error(problem));
});
