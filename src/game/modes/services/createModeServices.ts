/*
 * Builds the object through which a mode uses its round, and later ends it. Every family of
 * services is made from one shared context, so they have the same checks, handles and closing work
 * in common. The assembled object is wrapped by `facade`, and a weak map remembers for each
 * wrapper how to end it. Ending runs the closing work first and then flips the flag that the
 * context reads.
 */
import type { CleanUp } from '#core/disposal.ts';
import type { World } from '../../world/world.ts';
import type { WorldMode } from '../../world/worldEvents.ts';
import type { ScriptResources } from '../scripts/scriptResources.ts';
import { facade } from './actorHandles.ts';
import { actorServices } from './actorServices.ts';
import { actorFamily } from './actors.ts';
import { assemblyFamily } from './assemblies.ts';
import { catalogServices } from './catalog.ts';
import { chatFamily } from './chat.ts';
import { clockFamily } from './clock.ts';
import { combatFamily } from './combat.ts';
import { controlFamily } from './controls.ts';
import { deathService } from './death.ts';
import { doorFamily } from './doors.ts';
import { factionFamily } from './factions.ts';
import { healthFamily } from './health.ts';
import { inventoryApi } from './inventory.ts';
import { lightingFamily } from './lighting.ts';
import { mapFamily } from './map.ts';
import { matchFamily } from './match.ts';
import type { ModeServices } from './modeServices.ts';
import { objectFamily } from './objects.ts';
import { pickupFamily } from './pickups.ts';
import { playerFamily } from './players.ts';
import { respawnFamily } from './respawns.ts';
import { roleFamily } from './roles.ts';
import { roundServices } from './round.ts';
import { roundChecks } from './roundChecks.ts';
import { ruleFamily } from './rules.ts';
import { scoreFamily } from './scores.ts';
import { createScreenServices } from './screens.ts';
import { scriptServices } from './scripts.ts';
import { spawnFamily } from './spawn.ts';
import { stanceFamily } from './stance.ts';
import { stealthFamily } from './stealth.ts';
import { vehicleFamily } from './vehicles.ts';
import { voiceFamily } from './voice.ts';

/** The dispose function of each live set of services. */
const serviceSessions = new WeakMap<object, CleanUp>();

type ScriptedMode = WorldMode & { readonly _runtime: ScriptResources };

/** Creates the mode services for one round. They may be created before the round runs, and work once it does. */
export function createModeServices(world: World, mode: ScriptedMode): ModeServices {
  const { _runtime: scripts } = mode;
  // Handed to the context as a function, because passing the boolean itself would fix it at false
  // and the context would not notice the closing.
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
  // A value is first unwrapped by the script resources and then resolved as a handle, so `resolve`
  // receives what `unwrap` returns.
  const shown = facade(services, (value) => context.handles.resolve(scripts.unwrap(value)));
  // The key is the wrapper, not `services`, so only the object returned here can be used to
  // dispose of the round's services.
  serviceSessions.set(shown, () => {
    try {
      // Runs while `isClosed` is still false, so closing work that calls a service is not refused
      // on account of this flag.
      context.closing.dispose();
    } finally {
      // Set even when the closing work throws; the error still reaches whoever disposes, but the
      // services do not stay open.
      isClosed = true;
    }
  });
  return shown;
}

/** Disposes the services; every later call throws. */
export function disposeModeServices(services: ModeServices | undefined): void {
  if (!services) return;
  const end = serviceSessions.get(services);
  // Removed before `end` runs, so a second call, or one made from within the closing work, finds
  // nothing and does not run it again. This holds even if `end` throws.
  serviceSessions.delete(services);
  end?.();
}
