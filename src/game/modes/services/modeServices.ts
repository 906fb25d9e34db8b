/*
 * Gathers the service families into one type. A mode reaches most of them through a read-only
 * property each, while the members of `RoundServices` and `ScriptServices` sit directly on the
 * object itself. Only types are declared here and the imports are type-only, so nothing of it
 * exists at run time. A required property added to the interface has to be supplied wherever such
 * an object is built, or that place stops compiling.
 */
import type { ChatServices } from '../../chat/chatServices.ts';
import type { ActorServices } from './actors.ts';
import type { AssemblyServices } from './assemblies.ts';
import type { CatalogServices } from './catalog.ts';
import type { ClockServices } from './clock.ts';
import type { CombatServices } from './combat.ts';
import type { ControlServices } from './controls.ts';
import type { DeathServices } from './death.ts';
import type { DoorServices } from './doors.ts';
import type { EquipmentServices } from './equipment.ts';
import type { FactionServices } from './factions.ts';
import type { GearServices } from './gear.ts';
import type { HealthServices } from './health.ts';
import type { InventoryServices } from './inventory.ts';
import type { ItemServices } from './items.ts';
import type { LightingServices } from './lighting.ts';
import type { MapServices } from './map.ts';
import type { MatchServices } from './match.ts';
import type { ObjectServices } from './objects.ts';
import type { PickupServices } from './pickups.ts';
import type { PlayerServices } from './players.ts';
import type { RespawnServices } from './respawns.ts';
import type { RoleServices } from './roles.ts';
import type { RoundServices } from './round.ts';
import type { RuleServices } from './rules.ts';
import type { ScoreServices } from './scores.ts';
import type { ScreenServices } from './screens.ts';
import type { ScriptServices } from './scripts.ts';
import type { SpawnServices } from './spawn.ts';
import type { StanceServices } from './stance.ts';
import type { StealthServices } from './stealth.ts';
import type { VehicleServices } from './vehicles.ts';
import type { VitalServices } from './vitals.ts';
import type { VoiceServices } from './voice.ts';
import type { WalletServices } from './wallet.ts';

/**
 * A running mode's API to its world. Each group of services has its own file below this folder, which exports its
 * interface and a factory that takes the `ServiceContext`.
 */
export interface ModeServices extends RoundServices, ScriptServices {
  readonly chat: ChatServices;
  readonly actors: ActorServices;
  readonly roles: RoleServices;
  /**
   * Finds places and creates nobody. `nearest` and `spread` may answer nothing, so callers need a
   * fallback; `open` always answers a position.
   */
  readonly spawn: SpawnServices;
  /**
   * `finish` throws for a result that isn't one of the four known ones, before the world is
   * touched.
   */
  readonly match: MatchServices;
  /**
   * `respawn` also answers false for somebody who is already alive, not just when bringing them
   * back failed.
   */
  readonly players: PlayerServices;
  /**
   * These services run no timer: waits shrink only when the mode calls `update` with the seconds
   * that have passed.
   */
  readonly respawns: RespawnServices;
  readonly scores: ScoreServices;
  readonly health: HealthServices;
  readonly map: MapServices;
  readonly objects: ObjectServices;
  readonly combat: CombatServices;
  readonly stealth: StealthServices;
  readonly factions: FactionServices;
  readonly rules: RuleServices;
  readonly clock: ClockServices;
  readonly doors: DoorServices;
  readonly pickups: PickupServices;
  readonly assemblies: AssemblyServices;
  readonly lighting: LightingServices;
  /**
   * `set` writes the character's input while `get` reads their stance, so don't count on reading
   * the new stance straight after setting it.
   */
  readonly stance: StanceServices;
  readonly voice: VoiceServices;
  readonly controls: ControlServices;
  readonly screens: ScreenServices;
  readonly items: ItemServices;
  readonly equipment: EquipmentServices;
  readonly gear: GearServices;
  readonly wallet: WalletServices;
  readonly inventory: InventoryServices;
  readonly death: DeathServices;
  readonly catalog: CatalogServices;
  readonly vitals: VitalServices;
  readonly vehicles: VehicleServices;
}
