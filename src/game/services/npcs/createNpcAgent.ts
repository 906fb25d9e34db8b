import { assert } from '#core/checks.ts';
import { abilityOf } from '#game/roles/kit.ts';
import type { AIController } from '#simulation/npc/ai/aiController.ts';
import { Brain } from '#simulation/npc/brain/brain.ts';
import { position, type TargetEntity } from '#simulation/npc/tasks/targetScope.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { AGENT_FACTS, agentActions } from './basicAgent.ts';
import type { NpcAgent } from './npcAgent.ts';

type Member = (...args: never[]) => unknown;

/** Creates the agent of a controller. While that is being released, only reads and clean-up actions work. */
export function createNpcAgent(ai: AIController, context: ServiceContext): NpcAgent {
  const { actor, handles } = context;
  const { c, controllerHost: host, actionRegistry: registry, targetScope: scope } = ai;
  const check = (isCleanUp = false): void => {
    actor(c);
    assert(!ai.released && (isCleanUp || !ai.releasing), 'NPC controller released');
  };
  const isPreparing = (): boolean => ai instanceof Brain && ai.preparingBehavior;
  const guarded = <Members extends object>(
    members: Members,
    before: (name: string, first: unknown) => void,
  ) => {
    const entries = Object.entries(members).map(([name, member]: [string, Member]) => [
      name,
      (...args: never[]) => {
        before(name, args[0]);
        return member(...args);
      },
    ]);
    return Object.freeze(Object.fromEntries(entries)) as Members;
  };
  const checked = <Members extends object>(members: Members) => guarded(members, () => check());

  const agent: Omit<NpcAgent, keyof typeof AGENT_FACTS> = {
    ...guarded(agentActions(ai, context), (name, first) => {
      check(name === 'stop' || (name === 'activity' && (first === undefined || first === null)));
      // A release may be triggered from `decide`, and its clean-up must still work.
      const isDeciding = !ai.releasing && (host.phase === 'propose' || isPreparing());
      assert(!isDeciding, 'Decision policies submit tasks; legacy actions belong in think callbacks');
    }),
    hasAbility: (name) => Boolean(abilityOf(actor(c), name)),
    tasks: checked<NpcAgent['tasks']>({
      propose: (task) => host.propose(task),
      cancel(id) {
        assert(!isPreparing(), 'Behavior preflight cannot cancel tasks');
        return host.cancel(id);
      },
      inspect: () => host.inspect(),
    }),
    targets: checked<NpcAgent['targets']>({
      actor: (who) => scope.reference(actor(handles.resolve(who))),
      vehicle: (vehicle) => scope.reference(vehicle as TargetEntity, 'vehicle'),
      position,
      inspect: (target) => scope.inspect(target),
    }),
    actions: checked<NpcAgent['actions']>({
      define(id, definition) {
        assert(typeof id === 'string' && id.includes('.'), 'Custom action needs namespaced ID');
        registry.define(id, definition);
      },
      resource: (id) => registry.resource(id),
      list: () => registry.inspect(),
    }),
  };
  for (const [name, read] of Object.entries(AGENT_FACTS)) {
    const get = (): unknown => {
      check(true);
      return read(ai);
    };
    Object.defineProperty(agent, name, { get, enumerable: true });
  }
  return Object.freeze(agent) as NpcAgent;
}
