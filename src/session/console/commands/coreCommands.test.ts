import { describe, expect, it, vi } from 'vitest';
import { type ContextOptions, consoleContext } from '../consoleContext.ts';
import { ConsoleRegistry } from '../consoleRegistry.ts';
import { type FakeActor, fakeActor, fakeGame, playing } from '../testing/fakeGame.ts';
import { registerCoreCommands } from './coreCommands.ts';

function setUp(me: FakeActor | undefined = fakeActor('Ann'), others: readonly FakeActor[] = []) {
  const registry = new ConsoleRegistry();
  registerCoreCommands(registry);
  const { game, done, things } = fakeGame([...(me ? [me] : []), ...others]);
  const participant = playing(me);
  const world = {
    mode: { game } as object | undefined,
    modeId: 'war',
    map: { def: { id: 'town' } },
    replication: { round: 1 },
    participants: [participant, { id: 2, name: 'Bob', alive: false }],
    absent: ['Cy', 'Dee'].map((name, index) => ({ id: 3 + index, name, alive: false })),
    viewer: participant,
    packages: { packages: new Map([['law', { id: 'law', version: '1.0.0' }]]) },
  };
  const run = (line: string, options?: ContextOptions): string[] => [
    ...registry.execute(line, consoleContext(world, options)).lines,
  ];
  return { registry, world, run, game, done, things, me };
}

describe("the engine's commands", () => {
  it('explain themselves', () => {
    const { run, registry } = setUp();
    expect(registry.commands.size).toBe(32);
    expect(run('help')).toHaveLength(32);
    expect(run('help', { remote: true })).toContain('pause — Pause/resume local simulation [developer]');
    expect(run('help pause', { remote: true })).toEqual([
      'pause',
      'Pause/resume local simulation',
      'Permission: developer (not currently granted)',
    ]);
    expect(run('help nothing')).toEqual(['No such command']);
    expect(run('find NAV')).toEqual(['nav debug — Print local navigation diagnostics at your position']);
  });

  it('report the session state', () => {
    const { run, world, game } = setUp();
    expect(run('status')).toEqual(['{"mode":"war","map":"town","permission":"developer","state":"playing"}']);
    expect(run('mapinfo')).toEqual(['{"id":"town","spawns":2,"objectives":1}']);
    expect(run('packages')).toEqual(['law@1.0.0']);
    expect(run('players')).toEqual(['1 Ann', '2 Bob (no living body)', '4 Dee (gone)', '3 Cy (gone)']);
    expect(run('list items')).toEqual(['items-1 — First']);
    expect(run('list spawn CRATE')).toEqual(['prop:crate — Crate']);
    expect(run('list spawn tank')).toEqual([]);
    const many = Array.from({ length: 61 }, (_, index) => ({ id: `${index}`, label: 'Crate' }));
    game.sandbox.list = () => many;
    expect(run('list spawn').slice(-2)).toEqual([
      '58 — Crate',
      '… and 2 more. Filter them: list spawn <text>',
    ]);
    game.sandbox.list = () => many.slice(1);
    expect(run('list spawn').at(-1)).toBe('60 — Crate');
    expect(run('position')).toEqual(['{"x":0,"y":0,"z":0}']);
    expect(run('nav debug')).toEqual(['{"position":{"x":0,"y":0,"z":0},"nearbyOpen":null}']);
    world.mode = undefined;
    expect(run('status')[0]).toContain('"state":"paused/ended"');
    expect(run('mapinfo')).toEqual(['No round is running']);
  });

  it('give what the mode allows', () => {
    const { run, done, me } = setUp();
    expect(run('give rifle 2')).toEqual(['Give guns one at a time']);
    expect(run('give nuke')).toEqual(['Item is not allowed by this mode']);
    expect(run('give nothing')).toEqual(['Unknown item: nothing']);
    expect(run('give rounds 1.5')).toEqual(['count is out of range. Usage: give <item-id> [count]']);
    expect(done).toEqual([]);
    expect(run('give rounds 30')).toEqual(['Given rounds']);
    expect(run('give rifle')).toEqual(['Given rifle']);
    expect(done).toEqual([
      ['carry', me, 'rounds', 30, { drop: true }],
      ['give', me, 'rifle'],
    ]);
    expect(run('give cannon')).toEqual(['No room for cannon']);
  });

  it('need a living character', () => {
    const { run } = setUp({ ...fakeActor('Ann'), alive: false });
    for (const line of ['position', 'give rifle', 'teleport 0 0 0', 'spawn npc x', 'inspect', 'nav debug']) {
      expect(run(line)).toEqual(['You need a living character']);
    }
    expect(run('cleanup')).toEqual(['Removed 0 console objects']);
  });

  it('spawn entities ahead of the caller, and remove them', () => {
    const { run, done, things, world } = setUp();
    expect(run('spawn npc guard')).toEqual(['Spawned npc guard']);
    expect(run('spawn vehicle jeep')).toEqual(['Spawned vehicle jeep']);
    expect(run('spawn prop crate')).toEqual(['Spawned prop crate']);
    expect(run('spawn vehicle ufo')).toEqual(['Unknown vehicle type: ufo']);
    const at = { x: 0, y: 0, z: -6 };
    expect(done).toEqual([
      ['npc', { role: 'guard', at, team: 'red' }],
      ['vehicle', 'jeep', { at, team: 'red' }],
      ['prop:crate', at],
    ]);
    things.splice(1, 1);
    expect(run('cleanup')).toEqual(['Removed 2 console objects']);
    expect(run('cleanup')).toEqual(['Removed 0 console objects']);

    for (let made = 0; made < 128; made++) run('spawn item apple');
    expect(run('spawn item apple')).toEqual(['128 console spawns reached; use cleanup']);
    world.replication.round++;
    expect(run('spawn item apple')).toEqual(['Spawned item apple']);
    expect(run('cleanup')).toEqual(['Removed 1 console objects']);
  });

  it('inspect whom the caller sees', () => {
    const behindWall = fakeActor('hidden', [0, 1, -20]);
    const far = fakeActor('far', [0, 0, -100]);
    const aside = fakeActor('aside', [20, 0, -55]);
    const near = fakeActor('near', [0, 0, -40]);
    const nearer = fakeActor('nearer', [1, 0, -30]);
    expect(setUp(undefined, []).run('inspect')).toEqual(['Aim at a visible actor within 100m']);
    expect(setUp(undefined, [behindWall, far, aside]).run('inspect')).toEqual([
      'Aim at a visible actor within 100m',
    ]);
    expect(setUp(undefined, [behindWall, far, near, nearer]).run('inspect')[0]).toContain('"nearer"');
    expect(setUp(undefined, [near]).run('inspect me')[0]).toContain('"Ann"');
  });

  it('leave to the host what only it can do', () => {
    const { run } = setUp();
    const host = { timescale: vi.fn((scale) => `Simulation speed ${scale}`), kick: vi.fn() };
    expect(run('timescale 0.1', { host })).toEqual(['Simulation speed 0.1']);
    expect(run('timescale 5', { host })).toEqual(['scale is out of range. Usage: timescale <0.1..3>']);
    expect(run('kick 3', { host })).toEqual([]);
    expect(host.kick).toHaveBeenCalledWith(3, 'Removed by administrator');
    expect(run('kick 0', { host })).toEqual(['player is out of range. Usage: kick <player-id> ["reason"]']);
    expect(run('ban 3', { host })).toEqual(['This command is unavailable on this host']);
    const bans = () => Array.from({ length: 70 }, (_, n) => ({ id: n + 1, name: 'Ann', reason: 'Spam' }));
    expect(run('bans', { host: { bans } }).slice(0, 2)).toEqual(['… and 11 earlier', '12 Ann: Spam']);
    expect(run('bans', { host: { bans } }).at(-1)).toBe('70 Ann: Spam');
  });
});
