// The state of vehicles, and what they need from their world. The `Vehicle` class implements `VehicleState` and calls
// the modules beside it, so they import this interface and never the class.
import type {
  MountedWeapon,
  SeatDefinition,
  VehicleSpec,
} from '#content/definitions/vehicles/vehicleSchema.ts';
import type { BoatType } from '#content/stock/boats.ts';
import type { VehicleNodes } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import type { Events } from '#core/events.ts';
import type { V } from '#core/vector.ts';
import type { Material, Object3D } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { CharacterWorld } from '../../characters/characterWorld.ts';
import type { DeckSpot, RideableVehicle } from '../../characters/rideables.ts';
import type { CombatWorld } from '../../combat/combatWorld.ts';
import type { Explosion } from '../../combat/ordnance/explode.ts';
import type { ControlledWorld } from '../../controls/vehicleSelection.ts';
import type { Physics } from '../../physics/physics.ts';
import type { Actor, HasMap, HasMode, HasRandom, HasRays, HasTime, ModeScripts } from '../../world.ts';
import type { VehicleRegistry } from '../registry/vehicleRegistry.ts';

export interface VehicleEvents {
  /** A seat weapon fired. `rate` is the playback rate of the gunshot sound. */
  vehicleShot: {
    readonly pos: V;
    readonly rate: number;
    readonly volume: number;
    /** Undefined on a client that can't see the gunner. */
    readonly character: CharacterState | undefined;
  };
}

export interface Attacker extends Actor {
  readonly team?: string;
  readonly participant?: { readonly id?: number } | undefined;
}

/** 0xRRGGBB. */
export interface BoatColors {
  readonly wood: number;
  readonly trim: number;
}

export interface VehicleWorld
  extends HasMap,
    HasTime,
    HasRandom,
    HasRays,
    HasMode<ModeScripts>,
    ControlledWorld,
    Pick<
      CharacterWorld,
      | 'scene'
      | 'groundHeight'
      | 'landingHeight'
      | 'waveHeight'
      | 'pushOut'
      | 'pushCircle'
      | 'canOccupyHeight'
      | 'openSpot'
      | 'findLanding'
    >,
    Pick<CombatWorld, 'characters' | 'effects' | 'ordnance' | 'seenBy' | 'hitscan'> {
  readonly events: Events<VehicleEvents>;
  readonly friendlyFire: boolean;
  readonly vehicles: readonly VehicleState[];
  readonly boats: readonly object[];
  readonly vehicleDefinitions: Pick<VehicleRegistry, 'get' | 'instance'>;
  /** Without it, vehicles and boats move kinematically. */
  readonly physics?: Pick<Physics, 'driveVehicle' | 'dynamicVehicles' | 'rayProp'> | undefined;
  readonly presentation: {
    readonly headless: boolean;
    vehicle(kind: StockVehicleKind, color: number): VehicleNodes<Object3D>;
    boat(
      type: BoatType,
      colors: BoatColors,
    ): { readonly group: Object3D; readonly seatMeshes: readonly (readonly Object3D[])[] };
    wreck(vehicle: VehicleState): void;
  };
  explode(pos: V, explosion: Explosion): void;
  onVehicleDestroyed(vehicle: VehicleState, attacker: Attacker | undefined): void;
}

export interface SeatWeapon {
  readonly id: string;
  readonly def: MountedWeapon;
  /** Rounds left; Infinity for an unlimited magazine. */
  ammo: number;
  /** Seconds until the next shot, and until the reload ends. */
  cooldown: number;
  reloadT: number;
  /** For alternating muzzles: whether the last shot left the left one. */
  side: boolean;
}

export interface VehicleSeat {
  readonly def: SeatDefinition;
  readonly index: number;
  occupant: CharacterState | undefined;
  readonly weapons: readonly SeatWeapon[];
}

/** The scene nodes of a vehicle or boat. */
export interface HullModel extends VehicleNodes<Object3D> {
  /** Whether the geometry belongs to a template, and must outlive this model. */
  readonly sharedGeometry: boolean;
  readonly ownedMaterials: Set<Material>;
}

export interface VehicleState<Spec extends VehicleSpec = VehicleSpec> extends RideableVehicle, HullModel {
  readonly world: VehicleWorld;
  readonly def: Spec;
  readonly team: string;
  readonly sandboxOwner: number | undefined;
  readonly seats: readonly VehicleSeat[];
  heading: number;
  pitch: number;
  roll: number;
  health: number;
  alive: boolean;
  readonly removed: boolean;
  wreckT: number;
  lastAttacker: Attacker | undefined;
  /** The name of what that attacker used. */
  lastWeapon: string | undefined;
  sinceHurt: number;

  freeSeat(from?: number): VehicleSeat | undefined;
  seatOf(character: Actor): VehicleSeat | undefined;
  admits(character: CharacterState): boolean;
  forward(out: V): V;
  altitude(): number;
  clearance(): number;
  deckSpot(): DeckSpot | undefined;
  canFire(seat: VehicleSeat, weapon: SeatWeapon): boolean;
  muzzle(weapon: SeatWeapon, out: V): V;
  fireDirection(seat: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V;
  fire(seat: VehicleSeat, weapon: SeatWeapon): void;
  damage(amount: number, kind?: string, attacker?: Attacker, weapon?: string): void;
  destroy(attacker?: Attacker): void;
  dispose(): void;
}
