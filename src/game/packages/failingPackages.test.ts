import { expect, test } from 'vitest';
import { addonPackage, modePackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { PackageManager } from './packageManager.ts';

const mode = (body: string) =>
  modePackage(
    'faulty',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { ${body} }`,
  );

const LISTEN = `this.listen('simulationStep', () => { throw new Error('still listening'); })`;

test.each([
  ['in its constructor', `constructor(...values) { super(...values); ${LISTEN}; throw new Error('early'); }`],
  ['before super.dispose()', `setup() { ${LISTEN}; } dispose() { throw new Error('early'); }`],
])('a mode that throws %s leaves no listener behind', async (_, body) => {
  const { world, step, problems } = await createTestWorld({ files: mode(body) });
  world.guard.run('The start', () => world.reset({ mode: 'faulty' }), undefined);
  world.reset({ mode: 'empty' });
  step();
  expect(problems.splice(0)).toEqual([expect.stringContaining('early')]);
});

test('rejected async hooks are reported with their package, and the round goes on', async () => {
  const hooks = ['setup', 'update', 'dispose'];
  const files = mode(
    hooks.map((hook) => `async ${hook}(dt) { await super.${hook}(dt); throw new Error('late'); }`).join('\n'),
  );
  const { world, step, problems } = await createTestWorld({ files, mode: 'faulty' });
  step(0.1);
  world.reset({ mode: 'empty' });
  await new Promise((settled) => setTimeout(settled));
  expect(problems.splice(0)).toEqual(
    hooks.map((hook) => expect.stringMatching(`^The mode hook ${hook} failed: late .at gamemodes/faulty/`)),
  );
});

test('a system that fails to start or lacks another is left out with its dependents, unless the mode needs it', async () => {
  const addon = `export default {
    id: 'weather', version: '1.0.0', provides: { systems: ['weather.wind', 'weather.kites', 'weather.fog', 'weather.sun'] },
    install({ systems }) {
      class Wind {
        constructor({ on }) { on('simulationStep', () => { throw new Error('still listening'); }); }
        start() { throw new Error('calm'); }
      }
      systems.define('weather.wind', { autoStart: true, System: Wind });
      systems.define('weather.kites', { autoStart: true, requires: ['weather.wind'], System: class {} });
      systems.define('weather.fog', { autoStart: true, requires: ['sea.waves'], System: class {} });
      systems.define('weather.sun', { autoStart: true, System: class {} });
    },
  };`;
  const files = { ...addonPackage('weather', addon), ...mode(`static requires = ['weather.wind'];`) };
  const { world, step, problems } = await createTestWorld({ files });
  step();
  expect(['wind', 'kites', 'fog', 'sun'].filter((name) => world.system(`weather.${name}`))).toEqual(['sun']);
  expect(problems.splice(0)).toEqual([
    expect.stringContaining('The system weather.fog of package weather failed: it needs system "sea.waves"'),
    expect.stringContaining('The system weather.wind of package weather failed: calm'),
    expect.stringContaining('weather.kites'),
  ]);
  expect(() => world.reset({ mode: 'faulty' })).toThrow('of package weather failed: calm');
});

test('an addon runs after those that only its script requires, even if they wait for a mode', async () => {
  const addon = (id: string, requires: string, manifest?: object) =>
    addonPackage(id, `export default { id: '${id}', version: '1.0.0', requires: [${requires}] };`, manifest);
  const flags = addon('flags', '', { requires: ['mode:faulty'] });
  const { world } = await createTestWorld({
    files: { ...mode(''), ...flags, ...addon('banners', `'flags@1'`) },
  });
  const installed = [...(world.packages as PackageManager).apis.keys()];
  expect(installed.slice(-2)).toEqual(['flags', 'banners']);
});
