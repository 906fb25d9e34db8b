/*
 * Builds the object through which a mode's code reaches its round, and ends it again. One shared
 * context is passed to every service factory, and the combined services are wrapped in a facade
 * that checks options and resolves handles in the arguments before a call goes through. The
 * facade, not the raw services, is returned and serves as the key to its dispose function.
 * Disposing runs the clean-ups registered on the context and then marks the round as closed for
 * the context's checks.
 */
import type { CleanUp } from '#core/disposal.ts';
import type { ScriptResources } from '#game/scripts/scriptResources.ts';
import type { World } from '#game/world/world.ts';
import type { WorldMode } from '#game/world/worldEvents.ts';
import { facade } from './characters/actorHandles.ts';
import { createActorServices } from './characters/actors.ts';
import { createCombatServices } from './characters/combat.ts';
import { deathService } from './characters/death.ts';
import { createEquipmentServices } from './characters/equipment.ts';
import { createGearServices } from './characters/gear.ts';
import { createHealthServices } from './characters/health.ts';
import { inventoryApi } from './characters/inventory.ts';
import { createItemServices } from './characters/items.ts';
import { createRoleServices } from './characters/roles.ts';
import { createSpawnServices } from './characters/spawn.ts';
import { createStanceServices } from './characters/stance.ts';
import { createStealthServices } from './characters/stealth.ts';
import { createVitalServices } from './characters/vitals.ts';
import { createModeChatServices } from './interface/chat.ts';
import { createControlServices } from './interface/controls.ts';
import { createScreenServices } from './interface/screens.ts';
import { createVoiceServices } from './interface/voice.ts';
import { optionCheck } from './knownOptions.ts';
import type { ModeServices } from './modeServices.ts';
import { createNpcServices } from './npcs/createNpcServices.ts';
import { createClockServices } from './round/clock.ts';
import { createFactionServices } from './round/factions.ts';
import { createMatchServices } from './round/match.ts';
import { createPlayerServices } from './round/players.ts';
import { createRespawnServices } from './round/respawns.ts';
import { roundServices } from './round/round.ts';
import { createRuleServices } from './round/rules.ts';
import { createScoreServices } from './round/scores.ts';
import { scriptServices } from './round/scripts.ts';
import { createWalletServices } from './round/wallet.ts';
import { roundChecks } from './roundChecks.ts';
import { createSandboxServices } from './sandbox/sandbox.ts';
import { createAssemblyServices } from './world/assemblies.ts';
import { catalogServices } from './world/catalog.ts';
import { createDoorServices } from './world/doors.ts';
import { createLightingServices } from './world/lighting.ts';
import { createMapServices } from './world/map.ts';
import { createObjectServices } from './world/objects.ts';
import { createPickupServices } from './world/pickups.ts';
import { createVehicleServices } from './world/vehicles.ts';

/** The dispose function of each live set of services. */
const serviceSessions = new WeakMap<object, CleanUp>();

/**
 * A mode that already carries its script resources; they supply the script services and unwrap
 * script values in arguments.
 */
type ScriptedMode = WorldMode & { readonly _runtime: ScriptResources };

/** Creates the mode services for one round. They may be created before the round runs, and work once it does. */
export function createModeServices(world: World, mode: ScriptedMode): ModeServices {
  const { _runtime: scripts } = mode;
  let isClosed = false;
  // The flag is passed as a function so that the checks read its current value. Passing the
  // boolean itself would fix it at false, and disposal would go unnoticed.
  const context = roundChecks(world, mode, () => isClosed);
  // Object.assign rather than spread: spreading the round services would evaluate their getters once.
  const services: ModeServices = Object.assign(roundServices(context), scriptServices(context, scripts), {
    items: createItemServices(context),
    equipment: createEquipmentServices(context),
    vitals: createVitalServices(context),
    gear: createGearServices(context),
    wallet: createWalletServices(context),
    sandbox: createSandboxServices(context),
    chat: createModeChatServices(context),
    actors: createActorServices(context),
    vehicles: createVehicleServices(context),
    npc: createNpcServices(context),
    roles: createRoleServices(context),
    spawn: createSpawnServices(context),
    match: createMatchServices(context),
    players: createPlayerServices(context),
    respawns: createRespawnServices(context),
    scores: createScoreServices(context),
    health: createHealthServices(context),
    map: createMapServices(context),
    objects: createObjectServices(context),
    combat: createCombatServices(context),
    stealth: createStealthServices(context),
    factions: createFactionServices(context),
    rules: createRuleServices(context),
    clock: createClockServices(context),
    doors: createDoorServices(context),
    pickups: createPickupServices(context),
    assemblies: createAssemblyServices(context),
    lighting: createLightingServices(context),
    stance: createStanceServices(context),
    voice: createVoiceServices(context),
    controls: createControlServices(context),
    screens: createScreenServices(context),
    inventory: inventoryApi(context),
    death: deathService(context),
    catalog: catalogServices(context),
  });
  // Of handles, only those among the top-level arguments are resolved.
  const resolve = (value: unknown): unknown => context.handles.resolve(scripts.unwrap(value));
  // The check is looked up once for a call description, and the returned function reuses it for
  // each argument list it receives.
  const exposed = facade(services, (call) => {
    const check = optionCheck(call);
    return (given) => {
      // The check sees the arguments as the caller gave them, before unwrapping. Calls without a
      // check go straight on, and one that throws stops the call before any handle is resolved.
      check?.(given);
      // Each argument is unwrapped first and resolved second, since a handle may sit inside a
      // script value. A handle nested in an options object stays as it is, so a service that takes
      // one there must resolve it itself, as `vitals.damage` does with its attacker.
      return given.map(resolve);
    };
  });
  // Keyed by the facade because that is the object callers hold and later pass to
  // `disposeModeServices`.
  serviceSessions.set(exposed, () => {
    try {
      // Clean-ups run while the flag is still false, so they are not refused as calls on a closed
      // round.
      context.closing.dispose();
    } finally {
      // Set in `finally` so that the services close even if a clean-up throws; the error still
      // reaches the caller.
      isClosed = true;
    }
  });
  return exposed;
}

/** Disposes the services; every later call throws. */
export function disposeModeServices(services: ModeServices | undefined): void {
  // Accepts undefined, so a mode whose services were never created can be disposed without a check
  // by the caller.
  if (!services) return;
  const end = serviceSessions.get(services);
  // Removed before it runs, so a repeated or nested disposal finds nothing and the clean-ups are
  // not started twice, even if the first run throws.
  serviceSessions.delete(services);
  end?.();
}
