import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { HELP } from './parseLine.ts';
import { type Application, makeApplication } from './testing/application.ts';

let application: Application;
beforeAll(async () => {
  application = await makeApplication();
});
afterAll(() => application?.remove());

const manifest = (id: string, fields: object = {}): string =>
  JSON.stringify({ id, type: 'mode', version: '1.0.0', entry: 'index.js', ...fields });

it('plays a round to its end and another one, whatever is wrong with other modes', async () => {
  application.install({
    'gamemodes/torn/manifest.json': '{"id":',
    'gamemodes/typo/manifest.json': manifest('typo'),
    'gamemodes/typo/index.js': "import './rules.js';",
    'gamemodes/typo/rules.js': '\n\nexport default class {]',
  });
  const script = `
    Ann: hello <b>Ben</b>
    Ann> status
    Ann> constructor
    Cid joins
    Cid leaves
    Ann goes plaza
    wait end
    rematch
    wait 1`;
  const output = await application.play(script, {
    settings: { points: '10', minutes: '5', soldiers: '0', civilians: '0' },
  });
  for (const line of [
    /Issue: .*gamemodes\/torn/,
    /Issue: mode:typo \(gamemodes\/typo\) unavailable: .* \(at gamemodes\/typo\/rules\.js:3\)/,
    /Loading gamemodes\/typo\.\.\./,
    /Ann: hello <b>Ben<\/b>/,
    /"mode":"war","map":"city"/,
    /Unknown command/,
    /Cid has joined\n.*Cid has left/,
    /Score: Hillside 10, Gardens 0/,
    /The end for Ann: win. Victory/,
    /The end for Ben: lose. Defeat/,
  ]) {
    expect(output).toMatch(line);
  }
  expect(output.match(/War on Port Ember/g)).toHaveLength(2);
  expect(output).not.toContain('Problem:');
});

it('takes boolean settings from the command line', async () => {
  application.install({
    'gamemodes/choosy/manifest.json': manifest('choosy'),
    'gamemodes/choosy/index.js': `import { GameMode } from '../../js/sdk/modes.js';
      export default class extends GameMode {
        static sessionFields = ['day', 'night'].map((id) => ({ id, label: id, type: 'boolean', path: id, default: id === 'night' }));
        setup() { console.log('Settings:', this.settings.day, this.settings.night); }
      }`,
  });
  const output = await application.play('', { mode: 'choosy', settings: { day: 'true', night: 'false' } });
  expect(output).toContain('Settings: true false');
});

it('lets packages fetch their own files, as in a window', async () => {
  application.install({
    'gamemodes/quiz/manifest.json': manifest('quiz'),
    'gamemodes/quiz/questions.json': '["Which planet is red?"]',
    'gamemodes/quiz/index.js': `import { GameMode } from '../../js/sdk/modes.js';
      const urls = [new URL('questions.json', import.meta.url), 'gamemodes/quiz/questions.json'];
      const questions = await Promise.all(urls.map(async (url) => (await fetch(url)).json()));
      const { status } = await fetch(new URL('more.json', import.meta.url));
      export default class extends GameMode { setup() { console.log(questions.join(' '), status); } }`,
  });
  const output = await application.play('', { mode: 'quiz' });
  expect(output).toContain('Which planet is red? Which planet is red? 404');
});

it('scores a mode without teams by what its HUDs show, and names what a server could not send', async () => {
  application.install({
    'gamemodes/lonely/manifest.json': manifest('lonely'),
    'gamemodes/lonely/index.js': `import { GameMode } from '../../js/sdk/modes.js';
      export default class extends GameMode {
        status(viewer) { return { seen: viewer?.name.length, votes: new Map([['Ann', {}]]), round: 1 }; }
      }`,
  });
  const output = await application.play('Barbara joins\nscore', { mode: 'lonely' });
  expect(output).toMatch(
    /Problem: The status key "votes" of the mode lonely failed: Only plain data .* a Map/,
  );
  for (const hud of ['Ann\'s HUD: {"seen":3', 'Barbara\'s HUD: {"seen":7'])
    expect(output).toContain(`${hud},"votes":null,"round":1}`);
});

it('lets the dead continue, at once or when told', async () => {
  application.install({
    'gamemodes/deadly/manifest.json': manifest('deadly'),
    'gamemodes/deadly/index.js': `import { GameMode } from '../../js/sdk/modes.js';
      export default class extends GameMode {
        update(dt) {
          super.update(dt);
          if (this.time === dt) for (const { character } of this.participants) this.game.vitals.damage(character, 999);
        }
        onDeathContinue(player) {
          this.game.players.respawn(player, this.participantSpot(player));
          console.log(player.name + ' is back');
        }
      }`,
  });
  const output = await application.play('Ben waits\nwait 3\nBen: finally\nBen continues\nwait 1', {
    mode: 'deadly',
  });
  expect(output).toMatch(/Ann is back\n.*Ben: finally\nBen is back/);
});

it('names what fails in a running round, and where, and plays on', async () => {
  application.install({
    'gamemodes/faulty/manifest.json': manifest('faulty'),
    'gamemodes/faulty/index.js': `import { GameMode } from '../../js/sdk/modes.js';
      export default class extends GameMode {
        setup() { setImmediate(() => this.nothing.here()); }
        update() { this.nothing.there(); }
      }`,
  });
  // Long enough to yield to the event loop, where the callback fails.
  const output = await application.play('wait 20\nAnn: still here', { mode: 'faulty' });
  expect(output).toMatch(/Problem: A callback failed: .*faulty\/index\.js:3\)/);
  expect(output.match(/Problem: .*mode hook update failed: .*faulty\/index\.js:4\)/g)).toHaveLength(1);
  expect(output).toContain('Ann: still here');
});

it('fails when there is no such script', async () => {
  const exit = { code: 1, stdout: expect.stringMatching(/Problem: .*ENOENT.*none\.txt/), stderr: '' };
  await expect(application.play('', { script: 'none.txt' })).rejects.toMatchObject(exit);
});

it.each([
  [
    'does not load',
    'export default 5',
    /could not start: The mode "broken" could not be loaded: Mode broken must extend GameMode/,
  ],
  [
    'throws in setup',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { setup() { this.game.chat.send(null); } }`,
    /could not start: .* \(at gamemodes\/broken\/index\.js:2\)/,
  ],
])('fails when the chosen mode %s, instead of playing another', async (_, source, problem) => {
  application.install({
    'gamemodes/broken/manifest.json': manifest('broken'),
    'gamemodes/broken/index.js': source,
  });
  const exit = { code: 1, stdout: expect.stringMatching(problem), stderr: '' };
  await expect(application.play('wait 1', { mode: 'broken' })).rejects.toMatchObject(exit);
});

it('fails when the chosen map cannot be built', async () => {
  application.install({
    'maps/torn/manifest.json': manifest('torn', { type: 'map' }),
    'maps/torn/index.js': `export default { id: 'torn', label: 'Torn', build() {} };`,
  });
  const problem = 'Problem: The round could not start: Map torn: "build" must return the map';
  const exit = { code: 1, stdout: expect.stringContaining(problem), stderr: '' };
  await expect(application.play('', { map: 'torn' })).rejects.toMatchObject(exit);
});

it('the examples in the modding guide run as documented', async () => {
  const guide = readFileSync(resolve(import.meta.dirname, '../../docs/modding.md'), 'utf8');
  expect(guide).toContain(`\`\`\`text${HELP}\`\`\``);
  const files = [...guide.matchAll(/^`([\w.]+)`\n\n```\w+\n(.*?)^```$/gms)].map(([, name, text]) => ({
    name,
    text,
  }));
  expect(files.map(({ name }) => name)).toEqual(['manifest.json', 'hill.js', 'hill.txt', 'hill.js']);
  const [info = '', first = '', lines = '', rules = ''] = files.map(({ text }) => text ?? '');
  const [promised = ''] = /^```text\n(King of the Hill on .*?)^```$/ms.exec(guide)?.slice(1) ?? [];

  application.install({ 'gamemodes/hill/manifest.json': info, 'gamemodes/hill/hill.js': first });
  const before = await application.play(lines, { mode: 'hill' });
  expect(before).toContain('King of the Hill on Port Ember');
  expect(before).not.toContain('The end');

  application.install({ 'gamemodes/hill/hill.js': rules });
  const output = (await application.play(lines, { mode: 'hill' })).replace(/^ *\d+:\d\d {2}/gm, '');
  for (const line of promised.trim().split('\n')) expect(output.split('\n')).toContain(line);
  expect(output).not.toContain('Problem:');
});
