import { expect, it } from 'vitest';
import { addonBundle, type ManifestOptions } from './addonFiles.ts';

const PROJECT = { id: 'pack', label: 'Pack', version: '1.2.0', author: 'Ann' };

it.each<[ManifestOptions, manifest: object]>([
  [
    { engine: '0.1.5', requires: ['addon:other@2'], detailsFirst: true },
    {
      id: 'pack',
      label: 'Pack',
      summary: '',
      author: 'Ann',
      description: '',
      type: 'addon',
      version: '1.2.0',
      entry: 'index.js',
      requires: ['addon:other@2'],
      compatibility: { engine: { min: '0.1.5' } },
    },
  ],
  [
    { engine: '0.1.7', apis: { npcAuthoring: 1 }, requires: [], characterModels: 'characters.json' },
    {
      id: 'pack',
      label: 'Pack',
      version: '1.2.0',
      type: 'addon',
      entry: 'index.js',
      summary: '',
      author: 'Ann',
      description: '',
      characterModels: 'characters.json',
      compatibility: { engine: { min: '0.1.7' }, apis: { npcAuthoring: 1 } },
    },
  ],
])('writes the manifest for %j, with its keys in order', (options, manifest) => {
  const { files } = addonBundle(PROJECT, options, []);
  expect(files[0]).toEqual({ path: 'manifest.json', text: `${JSON.stringify(manifest, null, 2)}\n` });
});
