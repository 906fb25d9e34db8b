import { beforeEach, describe, expect, it } from 'vitest';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { PackageManager } from '#game/packages/packageManager.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { Participant } from '../participant.ts';
import { SmallWorld } from '../testing/smallWorld.ts';
import type { WorldPackages } from '../worldPackages.ts';

/** Records its hook calls. */
class Noting extends GameMode {
  static override readonly label: string = 'Noting';
  static notes: string[] = [];
  note(what: string): void {
    Noting.notes.push(what);
  }
  override setup(): void {
    this.note('setup');
  }
  override admit({ name }: Participant): void {
    this.note(`admit ${name}`);
  }
  override join(participant: Participant): void {
    this.note(`join ${participant.name}`);
    super.join(participant);
  }
  override leave({ name }: Participant): void {
    this.note(`leave ${name}`);
  }
  override dispose(): void {
    this.note('dispose');
    super.dispose();
  }
}
/** A package manager with some members replaced. */
const packages = (stubs: Partial<WorldPackages>): PackageManager =>
  Object.assign(new PackageManager(world), stubs);
const rules = ({ replication }: SmallWorld): unknown =>
  replication.snapshot().entities.find(({ type }) => type === 'match')?.fields.rules;

const notes = (): string[] => Noting.notes.splice(0);

let world: SmallWorld;
beforeEach(() => {
  notes();
  world = new SmallWorld(
    kitMap((kit) => {
      for (let n = 0; n < 11; n++) kit.spot({ x: n - 5, z: 5 });
      kit.anchor('shed', new V(0, 0, -5));
    }),
  );
  world.modes = { noting: Noting };
});

describe('a round', () => {
  it('starts with a local participant, admitted before setup', () => {
    world.reset();
    expect(notes()).toEqual(['admit You', 'setup', 'join You']);
    const [you] = world.participants;
    expect([world.participants.length, you?.id, you?.local, world.viewer]).toEqual([1, 1, true, you]);
    expect([world.modeId, world.modeClass, world.status()]).toEqual(['noting', Noting, {}]);
    expect(you?.character).toMatchObject({ isPlayer: true, name: 'You', participant: you, team: 'player-1' });
    expect(world.controllers).toEqual([you?.controller]);
  });

  it('has no local participant on a server, and admits those who join meanwhile', () => {
    world.dedicated = true;
    world.reset();
    const ann = world.join({ name: 'Ann' });
    world.leave(world.join({ name: 'Bob' }));
    expect(notes()).toEqual(['setup', 'admit Ann', 'join Ann', 'admit Bob', 'join Bob', 'leave Bob']);
    expect([world.participants, world.characters]).toEqual([[ann], [ann.character]]);
    // The second participant, at the spawn point farthest from the start.
    expect(world.join({ name: 'Cy' })).toMatchObject({ id: 3, character: { pos: { x: 5, z: 5 } } });
  });

  it('admits a participant that joins during setup once, then spawns it', () => {
    class Hosting extends Noting {
      override setup(): void {
        this.world.join({ name: 'Guest' });
        super.setup();
      }
    }
    world.modes = { hosting: Hosting };
    world.packages = packages({ startRound: () => void world.join({ name: 'Bot' }) });
    world.reset();
    expect(notes()).toEqual(['admit Bot', 'admit Guest', 'setup', 'join Bot', 'join Guest']);
  });

  it("can't be started re-entrantly", () => {
    class Hasty extends Noting {
      override setup(): void {
        this.world.reset({ mode: 'noting' });
      }
    }
    world.modes = { hasty: Hasty, noting: Noting };
    expect(() => world.reset()).toThrow('A round is being prepared already');
    expect(world.mode).toBeUndefined();
    world.reset({ mode: 'noting' });
    expect(world.modeId).toBe('noting');
  });

  it("keeps participants' identities and clears the rest", () => {
    world.reset();
    const [you] = world.participants;
    const { character } = you!;
    you!.data.side = 'red';
    world.endMatch('win', 'red');
    world.reset();
    expect(notes().slice(3)).toEqual(['dispose', 'admit You', 'setup', 'join You']);
    expect([world.participants, you?.data.side, world.result, world.endTimer]).toEqual([
      [you],
      undefined,
      null,
      -1,
    ]);
    expect([character?.removed, world.characters]).toEqual([true, [you?.character]]);
  });

  it("doesn't inherit the previous round's death settings", () => {
    world.reset({ death: { bodyLifetime: 2 } });
    world.corpses.configure({ maxBags: 0 });
    world.reset();
    expect(world.corpses.settings).toEqual(DEATH_DEFAULTS);
  });

  it('populates the map with its own content', () => {
    world.map.def.pickups = [
      { item: 'glock', at: 'shed', index: 3 },
      { item: 'glock', at: 'nowhere' },
    ];
    world.reset();
    world.reset();
    expect(world.pickups.spawns.map(({ itemId, pos }) => [itemId, pos.z])).toEqual([['glock', -5]]);
  });
});

describe('the mode of a round', () => {
  class Needy extends GameMode {
    static override readonly label: string = 'Siege';
    static override readonly needs = ['tower', 'spawnPoints', 'bases'];
    static override readonly aliases = ['storm'];
  }
  class War extends GameMode {}

  it('is the requested one, else the default, else the first that the map supports', () => {
    world.modes = { needy: Needy, noting: Noting, war: War };
    const played = ['noting', 'unknown', 'constructor', undefined].map((mode) => {
      world.reset({ mode });
      return world.modeId;
    });
    expect(played).toEqual(['noting', 'war', 'war', 'war']);
    world.modes = { needy: Needy, noting: Noting };
    world.reset();
    expect(world.modeId).toBe('noting');
  });

  it('is absent if none could start, and the world still works', () => {
    world.modes = { needy: Needy, noting: Noting };
    world.state = 'play';
    world.reset();
    expect(() => world.reset({ mode: 'storm' })).toThrow("Siege can't run on Test: it needs tower, bases");
    expect([world.mode, world.modeId, world.modeClass, world.participants.length]).toEqual([
      undefined,
      undefined,
      undefined,
      1,
    ]);
    world.simulate(0.05);
    expect([world.status(), world.characters, world.problems]).toEqual([{}, [], []]);
    expect(() => world.command('shop.buy')).toThrow('Unknown command: shop.buy');
    world.modes = {};
    expect(() => world.reset()).toThrow('No compatible game modes installed for this map.');
    world.modes = { noting: Noting };
    world.reset();
    expect(world.player?.alive).toBe(true);
  });

  it('leaks nothing when it fails to start', () => {
    class Failing extends Noting {
      override setup(): void {
        this.listen('simulationStep', () => this.note('heard'));
        this.world.addCharacter({ team: 'a', shirt: 0 });
        throw new Error('no idea');
      }
    }
    world.modes = { failing: Failing };
    expect(() => world.reset()).toThrow('no idea');
    world.simulate(0.05);
    expect(notes()).toEqual(['admit You', 'dispose']);
    expect([world.mode, world.characters, world.settingUp, world.scene.children]).toEqual([
      undefined,
      [],
      false,
      [],
    ]);
  });

  it('never blocks the next one from starting', () => {
    class Clinging extends GameMode {
      override dispose(): void {
        throw new Error('not yet');
      }
    }
    world.modes = { clinging: Clinging, noting: Noting };
    world.reset({ mode: 'clinging' });
    world.packages = packages({
      startRound() {},
      stopRound: () => {
        throw new Error('a system went on');
      },
    });
    world.reset({ mode: 'noting' });
    expect([world.modeId, notes()]).toEqual(['noting', ['admit You', 'setup', 'join You']]);
    expect(world.problems).toEqual([expect.stringMatching(/not yet; a system went on/)]);
  });

  it('may throw in any hook without stopping the game', () => {
    const fail = (): never => {
      throw new Error('oops');
    };
    class Broken extends GameMode {
      override admit = fail;
      override join = fail;
      override leave = fail;
      override status = fail;
      override update = fail;
      override matchState = fail;
      override findTarget = fail;
    }
    world.modes = { broken: Broken };
    world.reset();
    world.state = 'play';
    world.simulate(0.05);
    const somebody = world.character();
    expect([world.status(), world.findTarget(somebody)]).toEqual([{}, null]);
    expect(rules(world)).toMatchObject({
      mode: 'broken',
      result: null,
      teams: [],
      remaining: null,
    });
    world.leave(world.participants[0]!);
    expect([world.participants, world.viewer, world.problems.length]).toEqual([[], undefined, 7]);
  });
});

it('ends after a delay, with the first result decided', () => {
  const ends: unknown[] = [];
  world.onEnd = (...end) => ends.push(end);
  world.reset();
  world.state = 'play';
  world.endMatch('lose', { id: 'blue' });
  world.endMatch('win');
  world.pass(2.5);
  for (const state of ['paused', 'menu'] as const) {
    world.state = state;
    world.pass(1);
  }
  expect([ends, rules(world)]).toEqual([
    [],
    expect.objectContaining({ result: 'lose', winner: 'blue', state: 'menu' }),
  ]);
  world.state = 'play';
  world.pass(0.2);
  expect([ends, world.state]).toEqual([[['lose', { id: 'blue' }]], 'over']);
  world.pass(5);
  expect(ends.length).toBe(1);
});

describe('a participant', () => {
  it('leaves its corpse behind, but its living character is removed', () => {
    world.reset();
    const [you] = world.participants;
    const first = you!.character!;
    first.die();
    const second = world.possess(you!, world.character(2, 0));
    expect([first.isPlayer, first.participant, second.isPlayer, second.name]).toEqual([
      false,
      undefined,
      true,
      'You',
    ]);
    const third = world.possess(you!, world.character(4, 0));
    world.simulate(0.02);
    expect(world.characters).toEqual([first, third]);
    expect(world.controllers).toEqual([you!.controller]);
    world.removeCharacter(third);
    expect([you?.character, you?.controller, world.controllers]).toEqual([undefined, undefined, []]);
  });

  it('who has left gets no character that stays', () => {
    world.reset();
    const bob = world.join({ name: 'Bob' });
    world.leave(bob);
    world.mode?.join?.(bob);
    world.simulate(0.02);
    expect([world.characters, bob.character]).toEqual([[world.viewer?.character], undefined]);
  });

  it('sends mode commands to the mode, and HUD commands to the HUDs', () => {
    const asked: unknown[] = [];
    world.packages = packages({
      huds: {
        inUse: true,
        status: () => ({ shop: 1 }),
        command: (...all: unknown[]) => asked.push(all),
      },
    });
    expect(() => world.command('hud.press')).toThrow('No local participant to run a command for');
    world.reset();
    const [you] = world.participants;
    world.command('hud.press', 'buy', 2);
    expect([asked, world.status()]).toEqual([[[you, 'hud.press', ['buy', 2]]], { 'ui.huds': { shop: 1 } }]);
    expect(world.command('mode.dismissUI')).toBeUndefined();
    world.leave(you!);
    expect(() => world.commandFrom(you!, 'hud.press')).toThrow(
      'HUD commands require a participant in this session.',
    );
    expect(() => world.commandFrom(you!, 'mode.dismissUI')).toThrow(
      'Commands need a participant in this session',
    );
  });
});
