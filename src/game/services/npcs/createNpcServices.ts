import { assert } from '#core/checks.ts';
import { V } from '#core/vector.ts';
import { controllerOf, installController } from '#game/npcs/installController.ts';
import { followLeader, inspectNpc, type NpcOperations } from '#game/npcs/npcOperations.ts';
import { replaceRoleKit, roleOf, validateNpcAssignment } from '#game/roles/kit.ts';
import type { RoleRegistry } from '#game/roles/roleRegistry.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { AIController } from '#simulation/npc/ai/aiController.ts';
import { asSquad } from '#simulation/npc/ai/squad.ts';
import { PolicyController } from '#simulation/npc/brain/policyController.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { wrapBehavior, wrapHooks } from './attachOptions.ts';
import { moodOf, visibleTarget } from './basicAgent.ts';
import { createNpcAgent } from './createNpcAgent.ts';
import type { NpcAgent } from './npcAgent.ts';
import { npcControls } from './npcControl.ts';
import type { NpcServices } from './npcServices.ts';

/** The part of the mode's package API that these services use. */
interface ModeApi {
  readonly npc: NpcOperations & { readonly roles: Pick<RoleRegistry, 'list' | 'has' | 'inspect'> };
}

export function createNpcServices(context: ServiceContext): NpcServices {
  const { world, active, actor, point, duration, closing } = context;
  const issueControl = npcControls(context);
  const agents = new WeakMap<AIController, NpcAgent>();
  closing.add(() => {
    // Services that were created for a round that never started own no NPCs.
    if (world.mode !== context.mode) return;
    for (const character of world.characters) if (!character.removed) controllerOf(character)?.release();
  });

  const api = (): ModeApi['npc'] => {
    active();
    return (world.packages.modeApi() as ModeApi).npc;
  };
  const agentFor = (controller: AIController): NpcAgent => {
    const agent = agents.get(controller) ?? createNpcAgent(controller, context);
    agents.set(controller, agent);
    return agent;
  };
  const liveController = (who: unknown): AIController | undefined => {
    const controller = controllerOf(actor(who));
    return controller?.released ? undefined : controller;
  };
  const unpossessed = (who: unknown): Character => {
    const character = actor(who);
    assert(!world.participantOf(character), 'Cannot attach an NPC brain to a possessed actor');
    return character;
  };
  const attach: NpcServices['attach'] = (who, roleId, options = {}) => {
    const character = unpossessed(who);
    const add = (options.behaviors ?? []).map((behavior) => wrapBehavior(behavior, agentFor));
    const role = roleOf(world, String(roleId));
    return issueControl(
      character,
      api().brain(character, role, { ...wrapHooks(options, context, agentFor), add }),
    );
  };

  return Object.freeze<NpcServices>({
    agent(who) {
      const controller = liveController(who);
      assert(controller, 'Actor has no active NPC controller');
      return agentFor(controller);
    },
    spawn: (options = {}) => api().spawn({ ...options, at: options.at ? point(options.at) : undefined }),
    roles: () => api().roles.list(),
    rescan(who) {
      const controller = liveController(who);
      if (controller) controller.perception.timer = 0;
      return controller !== undefined;
    },
    visibleTarget(who) {
      const controller = controllerOf(actor(who));
      return controller && visibleTarget(controller);
    },
    assign(who, roleId, options) {
      const character = actor(who);
      const role = validateNpcAssignment(character, roleId);
      const control = attach(character, roleId, options);
      replaceRoleKit(character, role);
      return control;
    },
    inspect: (who) => inspectNpc(actor(who)),
    roleInfo: (id) => api().roles.inspect(id),
    hasRole: (id) => api().roles.has(id),
    state: (who) => moodOf(actor(who).brain),
    release: (who) => actor(who).brain?.release(),
    control(who, factory, options) {
      const character = unpossessed(who);
      assert(typeof factory === 'function', 'Expected a policy factory');
      const controller = new PolicyController(character, world, agentFor, factory, options);
      installController(world, controller);
      return issueControl(character, controller);
    },
    attach,
    follow(who, whom) {
      const character = actor(who);
      const leader = whom === undefined || whom === null ? undefined : actor(whom);
      assert(leader !== character, 'A character cannot follow itself');
      return followLeader(character, leader);
    },
    setSquad(who, record) {
      const character = actor(who);
      const squad = asSquad(record);
      const controller = controllerOf(character);
      if (!controller || world.participantOf(character)) return false;
      controller.squad = squad;
      return true;
    },
    reportSound(who, place, { range = Infinity, scatter = 0, rng = world.random } = {}) {
      const character = actor(who);
      const source = point(place);
      const spread = duration(scatter);
      const controller = controllerOf(character);
      if (!controller || controller.target || character.eyeWorld(new V()).distanceTo(source) >= range)
        return false;
      if (spread > 0) {
        source.x += (rng() - 0.5) * spread;
        source.z += (rng() - 0.5) * spread;
      }
      controller.memory = { point: source, at: world.time, heard: true };
      controller.lastSeen = { x: source.x, y: source.y, z: source.z, t: 0 };
      return true;
    },
  });
}
