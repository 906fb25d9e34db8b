import { expect, test } from 'vitest';
import type { ConsoleCommandInfo } from '#session/console/consoleRegistry.ts';
import { memoryStorage } from '../../settings/testing/memoryStorage.ts';
import { type ConsoleOptions, DeveloperConsole } from './developerConsole.ts';

const KEY = 'zembrick.console.history.v1';
const COMMANDS = ['help', 'spawn', 'speed'].map((id) => ({ id }) as ConsoleCommandInfo);

function setUp(saved: unknown = [], execute: ConsoleOptions['execute'] = () => ({ ok: true, lines: [] })) {
  const storage = memoryStorage({ [KEY]: JSON.stringify(saved) });
  const panel = new DeveloperConsole({ execute, commands: () => COMMANDS, onChange() {}, storage });
  const run = (line: string) => {
    panel.setLine(line);
    return panel.submit();
  };
  return { panel, run, storage };
}

test.each(['auth secret', '  AUTH secret', '"auth" secret', 'auth "secret'])(
  '%s is never shown or stored',
  async (line) => {
    const { panel, run, storage } = setUp();
    await run(line);
    await run('author');
    expect(panel.rows.slice(1).map(({ text }) => text)).toEqual(['› auth •••••', '› author']);
    expect(storage.getItem(KEY)).toBe('["author"]');
  },
);

test('the stored history is filtered and bounded, and a repeated line moves to its end', async () => {
  const lines = Array.from({ length: 150 }, (_, n) => `line ${n}`);
  const { panel, run } = setUp([...lines, 'auth x', 'y'.repeat(1025), 7]);
  expect(panel.history).toEqual(lines.slice(50));
  await run('line 60');
  expect([panel.history.length, panel.history.indexOf('line 60')]).toEqual([100, 99]);
  expect(setUp({ not: 'a list' }).panel.history).toEqual([]);
});

test('lines from another window stay in the stored history', async () => {
  const { run, storage } = setUp(['a']);
  storage.setItem(KEY, '["a","theirs"]');
  await run('b');
  expect(storage.getItem(KEY)).toBe('["a","theirs","b"]');
});

test('recall stops at both ends of the history', () => {
  const { panel } = setUp(['a', 'b']);
  panel.show();
  const recalled = [-1, -1, -1, 1, 1, 1].map((step) => {
    panel.recall(step);
    return panel.line;
  });
  expect(recalled).toEqual(['b', 'a', 'a', 'b', '', '']);
});

test.each([
  ['', ['help', 'spawn', 'speed']],
  ['sp', ['spawn', 'speed']],
  ['spawn ', []],
  ['spawn x', []],
])('"%s" suggests %j', async (line, ids) => {
  const { panel } = setUp();
  await panel.refresh();
  panel.setLine(line);
  expect(panel.matches.map(({ id }) => id)).toEqual(ids);
});

test('failures become error rows; the output is bounded and filtered', async () => {
  const { panel, run } = setUp([], (line) =>
    line === 'a' ? { ok: false, lines: ['an err'] } : Promise.reject(new Error('Err 2')),
  );
  for (let n = 0; n < 300; n++) panel.write('x'.repeat(2000));
  await run('a');
  await run('b');
  expect([panel.rows.length, panel.rows[0]?.text.length, panel.running]).toEqual([300, 1000, false]);
  panel.setFilter('ERR');
  expect(panel.visibleRows).toEqual(['an err', 'Err 2'].map((text) => ({ text, error: true })));
});
