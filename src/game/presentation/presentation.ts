import type { BoatType } from '#content/stock/boats.ts';
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import type { VehicleNodes } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  BurstOptions,
  CharacterModels,
  CharacterVisuals,
} from '#simulation/characters/characterWorld.ts';
import type { CorpseVisuals } from '#simulation/corpses/corpseWorld.ts';
import type { DoorVisuals } from '#simulation/doors/doorWorld.ts';
import type { PickupVisuals } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { ObjectVisuals } from '#simulation/objects/state/objectWorld.ts';
import type { PropMesh } from '#simulation/physics/physicsWorld.ts';
import type { HasEvents, HasGuard } from '#simulation/world.ts';
import type { UIViews } from './uiViews.ts';

/** Transient visual effects: sparks, splashes, tracers, fire. */
export interface Effects {
  /** The ground height that particles land on. */
  floor?: (x: number, z: number) => number;
  /** Emits `count` particles of a kind, with a spread speed and an upward speed in m/s. */
  burst(at: V, kind: ParticleKind, count: number, spread: number, up: number, options?: BurstOptions): void;
  /** A muzzle flash (omitted for extra pellets), a tracer and an impact effect. */
  shot(from: V, to: V, impact: ParticleKind | undefined, isExtraPellet?: boolean): void;
  explosion(at: V, radius: number): void;
  update(dt: number): void;
  /** Removes all active effects. */
  clear(): void;
}

/** An `Effects` call forwarded to remote renderers: the method name and its arguments. */
export interface EffectEvents {
  /** Particles, for the players' screens. */
  effect: { readonly kind: 'burst' | 'shot' | 'explosion'; readonly args: readonly unknown[] };
}

export type VehicleModel = VehicleNodes<Object3D>;

export interface BoatModel {
  readonly group: Object3D;
  /** For each seat, the meshes hidden from its occupant. */
  readonly seatMeshes: readonly (readonly Object3D[])[];
}

/** The player's menu of spawnable content. */
export interface SpawnMenu {
  readonly options: object;
  readonly open: boolean;
  /** Opens the menu; with a category, on that category alone. */
  show(category?: string): void;
  hide(): void;
  dispose(): void;
}

/**
 * The world's interface to rendering: the world never creates a mesh, light or particle itself. The same simulation
 * runs rendered in a window and headless on a server. Colours are 0xRRGGBB.
 */
export interface Presentation
  extends CharacterModels,
    Partial<CharacterVisuals & CorpseVisuals & DoorVisuals & ObjectVisuals> {
  readonly headless: boolean;
  /** The root of the scene graph. */
  readonly root: Object3D;
  /** Renders package panels; undefined without a DOM. */
  readonly views?: UIViews;
  /** Creates an empty scene node. */
  node(): Object3D;
  vehicle(kind: StockVehicleKind, color: number): VehicleModel;
  boat(type: BoatType, colors: { readonly wood: number; readonly trim: number }): BoatModel;
  pickup: PickupVisuals['pickup'];
  refreshPickup: PickupVisuals['refreshPickup'];
  /** Creates a projectile's model: a rock, a grenade, a shell. */
  projectile(kind: string): Object3D;
  /** Creates the tool gun's placement preview and beams. */
  sandboxVisuals(): { preview: Object3D; beam: Object3D; destinationBeam: Object3D };
  propMesh(type: string, def: PropDefinition, limit: number): PropMesh;
  effects(world: HasEvents<EffectEvents> & HasGuard): Effects;
  spawnMenu(mode: object): SpawnMenu;
  /** Gives a vehicle its burnt-out look. */
  wreck(vehicle: object): void;
  /** Loads the models that characters are drawn with; called before the world is created. */
  loadCharacters?(onProgress?: (text: string) => void): Promise<void>;
  /** Called once the world's map is built, before any characters exist. */
  init?(world: object): void;
  /** Renders the world's current state. */
  update(world: object, dt: number): void;
  dispose(): void;
}
