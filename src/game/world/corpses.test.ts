import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { V } from '#core/vector.ts';
import { ServiceRound } from '#game/services/testing/serviceRound.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import { GameMode } from '../modes/gameMode.ts';
import type { Participant } from './participant.ts';
import type { SmallWorld } from './testing/smallWorld.ts';

let round: ServiceRound;
let world: SmallWorld;
let mode: GameMode;
let ann: Participant;

beforeEach(() => {
  round = new ServiceRound();
  world = round.world;
  mode = world.mode as GameMode;
  ann = world.join({ name: 'Ann' });
});

function kill(character = world.character(5, 5)): Character {
  character.die();
  return character;
}
const phases = () => world.corpses.all().map(({ phase }) => phase);

describe('a corpse', () => {
  it('is a body, then a bag on the ground, and finally leaves with its character', () => {
    world.corpses.configure({ bodyLifetime: 2, lootLifetime: 4 });
    const removed = vi.fn();
    world.events.on('corpseRemoved', removed);
    const dead = kill();
    world.pass(1.9);
    expect([phases(), dead.lootable]).toEqual([['body'], true]);
    world.pass(0.2);
    expect([phases(), dead.lootPos(new V()).y, world.hasCharacter(dead)]).toEqual([['bag'], 0.13, true]);
    world.pass(2);
    expect([phases(), dead.lootable, world.hasCharacter(dead)]).toEqual([[], false, false]);
    expect(removed.mock.calls).toEqual([[{ id: 'corpse-1-1' }]]);
  });

  it('leaves no bag if it is that of an animal, which carries nothing', () => {
    world.corpses.configure({ bodyLifetime: 2 });
    const naturalWeapon = { id: 'bite', name: 'Bite', kind: 'melee', damage: 1, range: 1, arc: 1 } as const;
    world.packages.bodies.define('dog', {
      capabilities: { items: false },
      naturalWeapon: { ...naturalWeapon, swing: 1, hitAt: 0.5, knockback: 1 },
    });
    const dead = kill(world.character(5, 5, 0, { bodyId: 'dog' }));
    world.pass(1.9);
    expect(phases()).toEqual(['body']);
    world.pass(0.2);
    expect([phases(), world.hasCharacter(dead)]).toEqual([[], false]);
  });

  it('gives way to newer ones: the oldest freeze, become bags and vanish', () => {
    world.corpses.configure({ maxBodies: 3, maxActiveBodies: 2, maxBags: 1 });
    const corpses = [1, 2, 3, 4, 5].map(() => kill().corpse!);
    expect(
      corpses.map(({ removed, phase, body }) => (removed ? 'gone' : body?.frozen ? 'frozen' : phase)),
    ).toEqual(['gone', 'bag', 'frozen', 'body', 'body']);
    // The frozen body falls once the others have come to rest.
    world.pass(15);
    expect(corpses[2]!.position.y).toBeLessThan(0.3);
  });

  it.each<[unknown, string[], boolean, string?]>([
    [undefined, ['body'], true],
    [{ corpse: false }, ['bag'], true],
    [{ loot: false }, ['body'], false],
    [{ corpse: false, loot: false }, [], false],
    [{ corpse: false, loot: 0 }, ['body'], true, 'Invalid death outcome'],
    ['nothing', ['body'], true, 'Invalid death outcome'],
    [{ loot: false, position: [0, Number.NaN, 0] }, ['body'], true, 'Invalid death position'],
    [{ loot: false, position: [1e6, 0, 0] }, ['body'], true, 'Death position outside map'],
  ])("follows the mode's outcome %j", (outcome, left, lootable, problem) => {
    mode.deathOutcome = () => outcome as undefined;
    const dead = kill();
    expect([phases(), dead.lootable, dead.lootPos(new V()).x]).toEqual([left, lootable, 5]);
    expect(world.problems).toEqual(problem ? [`deathOutcome hook failed: ${problem}`] : []);
  });

  it('starts where the mode puts it', () => {
    mode.deathOutcome = (_actor, { position }) => ({ position: [-position![0], 0, 1] });
    expect(kill().corpse?.position.toArray()).toEqual([-5, 0, 1]);
  });

  it('is not left by the crew of a destroyed vehicle', () => {
    const tank = world.tank(0, 0, ann.character!.team);
    tank.enter(ann.character!);
    tank.damage(2000);
    expect([phases(), ann.character?.model.group.visible]).toEqual([[], false]);
    expect(world.corpses.inspect(ann)).toMatchObject({ id: 'corpse-1-1', corpseId: undefined });
  });

  it("ends with its character's resource group, and stays unowned if that is full", () => {
    const [roomy, full] = [mode._runtime.create('roomy'), mode._runtime.create('full')];
    const [first, second] = [roomy.track(world.character()), full.track(world.character())];
    for (let n = 1; n < 4096; n++) full.own(() => {});
    kill(first);
    kill(second);
    roomy.dispose();
    expect(world.corpses.all()).toEqual([second.corpse]);
    expect(world.problems).toEqual([expect.stringContaining('"full" is full')]);
  });

  it('outlives its player, but not the round', () => {
    const dead = kill(ann.character);
    world.leave(ann);
    world.pass(0.1);
    expect([world.hasCharacter(dead), phases(), world.corpses.deaths.size]).toEqual([true, ['body'], 0]);
    round.again();
    expect([phases(), kill().corpse?.id]).toEqual([[], 'corpse-2-2']);
  });

  it('is replicated with its pose', () => {
    const dead = kill();
    world.pass(0.1);
    const { entities } = world.replication.snapshot(ann.character);
    expect(entities.find(({ type }) => type === 'corpse')?.fields).toMatchObject({
      identity: { id: 'corpse-1-1', actor: world.replication.id(dead), name: 'Body' },
      transform: { points: { pelvis: dead.corpse?.position.toArray() } },
      state: { phase: 'body', lootable: true, createdAt: 0, bodyExpiresAt: 60, lootExpiresAt: 300 },
    });
  });

  it('is offered to a player for searching until it is empty', () => {
    const player = ann.character!;
    player.placeOnGround(new V(5, 0, 6));
    const dead = world.character(5, 5, 0, { name: 'Bob' });
    dead.inv.addNew('glock');
    kill(dead);
    world.pass(3);
    const screen = vi.fn();
    world.events.on('screen', screen);
    const offer = findInteraction(player, world);
    offer?.run();
    expect([offer?.label, findInteraction(world.character(5, 6), world)]).toEqual(['Search Bob', undefined]);
    expect(screen.mock.calls).toEqual([[{ participant: ann, screen: 'inventory', args: { body: dead } }]]);

    world.corpses.toBag(dead.corpse!);
    const from = { kind: 'body', id: dead.corpse!.id } as const;
    expect(round.game.inventory.inspect(ann, { target: from })).toMatchObject({
      selected: { label: 'Loot bag' },
    });
    round.game.inventory.execute(ann, {
      operationId: 'a',
      action: 'quick',
      from,
      itemUid: dead.inv.all()[0]!.uid,
    });
    expect([player.inv.has('glock'), findInteraction(player, world)]).toEqual([true, undefined]);
  });
});

it('what is put into a body or its bag stays for two minutes', () => {
  world.corpses.configure({ bodyLifetime: 1, lootLifetime: 5 });
  const player = ann.character!;
  player.placeOnGround(new V(5, 0, 6));
  const { id } = kill().corpse!;
  const store = (itemId: string): void => {
    player.inv.addNew(itemId);
    const itemUid = player.inv.all()[0]!.uid;
    const to = { target: { kind: 'body', id } } as const;
    const request = { operationId: itemId, action: 'quick', itemUid, to } as const;
    expect(round.game.inventory.execute(ann, request)).toMatchObject({ ok: true });
  };
  store('cap');
  world.pass(100);
  store('glock');
  world.pass(119);
  expect(phases()).toEqual(['bag']);
  world.pass(2);
  expect(phases()).toEqual([]);
});

describe('a dead participant', () => {
  it('continues once, after the delay, and may try again if the hook fails', () => {
    const { corpses } = world;
    const hook = vi.fn().mockImplementationOnce(() => {
      throw new Error('not now');
    });
    const continued = vi.fn();
    mode.onDeathContinue = hook;
    world.events.on('deathContinued', continued);
    kill(ann.character);
    const { id } = corpses.inspect(ann)!;
    expect(corpses.continue(ann, id)).toMatchObject({ reason: 'Please wait', state: { remaining: 1 } });
    world.pass(1.1);
    expect(corpses.continue(ann, 'corpse-0-1').reason).toBe('Death is no longer current');
    expect([corpses.continue(ann, id).reason, corpses.canRespawn(ann)]).toEqual([
      'Could not continue',
      false,
    ]);
    expect([corpses.continue(ann, id).ok, corpses.continue(ann, id).ok]).toEqual([true, true]);
    expect([hook.mock.calls.length, continued.mock.calls.length]).toEqual([2, 1]);
    expect(world.problems).toEqual(['onDeathContinue failed: not now']);
    round.game.players.respawn(ann, { x: 0, y: 0, z: 0 });
    expect([corpses.inspect(ann), phases()]).toEqual([undefined, ['body']]);
  });
});

describe('death settings', () => {
  it.each<[unknown, string]>([
    [[], 'Death settings must be an object'],
    [{ constructor: 1 }, 'Unknown death setting: constructor'],
    [{ continueDelay: 5, maxBags: 1.5 }, 'Invalid death setting: maxBags'],
    [{ maxBodies: 1001 }, 'Invalid death setting: maxBodies'],
    [{ lootLifetime: Number.NaN }, 'Invalid death setting: lootLifetime'],
  ])('refuse %j', (settings, message) => {
    expect(() => world.corpses.configure(settings as object)).toThrow(message);
    expect(world.corpses.settings.continueDelay).toBe(1);
  });

  it("come from the mode and the round's options, and never from an earlier round", () => {
    class Quick extends GameMode {
      static override readonly death = { continueDelay: 0, maxBags: 7 };
    }
    world.corpses.configure({ maxBodies: 3 });
    world.modes = { test: Quick };
    world.reset({ death: { maxBags: 9 } });
    expect(world.corpses.settings).toEqual({ ...DEATH_DEFAULTS, continueDelay: 0, maxBags: 9 });
  });
});
