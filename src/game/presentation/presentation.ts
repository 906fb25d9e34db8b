import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { BoatType } from '#content/stock/boats.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import type { VehicleNodes } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type {
  BurstOptions,
  CharacterModel,
  CharacterVisuals,
} from '#simulation/characters/characterWorld.ts';
import type { DoorVisuals } from '#simulation/doors/doorWorld.ts';
import type { PickupVisuals } from '#simulation/inventory/pickups/pickupWorld.ts';
import type { ObjectVisuals } from '#simulation/objects/objectWorld.ts';
import type { PropMesh } from '#simulation/physics/physicsWorld.ts';
import type { HasEvents, HasGuard } from '#simulation/world.ts';
import type { UIViews } from '../ui/uiViews.ts';

/** Short-lived sights: sparks, splashes, tracers, fire. */
export interface Effects {
  /** The ground that particles fall on. */
  floor?: (x: number, z: number) => number;
  /** Throws particles of a kind: how many, how far apart (m/s) and how fast upward (m/s). */
  burst(at: V, kind: string, count: number, spread: number, up: number, options?: BurstOptions): void;
  /** A muzzle flash, which further pellets lack, a tracer, and what the surface throws up. */
  shot(from: V, to: V, impact: string | undefined, isFurther?: boolean): void;
  explosion(at: V, radius: number): void;
  update(dt: number): void;
  /** Ends all that is still to be seen. */
  clear(): void;
}

/** Tells who draws elsewhere what they would see: the name of the call, and its arguments. */
export interface EffectEvents {
  effect: { readonly kind: 'burst' | 'shot' | 'explosion'; readonly args: readonly unknown[] };
}

export type VehicleModel = VehicleNodes<Object3D>;

export interface BoatModel {
  readonly group: Object3D;
  /** For each seat, what is hidden from who sits in it. */
  readonly seatMeshes: readonly (readonly Object3D[])[];
}

/** A list of things to put into the world, on the player's screen. */
export interface SpawnMenu {
  readonly options: object;
  readonly open: boolean;
  show(): void;
  hide(): void;
  dispose(): void;
}

/**
 * What the world shows, and how: it never makes a mesh, a light or a particle itself. The same simulation runs drawn in
 * a window and undrawn on a server. Colours are 0xRRGGBB.
 */
export interface Presentation extends Partial<CharacterVisuals & DoorVisuals & ObjectVisuals> {
  readonly headless: boolean;
  /** Everything that has a place in the world hangs on it. */
  readonly root: Object3D;
  /** How panels of packages are shown; missing where there is no page. */
  readonly views?: UIViews;
  /** An empty node. */
  node(): Object3D;
  character(shirt: number, gear: readonly string[], modelId: string, body: BodyDefinition): CharacterModel;
  vehicle(kind: StockVehicleKind, color: number): VehicleModel;
  boat(type: BoatType, colors: { readonly wood: number; readonly trim: number }): BoatModel;
  pickup: PickupVisuals['pickup'];
  refreshPickup: PickupVisuals['refreshPickup'];
  /** Something that flies: a rock, a grenade, a shell. */
  projectile(kind: string): Object3D;
  /** What a tool shows of what it would do. */
  sandboxVisuals(): { preview: Object3D; beam: Object3D; destinationBeam: Object3D };
  propMesh(type: string, def: PropDefinition, limit: number): PropMesh;
  effects(world: HasEvents<EffectEvents> & HasGuard): Effects;
  spawnMenu(mode: object): SpawnMenu;
  /** Burns a vehicle out. */
  wreck(vehicle: object): void;
  /** Takes over a world whose map stands, before anybody lives in it. */
  init?(world: object): void;
  /** Draws the world as it is now. */
  update(world: object, dt: number): void;
  dispose(): void;
}
