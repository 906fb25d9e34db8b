import type { CleanUp } from '#core/disposal.ts';
import type { ScriptResources } from '#game/scripts/scriptResources.ts';
import type { World } from '#game/world/world.ts';
import type { WorldMode } from '#game/world/worldEvents.ts';
import { facade } from './characters/actorHandles.ts';
import { actorServices } from './characters/actorServices.ts';
import { actorFamily } from './characters/actors.ts';
import { combatFamily } from './characters/combat.ts';
import { deathService } from './characters/death.ts';
import { healthFamily } from './characters/health.ts';
import { inventoryApi } from './characters/inventory.ts';
import { roleFamily } from './characters/roles.ts';
import { spawnFamily } from './characters/spawn.ts';
import { stanceFamily } from './characters/stance.ts';
import { stealthFamily } from './characters/stealth.ts';
import { chatFamily } from './interface/chat.ts';
import { controlFamily } from './interface/controls.ts';
import { createScreenServices } from './interface/screens.ts';
import { voiceFamily } from './interface/voice.ts';
import type { ModeServices } from './modeServices.ts';
import { clockFamily } from './round/clock.ts';
import { factionFamily } from './round/factions.ts';
import { matchFamily } from './round/match.ts';
import { playerFamily } from './round/players.ts';
import { respawnFamily } from './round/respawns.ts';
import { roundServices } from './round/round.ts';
import { ruleFamily } from './round/rules.ts';
import { scoreFamily } from './round/scores.ts';
import { scriptServices } from './round/scripts.ts';
import { roundChecks } from './roundChecks.ts';
import { assemblyFamily } from './world/assemblies.ts';
import { catalogServices } from './world/catalog.ts';
import { doorFamily } from './world/doors.ts';
import { lightingFamily } from './world/lighting.ts';
import { mapFamily } from './world/map.ts';
import { objectFamily } from './world/objects.ts';
import { pickupFamily } from './world/pickups.ts';
import { vehicleFamily } from './world/vehicles.ts';

/** The dispose function of each live set of services. */
const serviceSessions = new WeakMap<object, CleanUp>();

type ScriptedMode = WorldMode & { readonly _runtime: ScriptResources };

/** Creates the mode services for one round. They may be created before the round runs, and work once it does. */
export function createModeServices(world: World, mode: ScriptedMode): ModeServices {
  const { _runtime: scripts } = mode;
  let isClosed = false;
  const context = roundChecks(world, mode, () => isClosed);
  // Object.assign rather than spread: spreading the round services would evaluate their getters once.
  const services: ModeServices = Object.assign(roundServices(context), scriptServices(context, scripts), {
    ...actorServices(context),
    chat: chatFamily(context),
    actors: actorFamily(context),
    vehicles: vehicleFamily(context),
    roles: roleFamily(context),
    spawn: spawnFamily(context),
    match: matchFamily(context),
    players: playerFamily(context),
    respawns: respawnFamily(context),
    scores: scoreFamily(context),
    health: healthFamily(context),
    map: mapFamily(context),
    objects: objectFamily(context),
    combat: combatFamily(context),
    stealth: stealthFamily(context),
    factions: factionFamily(context),
    rules: ruleFamily(context),
    clock: clockFamily(context),
    doors: doorFamily(context),
    pickups: pickupFamily(context),
    assemblies: assemblyFamily(context),
    lighting: lightingFamily(context),
    stance: stanceFamily(context),
    voice: voiceFamily(context),
    controls: controlFamily(context),
    screens: createScreenServices(context),
    inventory: inventoryApi(context),
    death: deathService(context),
    catalog: catalogServices(context),
  });
  const shown = facade(services, (value) => context.handles.resolve(scripts.unwrap(value)));
  serviceSessions.set(shown, () => {
    try {
      context.closing.dispose();
    } finally {
      isClosed = true;
    }
  });
  return shown;
}

/** Disposes the services; every later call throws. */
export function disposeModeServices(services: ModeServices | undefined): void {
  if (!services) return;
  const end = serviceSessions.get(services);
  serviceSessions.delete(services);
  end?.();
}
