import { describe, expect, it } from 'vitest';
import { type ConsoleWorld, consoleContext } from './consoleContext.ts';
import type { ConsoleArgument, ConsoleDefinition } from './consoleDefinition.ts';
import { ConsoleRegistry } from './consoleRegistry.ts';
import { tokenize } from './tokenize.ts';

const world: ConsoleWorld = {
  modeId: 'War',
  map: { def: { id: 'town' } },
  replication: { round: 3 },
  participants: [{ id: 1, name: 'Ann', alive: true }],
  viewer: { id: 1, name: 'Ann', alive: true },
  packages: {
    packages: new Map([
      ['law', { id: 'law', version: '1.2.0' }],
      ['broken', { id: 'broken', version: '1.0.0' }],
    ]),
    failed: new Set(['broken']),
  },
};
const local = consoleContext(world, { host: { pause: () => 'paused' } });

describe('a console line', () => {
  it.each([
    ['  say   hello  ', ['say', 'hello']],
    ['say "hello there" it\'s" fine', undefined],
    ['say "two words" \'a "b" c\'', ['say', 'two words', 'a "b" c']],
    ['a"b c"d', ['ab cd']],
    ['a\\ b "\\"" \\\\', ['a b', '"', '\\']],
    ['say ""', ['say', '']],
    ['  ', []],
    ['say \u001b[2Jhi\u0000\u009b', ['say', '[2Jhi']],
    ['say \\', undefined],
    ['say "open', undefined],
    [`say${' x'.repeat(32)}`, ['say', ...Array(32).fill('x')]],
    [`say${' x'.repeat(33)}`, undefined],
    ['x'.repeat(1025), undefined],
    [undefined, undefined],
  ])('%j', (line, words) => {
    if (words) expect(tokenize(line)).toEqual(words);
    else expect(() => tokenize(line)).toThrow(/^(Command must be|Unclosed quote|At most 32)/);
  });
});

describe('console commands', () => {
  const run = (): void => {};
  const argument = (given: object): ConsoleDefinition => ({
    run,
    args: [{ name: 'x', type: 'string', ...given } as ConsoleArgument],
  });
  it.each([
    ["no point in a package's id", 'wanted', { run }, 'needs a unique namespaced ID: wanted'],
    ['an id in capitals', 'law.Wanted', { run }, 'needs a unique namespaced ID'],
    ['an id that is taken', 'law.taken', { run }, 'needs a unique namespaced ID'],
    ['nothing to run', 'law.x', {}, 'Invalid console definition: law.x'],
    ['no record', 'law.x', null, 'Invalid console definition'],
    ['the way into the engine', 'law.x', { run: 'constructor' }, 'Invalid console definition'],
    ['a wrong permission', 'law.x', { run, permission: 'root' }, 'Invalid console definition'],
    ['a long description', 'law.x', { run, description: 'x'.repeat(301) }, 'Invalid console definition'],
    ['13 arguments', 'law.x', { run, args: Array(13).fill({}) }, 'Invalid console definition'],
    ['a name that is no key', 'law.x', argument({ name: '__proto__' }), 'Invalid console argument: law.x'],
    ['an unknown type', 'law.x', argument({ type: 'vector' }), 'Invalid console argument'],
    ['a choice of nothing', 'law.x', argument({ type: 'enum', values: [] }), 'Invalid console argument'],
    ['an endless bound', 'law.x', argument({ type: 'number', max: Infinity }), 'Invalid console argument'],
    [
      'a name twice',
      'law.x',
      {
        run,
        args: [
          { name: 'x', type: 'string' },
          { name: 'x', type: 'number' },
        ],
      },
      'Invalid console argument',
    ],
    [
      'an optional argument first',
      'law.x',
      {
        run,
        args: [
          { name: 'x', type: 'string', optional: true },
          { name: 'y', type: 'string' },
        ],
      },
      'Required console arguments must precede optional ones',
    ],
  ])('refuse %s', (_what, id, definition, problem) => {
    const registry = new ConsoleRegistry();
    registry.define('law.taken', { run }, 'law');
    expect(() => registry.define(id, definition as ConsoleDefinition, 'law')).toThrow(problem);
    expect([...registry.commands.keys()]).toEqual(['law.taken']);
  });

  it('are rolled back after a failed installation', () => {
    const registry = new ConsoleRegistry();
    registry.define('b', { run });
    const restore = registry.capture();
    registry.define('a', { run });
    restore();
    expect(registry.list(local).map(({ id }) => id)).toEqual(['b']);
    registry.define('a', { run });
    expect(registry.list(local).map(({ id }) => id)).toEqual(['a', 'b']);
  });

  it('of a mode exist only while it runs', () => {
    const registry = new ConsoleRegistry();
    class Score {
      readonly #answer = 'yes';
      run(): string {
        return this.#answer;
      }
    }
    registry.define('mode.war.score', new Score(), 'mode.war');
    registry.define('mode.zoo.feed', { run }, 'mode.zoo');
    expect(registry.list(local).map(({ id }) => id)).toEqual(['mode.war.score']);
    expect(registry.execute('mode.war.score', local)).toEqual({ ok: true, lines: ['yes'] });
    const output = { ok: false, lines: ['Unknown command. Use help or find.'] };
    expect(registry.execute('mode.zoo.feed', local)).toEqual(output);
    expect(registry.execute('constructor', local)).toEqual(output);
  });

  it('need their permission, and developer commands are local only', () => {
    const registry = new ConsoleRegistry();
    for (const permission of ['player', 'admin', 'developer'] as const) {
      registry.define(permission, { permission, run: () => 'ran' });
    }
    const allowed = (options: object): string[] =>
      registry.list(consoleContext(world, options)).flatMap(({ id, allowed }) => (allowed ? [id] : []));
    expect(allowed({})).toEqual(['admin', 'developer', 'player']);
    expect(allowed({ remote: true })).toEqual(['player']);
    expect(allowed({ permission: 'emperor' })).toEqual(['player']);
    expect(allowed({ remote: true, permission: 'developer' })).toEqual(['admin', 'player']);
    const connected = consoleContext(world, { remote: true });
    expect(connected.participant).toBeUndefined();
    expect(registry.execute('admin', connected).lines).toEqual(['Requires admin permission']);
    expect(registry.execute('developer', connected).lines).toEqual([
      'Requires developer permission in local play',
    ]);
  });

  it('receive checked arguments', () => {
    const registry = new ConsoleRegistry();
    registry.define('x', {
      usage: 'x <all>',
      args: [
        { name: 'count', type: 'integer', min: 1, max: 9 },
        { name: 'constructor', type: 'boolean' },
        { name: 'kind', type: 'enum', values: ['cat', 'dog'] },
        { name: 'note', type: 'string', maxLength: 3, optional: true, default: 'no' },
        { name: 'rest', type: 'string', optional: true },
      ],
      run: (_context, args) => JSON.stringify(args),
    });
    const output = (line: string): string | undefined => registry.execute(line, local).lines.at(-1);
    expect(output('x 0x2 on cat')).toBe('{"count":2,"constructor":true,"kind":"cat","note":"no"}');
    expect(output('x 1 0 dog yes ""')).toBe(
      '{"count":1,"constructor":false,"kind":"dog","note":"yes","rest":""}',
    );
    for (const count of ['1.5', '10', '""', 'one', 'Infinity']) {
      expect(output(`x ${count} on cat`)).toBe('count is out of range. Usage: x <all>');
    }
    expect(output('x 1 ON cat')).toBe('constructor needs on/off');
    expect(output('x 1 on cow')).toBe('kind must be cat, dog');
    expect(output('x 1 on cat long')).toBe('note is too long');
    expect(output('x 1 on')).toBe('Usage: x <all>');
    expect(output('x 1 on cat a b c')).toBe('Usage: x <all>');
  });

  it('say which arguments they need', () => {
    const registry = new ConsoleRegistry();
    const args: ConsoleArgument[] = [
      { name: 'player', type: 'string' },
      { name: 'amount', type: 'integer', optional: true },
    ];
    registry.define('fine', { args, run });
    expect(registry.execute('fine', local).lines).toEqual(['Usage: fine <player> [amount]']);
  });

  it('have their output limited in lines and length', () => {
    const registry = new ConsoleRegistry();
    registry.define('talk', {
      run: ({ reply }) => {
        reply(null);
        reply('x'.repeat(600));
        for (let line = 0; line < 70; line++) reply(line);
      },
    });
    const { ok, lines } = registry.execute('talk', local);
    expect(ok).toBe(true);
    expect(lines).toHaveLength(60);
    expect(lines.slice(0, 3)).toEqual(['', 'x'.repeat(500), '0']);
    registry.define('law.record', { run: () => ({ a: [1] }) }, 'law');
    expect(registry.execute('law.record', local).lines).toEqual(['{"a":[1]}']);
    expect(registry.execute('  ', local)).toEqual({ ok: true, lines: [] });
  });

  it("reach the host only when they are the engine's own", () => {
    const registry = new ConsoleRegistry();
    const keys = ({ host }: { host?: object }): string => typeof host;
    registry.define('own', { run: keys });
    registry.define('law.own', { run: keys }, 'law');
    expect(registry.execute('own', local).lines).toEqual(['object']);
    expect(registry.execute('law.own', local).lines).toEqual(['undefined']);
  });

  it('may be methods of the running mode', () => {
    const registry = new ConsoleRegistry();
    registry.define('mode.war.score', { run: 'score' }, 'mode.war');
    const mode = {
      points: 7,
      score() {
        return this.points;
      },
    };
    expect(registry.execute('mode.war.score', local, { mode }).lines).toEqual(['7']);
    expect(registry.execute('mode.war.score', local, { mode: {} }).lines).toEqual([
      'Console handler is unavailable',
    ]);
  });

  it('fail without harm to others', async () => {
    const registry = new ConsoleRegistry();
    registry.define('late', { run: () => Promise.reject(new Error('nobody hears this')) });
    registry.define('odd', {
      run: () => {
        throw Object.create(null);
      },
    });
    expect(registry.execute('late', local)).toEqual({
      ok: false,
      lines: ['Console handlers must be synchronous'],
    });
    expect(registry.execute('odd', local)).toEqual({ ok: false, lines: ['unknown failure'] });
    // An unhandled rejection would fail the test run.
    await new Promise((done) => setTimeout(done));
  });
});
