import type { ChatServices } from '#game/world/chat/chatServices.ts';
import type { ActorServices } from './characters/actors.ts';
import type { CombatServices } from './characters/combat.ts';
import type { DeathServices } from './characters/death.ts';
import type { EquipmentServices } from './characters/equipment.ts';
import type { GearServices } from './characters/gear.ts';
import type { HealthServices } from './characters/health.ts';
import type { InventoryServices } from './characters/inventory.ts';
import type { ItemServices } from './characters/items.ts';
import type { RoleServices } from './characters/roles.ts';
import type { SpawnServices } from './characters/spawn.ts';
import type { StanceServices } from './characters/stance.ts';
import type { StealthServices } from './characters/stealth.ts';
import type { VitalServices } from './characters/vitals.ts';
import type { ControlServices } from './interface/controls.ts';
import type { ScreenServices } from './interface/screens.ts';
import type { VoiceServices } from './interface/voice.ts';
import type { NpcServices } from './npcs/npcServices.ts';
import type { ClockServices } from './round/clock.ts';
import type { FactionServices } from './round/factions.ts';
import type { MatchServices } from './round/match.ts';
import type { PlayerServices } from './round/players.ts';
import type { RespawnServices } from './round/respawns.ts';
import type { RoundServices } from './round/round.ts';
import type { RuleServices } from './round/rules.ts';
import type { ScoreServices } from './round/scores.ts';
import type { ScriptServices } from './round/scripts.ts';
import type { WalletServices } from './round/wallet.ts';
import type { SandboxServices } from './sandbox/sandbox.ts';
import type { AssemblyServices } from './world/assemblies.ts';
import type { CatalogServices } from './world/catalog.ts';
import type { DoorServices } from './world/doors.ts';
import type { LightingServices } from './world/lighting.ts';
import type { MapServices } from './world/map.ts';
import type { ObjectServices } from './world/objects.ts';
import type { PickupServices } from './world/pickups.ts';
import type { VehicleServices } from './world/vehicles.ts';

/**
 * A running mode's API to its world. Each group of services has its own file below this folder, which exports its
 * interface and a factory that takes the `ServiceContext`.
 */
export interface ModeServices extends RoundServices, ScriptServices {
  readonly sandbox: SandboxServices;
  readonly chat: ChatServices;
  readonly actors: ActorServices;
  readonly npc: NpcServices;
  readonly roles: RoleServices;
  readonly spawn: SpawnServices;
  readonly match: MatchServices;
  readonly players: PlayerServices;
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
