import { beforeEach, describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { registerCoreCommands } from '#session/console/commands/coreCommands.ts';
import { consoleContext } from '#session/console/consoleContext.ts';
import { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { NpcTask } from '#simulation/npc/tasks/task.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { addonPackage } from '#testing/testContent.ts';
import type { ModeBehavior } from './attachOptions.ts';
import type { NpcAgent } from './npcAgent.ts';
import type { NpcServices } from './npcServices.ts';
import { createNpcRound, type NpcRound } from './testing/npcRound.ts';

let round: NpcRound;
let npc: NpcServices;
let subject: Character;

beforeEach(async () => {
  round = await createNpcRound();
  npc = round.game.npc;
  subject = round.spawn('soldier', 0, 0, { team: 'red' });
});

const at = (x: number, z: number) => ({ x, y: 0, z });
const fail = (): never => {
  throw new Error('Broken');
};
const behavior = (id: string, score: number, rest: Partial<ModeBehavior> = {}): ModeBehavior => ({
  id,
  score: () => score,
  run: () => true,
  ...rest,
});

describe('spawning', () => {
  it.each<[string, object]>([
    ['No role "dragon"', { role: 'dragon' }],
    ['Invalid NPC team, name, shirt color or heading', { team: '' }],
    ['NPC modelId must name an installed human model', { role: 'bear', modelId: 'suit' }],
    ['Unknown NPC outfit: colors', { outfit: 'colors' }],
    ['NPC loadout must contain installed item IDs', { loadout: ['constructor'] }],
    ['NPC brain options must be an object', { brain: [] }],
    ['Squad must be an object', { squad: 'alpha' }],
    ['No space for body bear near spawn', { role: 'bear', at: at(9000, 0) }],
    ['No NPC behavior "npc.dance"', { brain: { add: ['npc.dance'] } }],
  ])('is refused without a trace: %s', (message, options) => {
    expect(() => npc.spawn(options)).toThrow(message);
    expect([round.world.characters.length, round.world.controllers.length]).toEqual([1, 1]);
  });

  it("puts the given outfit and loadout in place of the role's", () => {
    const { inv } = npc.spawn({ role: 'terrorist', outfit: ['cargoPants'], loadout: ['glock'] });
    expect(['balaclava', 'rifle', 'grenade', 'cargoPants', 'glock'].filter((id) => inv.has(id))).toEqual([
      'cargoPants',
      'glock',
    ]);
  });

  it.each(['soldier', 'bear'])('puts a %s beside an aircraft, close enough to board', (role) => {
    const { world, game } = round;
    const heli = world.addVehicle('heli', 'red', 0, new V(9, 0, 9));
    const character = npc.spawn({ role, team: 'red', at: heli.pos });
    expect(world.vehicleAt(character.pos)).toBeUndefined();
    expect(game.vehicles.enter(character, heli)).toBe(role === 'soldier');
  });

  it('puts a body that only has other health on a roof, like a human one, and a small one under a table', async () => {
    const script = `export default {
      id: 'crew',
      version: '1.0.0',
      provides: { bodies: ['tough', 'small'], roles: ['guard', 'cat'] },
      install({ bodies, npc }) {
        bodies.define('tough', { health: 300 });
        bodies.define('small', { height: 0.5, eyeHeight: 0.4, radius: 0.2 });
        npc.roles.define('guard', { body: 'tough' });
        npc.roles.define('cat', { body: 'small' });
      },
    }`;
    const { spawn } = await createNpcRound({
      files: addonPackage('crew', script),
      mapData: {
        objects: [
          { type: 'block', position: [0, 2.5, 0], size: [9, 5, 9], properties: { walkable: false } },
          { type: 'block', position: [14, 1.2, 0], size: [8, 0.6, 8] },
        ],
      },
    });
    const guard = spawn('guard', 0, 0, { at: { x: 0, y: 5, z: 0 } });
    expect([guard.maxHealth, guard.pos.y]).toEqual([300, 5]);
    expect(spawn('cat', 14).pos.distanceTo(new V(14, 0, 0))).toBeLessThan(1);
  });

  it('works from the console', () => {
    const { world, game } = round;
    world.setPlayer(game.actors.create({ team: 'red' }));
    const registry = new ConsoleRegistry();
    registerCoreCommands(registry);
    const run = (line: string) => registry.execute(line, consoleContext(world), { mode: world.mode }).lines;
    expect(run('spawn npc protector')).toEqual(['Spawned npc protector']);
    expect(world.characters.at(-1)).toMatchObject({ team: 'red', role: 'protector' });
    expect(run('cleanup')).toEqual(['Removed 1 console objects']);
  });

  it('assigns another role in place of the brain and the kit', () => {
    const agent = npc.agent(subject);
    npc.assign(subject, 'protector');
    expect([subject.inv.has('rifle'), subject.item.id, npc.inspect(subject)?.role]).toEqual([
      false,
      'glock',
      'protector',
    ]);
    expect(round.world.controllers).toEqual([subject.brain]);
    expect(() => agent.position).toThrow('NPC controller released');
  });
});

describe('a brain', () => {
  it('runs the best behaviour that neither declines in preflight nor in its step', () => {
    const log: string[] = [];
    const logged = (id: string, score: number, rest?: Partial<ModeBehavior>) =>
      behavior(id, score, {
        enter: () => log.push(`enter ${id}`),
        exit: (_, why) => log.push(`exit ${id} ${why}`),
        ...rest,
      });
    const behaviors = [
      logged('first', 200),
      logged('tied', 200),
      logged('unready', 400, { prepare: () => false }),
      logged('unable', 150, { run: (agent) => !agent.moveTo(at(9, 9)) }),
      logged('off', 900, { score: fail }),
    ];
    const control = npc.attach(subject, 'soldier', { behaviors, weights: { unable: 2, off: 0 } });
    round.step();
    expect(log).toEqual(['enter unable', 'exit unable declined', 'enter first']);
    expect(subject.input.moveY).toBe(0);
    const rows = npc.inspect(subject)?.behaviors.map(({ id, status }) => `${id} ${status}`);
    expect(rows?.slice(0, 4)).toEqual([
      'unready declined',
      'unable declined',
      'first running',
      'tied lower priority',
    ]);
    expect(rows).toContain('off disabled');
    control.release();
    control.release();
    expect(log.slice(3)).toEqual(['exit first released']);
  });

  it.each<[string, Partial<ModeBehavior>]>([
    ['Broken', { run: fail }],
    ['NPC role soldier: behavior bad returned a nonfinite score', { score: () => Number.NaN }],
    ['Behavior prepare must return a boolean', { prepare: () => 1 as never }],
    ['Decision policies submit tasks', { prepare: (agent) => agent.moveTo(at(1, 1)) }],
    ['Behavior preflight cannot cancel tasks', { prepare: (agent) => agent.tasks.cancel('a') }],
  ])('loses only its own task to a failure, logged once: %s', (message, hooks) => {
    npc.attach(subject, 'soldier', { behaviors: [behavior('bad', 500, hooks)] });
    const other = round.spawn('civilian', 9, 9);
    round.step(0.1);
    expect(npc.inspect(subject)?.execution.tasks).toMatchObject([
      { status: 'failed', reason: expect.stringContaining(message) },
    ]);
    expect(round.active(other)).toBe('npc.wander');
    expect(round.problems.splice(0)).toEqual([expect.stringContaining(message)]);
  });

  it('keeps the first source of a scare, even if its hooks fail', () => {
    npc.attach(subject, 'civilian', { onScare: fail, behaviors: [behavior('bad', 500, { exit: fail })] });
    subject.brain?.scare?.(new V(1, 0, 0), 5);
    subject.brain?.scare?.(new V(2, 0, 0), 9);
    expect([subject.threatPoint?.x, subject.fearUntil]).toEqual([1, round.world.time + 9]);
    round.step();
    subject.setState('dead');
    round.world.controllers[0]?.update(1 / 60);
    expect(round.problems.splice(0)).toEqual([
      expect.stringContaining('onScare'),
      expect.stringContaining('behavior bad'),
    ]);
  });

  it('investigates a reported sound within range', () => {
    expect(npc.reportSound(subject, at(30, 0), { range: 30 })).toBe(false);
    expect(npc.reportSound(subject, at(30, 0))).toBe(true);
    round.step(2);
    expect([round.active(subject), subject.pos.x > 4]).toEqual(['npc.investigate', true]);
    expect(round.until(() => subject.pos.x > 24, 6)).toBe(true);
    round.step(6);
    expect(round.active(subject)).toBe('npc.patrol');
  });

  it('looks for an enemy who is gone for a few seconds only', () => {
    const enemy = round.spawn('soldier', 20, 0, { team: 'blue' });
    expect(round.until(() => round.active(subject) === 'npc.engage-visible', 2)).toBe(true);
    round.world.removeCharacter(enemy);
    round.step(2);
    expect(round.active(subject)).toBe('npc.investigate');
    round.step(3);
    expect(round.active(subject)).toBe('npc.patrol');
  });

  it('goes on while its mode names a target who has left', () => {
    const gone = round.spawn('civilian', 20, 0);
    npc.attach(subject, 'soldier', { targeting: () => gone });
    round.world.removeCharacter(gone);
    round.step(1);
    expect(round.active(subject)).toBe('npc.patrol');
  });
});

describe('tasks', () => {
  const status = (who: Character, id: string) => {
    const task = npc
      .agent(who)
      .tasks.inspect()
      .tasks.find((one) => one.id === id);
    return [task?.status, task?.reason].join(' ').trim();
  };

  it('take over from the brain, walk while facing elsewhere, and hand back', () => {
    const { tasks } = npc.agent(subject);
    round.step();
    tasks.propose({ id: 'go', actions: [{ type: 'move' }], target: at(10, 0) });
    tasks.propose({ id: 'watch', actions: [{ type: 'aim' }], target: at(5, -1000) });
    expect(round.until(() => status(subject, 'go') === 'completed succeeded', 5)).toBe(true);
    expect([subject.pos.x > 8.9, round.active(subject)]).toEqual([true, undefined]);
    expect(subject.lookDir(new V()).z).toBeCloseTo(-1);
    tasks.cancel('watch');
    round.step();
    expect(round.active(subject)).toBe('npc.patrol');
  });

  it('are done on the ground below the middle of a zone', () => {
    npc.agent(subject).tasks.propose({ id: 'go', actions: [{ type: 'move' }], target: { x: 8, y: 4, z: 0 } });
    expect(round.until(() => status(subject, 'go') === 'completed succeeded', 5)).toBe(true);
  });

  it('are done at once for somebody who already stands there, on top of an obstacle', async () => {
    const properties = { walkable: false };
    const wall = { type: 'block', position: [0, 2, 0], size: [4, 4, 4], properties } as const;
    round = await createNpcRound({ mapData: { objects: [wall] } });
    npc = round.game.npc;
    const guard = npc.spawn({ role: 'civilian', at: at(0, 0) });
    round.game.actors.place(guard, { x: 0, y: 4, z: 0 });
    npc.agent(guard).tasks.propose({ id: 'go', actions: [{ type: 'move' }], target: { x: 0, y: 4, z: 0 } });
    round.step();
    expect([guard.pos.y, status(guard, 'go')]).toEqual([4, 'completed succeeded']);
  });

  it('are refused with a wrong target or argument', () => {
    const { tasks, targets } = npc.agent(subject);
    const propose = (type: string, target?: NpcTask['target'], args?: object) => () =>
      tasks.propose({ id: 'a', actions: [{ type, args }], target });
    expect(propose('move')).toThrow(/^target-required/);
    expect(propose('attack', at(1, 1))).toThrow('entity-target-required');
    expect(propose('fire', targets.actor(subject))).toThrow('position-target-required');
    expect(propose('move', at(1, 1), { speed: 'fast' })).toThrow('Invalid arguments: move');
    expect(propose('tool', targets.actor(subject), { completeAt: 0 })).toThrow('Invalid arguments: tool');
  });

  it('attack only what the NPC perceives', () => {
    const [enemy, friend] = [round.dummy(0, -10), round.dummy(5, -10, 'red')];
    const { tasks, targets } = npc.agent(subject);
    tasks.propose({ id: 'a', actions: [{ type: 'attack' }], target: targets.actor(friend) });
    round.step(2);
    expect([status(subject, 'a'), subject.lastShotAt]).toEqual(['active target-not-observed', -Infinity]);
    tasks.propose({ id: 'a', actions: [{ type: 'attack' }], target: targets.actor(enemy) });
    expect(round.until(() => !enemy.alive, 30)).toBe(true);
  });

  it('let one medic treat a patient at a time', () => {
    const patient = round.dummy(10, 0, 'red');
    patient.health = 30;
    const medics = [9, 11].map((x) => round.spawn('soldier', x, 0, { team: 'red', loadout: ['healTool'] }));
    for (const { tasks, targets } of medics.map((medic) => npc.agent(medic))) {
      tasks.propose({ id: 'heal', actions: [{ type: 'tool' }], target: targets.actor(patient) });
    }
    round.step(1);
    expect(medics.map((medic) => status(medic, 'heal'))).toEqual(['active', 'active target-reserved']);
    expect(patient.health).toBeGreaterThan(30);
  });

  it('fail when a custom action uses a resource that it did not declare', () => {
    const { tasks, actions } = npc.agent(subject);
    actions.define('my.cheat', { resources: ['aim'], tick: (action) => action.move() });
    tasks.propose({ id: 'a', actions: [{ type: 'my.cheat' }], target: at(9, 9) });
    round.step();
    expect(status(subject, 'a')).toBe('failed Action does not own requested resource');
    expect(round.problems.splice(0)).toHaveLength(1);
  });
});

describe('a policy', () => {
  it.each<[string, object, boolean]>([
    ['NPC decide must be a function', { decide: 1 }, false],
    ['NPC policy needs think()', {}, false],
    ['Combat policy needs validTarget()', {}, true],
  ])('is refused, and the brain stays: %s', (message, policy, combat) => {
    expect(() => npc.control(subject, () => policy, { combat })).toThrow(message);
    round.step();
    expect(round.active(subject)).toBe('npc.patrol');
  });

  it('acts in think, or proposes tasks in decide', () => {
    const first = npc.control(subject, (agent) => ({ think: () => agent.moveTo(at(20, 0)) }));
    round.step(1);
    expect(subject.pos.x).toBeGreaterThan(2);
    npc.control(subject, ({ tasks }) => ({
      think: fail,
      decide: () => tasks.propose({ id: 'go', actions: [{ type: 'follow' }], target: at(-20, 0) }),
    }));
    round.step(3);
    expect(subject.pos.x).toBeLessThan(-2);
    expect(() => first.release()).toThrow('NPC controller has been replaced');
  });

  it.each<[string, (agent: NpcAgent, place: V) => void]>([
    ['moves', (agent, place) => void agent.moveTo(place)],
    ['advances', (agent, place) => void agent.advanceToward(place)],
  ])('%s to the ground below the middle of a zone, but flies up to it', (_, go) => {
    const middle = new V(12, 30, 0);
    const pilot = round.spawn('civilian', 0, 40);
    const heli = round.world.addVehicle('heli', pilot.team, 0, new V(0, 0, 40)) as Vehicle;
    heli.enter(pilot);
    for (const who of [subject, pilot]) npc.control(who, (agent) => ({ think: () => go(agent, middle) }));
    expect(round.until(() => subject.pos.distanceTo(at(12, 0)) < 1, 8)).toBe(true);
    expect(round.until(() => heli.pos.y > 25, 20)).toBe(true);
  });

  it('goes to a reported sound if it leaves the fighting to the engine', () => {
    npc.control(subject, () => ({ validTarget: () => true, idle: () => true }), { combat: true });
    npc.reportSound(subject, at(20, 0));
    expect(round.until(() => subject.pos.x > 17, 8)).toBe(true);
  });

  it('may only read and clean up while the end of the round releases it', () => {
    const seen: unknown[] = [];
    npc.control(subject, (agent) => ({
      think() {},
      release() {
        agent.stop();
        seen.push(agent.healthFraction);
        agent.moveTo(at(1, 1));
      },
    }));
    round.world.reset({ mode: 'empty' });
    expect([seen, round.problems.splice(0)]).toEqual([
      [1],
      ['NPC release cleanup failed: NPC controller released'],
    ]);
  });
});
