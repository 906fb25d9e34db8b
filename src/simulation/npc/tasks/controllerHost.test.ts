import { beforeEach, describe, expect, it } from 'vitest';
import { ActionRegistry } from './actionRegistry.ts';
import { ControllerHost } from './controllerHost.ts';
import { reservationsFor } from './reservations.ts';
import { type TargetScope, targetsFor } from './targetScope.ts';
import type { NpcActionDefinition, NpcActionResult, NpcTask } from './task.ts';

interface Context {
  readonly type: string;
  owns(resource: string): boolean;
}

const entity = () => ({ pos: { x: 1, y: 2, z: 3 }, alive: true, id: 7 });
const createWorld = () => ({
  disposed: false,
  mode: {},
  vehicles: [],
  boats: [],
  replication: { id: () => undefined },
  hasCharacter: () => true,
});

let world: ReturnType<typeof createWorld>;
let targets: TargetScope;
let registry: ActionRegistry<Context>;
let host: ControllerHost<Context>;
let log: string[];
let reported: string[];
let paused: boolean;

beforeEach(() => {
  world = createWorld();
  targets = targetsFor(world);
  registry = new ActionRegistry();
  log = [];
  reported = [];
  paused = false;
  host = new ControllerHost<Context>({
    registry,
    targets,
    limit: 4,
    executor: {
      alive: () => true,
      paused: () => paused,
      reset() {},
      validate: () => undefined,
      context: (_task, { type }, _definition, owns) => ({ type, owns }),
      report: (source) => reported.push(source),
    },
  });
  define('walk', { resources: ['movement'] });
  define('look', { resources: ['aim'] });
  define('all', { resources: ['movement', 'aim', 'equipment'] });
});

function define(type: string, definition: Partial<NpcActionDefinition<Context>>): void {
  registry.define(type, {
    resources: ['equipment'],
    tick: () => undefined,
    start: () => log.push(`start ${type}`),
    stop: (_context, reason) => log.push(`stop ${type} ${reason}`),
    ...definition,
  });
}
const task = (id: string, types: string, rest: Partial<NpcTask> = {}): NpcTask => ({
  id,
  actions: types.split(' ').map((type) => ({ type })),
  ...rest,
});
/** Proposes the tasks, ticks, and returns every task's status and reason. */
function tick(...tasks: NpcTask[]): string[] {
  host.tick(0.1, () => {
    for (const one of tasks) host.propose(one);
  });
  return host.inspect().tasks.map(({ id, status, reason }) => [id, status, reason].join(' ').trim());
}
const fail = (): never => {
  throw new Error('Broken');
};

describe('arbitration', () => {
  it('runs tasks with disjoint resources side by side, past a blocked one', () => {
    const tasks = [task('a', 'look', { priority: 9 }), task('b', 'all', { priority: 5 }), task('c', 'walk')];
    expect(tick(...tasks)).toEqual(['a active', 'b waiting resource-busy', 'c active']);
    expect(host.inspect().grants).toEqual({ aim: 'a', movement: 'c' });
  });

  it('breaks a tie for the running task, else alphabetically regardless of case', () => {
    expect(tick(task('B', 'walk'), task('ab', 'walk'))).toEqual(['B waiting resource-busy', 'ab active']);
    expect(tick(task('a', 'walk'))).toContain('ab active');
  });

  it('stops the loser before the winner starts, and resumes a retained task with new contexts', () => {
    const contexts: Context[] = [];
    define('keep', { resources: ['movement'], start: (context) => contexts.push(context) });
    tick(task('low', 'keep look', { retainOnPreempt: true }));
    log.length = 0;
    const high = task('high', 'all', { priority: 1, persistent: false });
    expect(tick(high)).toEqual(['low suspended preempted', 'high active']);
    expect(log).toEqual(['stop look preempted', 'stop keep preempted', 'start all']);
    expect(tick()).toEqual(['low active', 'high cancelled not-renewed']);
    expect(contexts.map((context) => context.owns('movement'))).toEqual([false, true]);
  });

  it('runs an action that is an instance of a class', () => {
    class Dig {
      #depth = 0;
      get resources(): string[] {
        return ['equipment'];
      }
      tick(): NpcActionResult {
        return { status: ++this.#depth < 2 ? 'running' : 'succeeded' };
      }
    }
    registry.define('dig', new Dig());
    expect([tick(task('a', 'dig')), tick()]).toEqual([['a active'], ['a completed succeeded']]);
  });

  it('restarts a task only when its work changes', () => {
    const walk = (args: object, x: number, priority = 0) =>
      task('a', '', { actions: [{ type: 'walk', args }], target: { x, y: 0, z: 0 }, priority });
    tick(walk({ speed: 1 }, 1));
    tick(walk({ speed: 1 }, 1, 5));
    expect(log).toEqual(['start walk']);
    tick(walk({ speed: 2 }, 1));
    tick(walk({ speed: 2 }, 2));
    expect(log.filter((line) => line === 'stop walk replaced')).toHaveLength(2);
  });

  it('forgets ended and abandoned tasks before it applies the limit', () => {
    tick(
      task('top', 'all', { priority: 1 }),
      ...['a', 'b', 'c'].map((id) => task(id, 'walk', { persistent: false })),
    );
    expect(() => host.propose(task('d', 'walk'))).toThrow('NPC task budget exceeded');
    tick();
    expect(tick(task('d', 'walk'))).toEqual(['top active', 'd waiting resource-busy']);
  });

  it('keeps the latest 128 events in order', () => {
    for (let n = 0; n < 200; n++) tick(task('a', 'walk'));
    expect(host.inspect().trace.map(({ sequence }) => sequence)).toEqual(
      Array.from({ length: 128 }, (_, n) => n + 73),
    );
  });
});

describe('a task ends', () => {
  const result = (value: unknown) => ({ tick: () => value as NpcActionResult });

  it.each([
    ['completed succeeded', result({ status: 'succeeded' })],
    ['failed action-failed', result({ status: 'failed' })],
    [`failed ${'x'.repeat(160)}`, result({ status: 'failed', reason: 'x'.repeat(300) })],
    ['active jammed', result({ status: 'blocked', reason: 'jammed' })],
    ['failed invalid-action-result', result({ status: 'done' })],
    ['failed Action reason must be text', result({ status: 'running', reason: null })],
    ['failed start-failed', { start: () => false }],
    ['failed Broken', { tick: fail }],
    ['completed cleanup-failed', { ...result({ status: 'succeeded' }), stop: fail }],
    ['failed Execution hooks cannot propose tasks', { start: () => host.propose(task('c', 'look')) }],
    ['cancelled cancelled', { start: () => host.cancel('a') }],
  ])('as %s, and the others go on', (outcome, definition) => {
    define('odd', definition);
    expect(tick(task('a', 'odd', { priority: 1 }), task('b', 'walk'))).toEqual([`a ${outcome}`, 'b active']);
    expect('equipment' in host.inspect().grants).toBe(outcome.startsWith('active'));
  });

  it('when its target dies', () => {
    const victim = entity();
    tick(task('a', 'look', { target: targets.reference(victim) }));
    victim.alive = false;
    expect(tick()).toEqual(['a failed target-invalid']);
  });

  it('when the NPC is paused, or its policy throws', () => {
    tick(task('a', 'walk', { retainOnPreempt: true }));
    paused = true;
    expect(tick()).toEqual(['a cancelled paused']);
    paused = false;
    tick(task('b', 'walk'));
    expect(tick(task('c', 'nonsense'))).toEqual(['b cancelled policy-exception']);
    expect(reported).toEqual(['The policy of an NPC']);
  });

  it('when an action releases the host, and nothing starts afterwards', () => {
    define('quit', { tick: () => void host.release() });
    expect(tick(task('a', 'quit'), task('b', 'walk'))).toEqual([
      'a cancelled owner-removed',
      'b cancelled owner-removed',
    ]);
    expect(log).toEqual(['start quit', 'stop quit owner-removed']);
    expect(() => host.propose(task('c', 'walk'))).toThrow('NPC controller is released');
  });
});

it.each<[string, unknown]>([
  ['Task needs ID and finite priority', null],
  ['Task needs ID and finite priority', task('1st', 'walk')],
  ['Task needs ID and finite priority', task('a'.repeat(97), 'walk')],
  ['Task needs ID and finite priority', task('a', 'walk', { priority: Number.NaN })],
  ['Task needs 1–16 actions', task('a', 'walk '.repeat(17).trim())],
  ['Expected finite XYZ position', task('a', 'walk', { target: { kind: 'actor', id: 7 } })],
  ['Invalid parent order ID', task('a', 'walk', { order: 'two words' })],
  ['Unsupported NPC action: fly', task('a', 'fly')],
  ['Atomic group has duplicate resource: aim', task('a', 'look all')],
  ['only finite JSON data', task('a', '', { actions: [{ type: 'walk', args: { speed: undefined } }] })],
])('refuses a proposal: %s', (message, proposal) => {
  expect(() => host.propose(proposal as NpcTask)).toThrow(message);
  expect(tick()).toEqual([]);
});

it.each<[string, string, object]>([
  ['Invalid or duplicate NPC action: walk', 'walk', {}],
  ['Action needs explicit resources and tick', 'a', { resources: [] }],
  ['Unknown NPC resource: my.voice', 'a', { resources: ['aim', 'aim', 'my.voice'] }],
  ['Invalid action stop', 'a', { stop: 1 }],
  ['Action resources must be unique', 'a', { resources: ['aim', 'aim'] }],
])('refuses an action type: %s', (message, type, definition) => {
  expect(() => define(type, definition)).toThrow(message);
});

it('expires references with their round', () => {
  const actor = entity();
  const reference = targets.reference(actor);
  expect(targets.reference(actor)).toBe(reference);
  expect(targets.point(reference)).toEqual(actor.pos);
  world.mode = {};
  expect(() => targets.resolve(reference)).toThrow('NPC target is no longer valid');
  expect(() => targetsFor(world).resolve(reference)).toThrow(
    'Invalid, stale or foreign NPC target reference',
  );
});

it('reserves a target up to its capacity, until a lease lapses or its owner dies', () => {
  const [patient, ann, ben, cy] = [entity(), entity(), entity(), entity()];
  const leases = reservationsFor(world);
  const first = leases.acquire(patient, ann, 0, 1, 2);
  leases.acquire(patient, ben, 0, 5, 2);
  expect(leases.acquire(patient, cy, 0, 1, 2)).toBeUndefined();
  expect(leases.acquire(patient, ann, 0.5, 1, 2)).toBe(first);
  expect(leases.acquire(patient, cy, 1.5, 1, 2)).toBeDefined();
  leases.release(first);
  expect(leases.acquire(patient, ann, 2, 1, 2)).toBeUndefined();
  ben.alive = false;
  expect(leases.acquire(patient, ann, 2, 1, 2)).toBeDefined();
  expect(() => leases.acquire(patient, ann, 2, 1, 1.5)).toThrow('Invalid reservation limits');
});
