// The examples in docs/packages.md. The headless tests run those in docs/modding.md.
import { spawnSync } from 'node:child_process';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { documentedScripts, guideFiles } from './moddingGuide.ts';
import { temporaryFolder } from './temporaryFolder.ts';
import { addonPackage } from './testContent.ts';
import { createTestWorld } from './testWorld.ts';

test('an editor finds no error in the examples', () => {
  const [rules = ''] = documentedScripts('modding.md').filter((script) => /class Hill .*\{$/m.test(script));
  const bundled = resolve(import.meta.dirname, '../bundled');
  const folder = temporaryFolder({
    ...guideFiles('maps'),
    ...guideFiles('addons'),
    ...guideFiles('assetpacks'),
    'gamemodes/hill/hill.js': rules,
    'jsconfig.json': JSON.stringify({
      extends: join(bundled, 'jsconfig.json'),
      // Finds the SDK as if the two folders were one.
      compilerOptions: { rootDirs: ['.', bundled] },
      include: ['**/*.js'],
    }),
  });
  const compiler = resolve(import.meta.dirname, '../node_modules/typescript/bin/tsc');
  const { stdout } = spawnSync(process.execPath, [compiler, '-p', 'jsconfig.json'], {
    cwd: folder,
    encoding: 'utf8',
  });
  // The SDK's sources are written for stricter settings.
  expect(stdout.split('\n').filter((line) => /^(maps|addons|assetpacks|gamemodes|error)/.test(line))).toEqual(
    [],
  );
});

const MAX_SECONDS = 300;

test('two teams meet in the middle of the map that a script builds, and civilians stroll there', async () => {
  const { world, step } = await createTestWorld({
    files: guideFiles('maps/yard'),
    map: 'yard',
    mode: 'war',
    settings: { soldiers: 6, civilians: 6 },
  });
  const [middle = new V()] = world.map.objectiveSites.map(({ pos }) => pos);
  const starts = new Map<Character, V>();
  const arrived = new Set<string>();
  for (let second = 0; second < MAX_SECONDS && arrived.size < 3; second++) {
    for (const character of world.characters) {
      const { pos, team, name } = character;
      const start = starts.get(character) ?? pos.clone();
      starts.set(character, start);
      if (name !== 'a civilian' && pos.distanceTo(middle) < 15) arrived.add(team);
      if (name === 'a civilian' && pos.distanceTo(start) > 15) arrived.add('civilians');
    }
    step(1);
  }
  expect(arrived).toEqual(new Set(['reds', 'blues', 'civilians']));
});

test('a model of the asset pack stands in a map and shows an object of an addon', async () => {
  const addon = `export default {
    id: 'picnic',
    version: '1.0.0',
    provides: { objects: ['picnic.bench'] },
    install(api) {
      api.objects.define('picnic.bench', {
        label: 'Bench', size: [1.6, 0.9, 0.6], color: 0xffffff, asset: 'garden:bench', physics: { mode: 'fixed', mass: 20 },
      });
    },
  };`;
  const { world } = await createTestWorld({
    files: {
      ...guideFiles('assetpacks'),
      'assetpacks/garden/bench.glb': await glbOf({ geometry: box(1.6, 0.9, 0.6) }),
      ...addonPackage('picnic', addon, { requires: ['assets:garden@1'] }),
    },
    mapData: {
      objects: [{ type: 'prop', asset: 'garden:bench', position: [5, 0.45, 5], size: [1.6, 0.9, 0.6] }],
    },
  });
  expect([5.1, 4.75].map((z) => world.groundHeight(5, z))).toEqual([0.45, 0.9]);
  const bench = world.objectDefinitions.get('picnic.bench');
  expect(world.objects.create(bench, { position: [0, 0.45, -5] })).toBeDefined();
});
