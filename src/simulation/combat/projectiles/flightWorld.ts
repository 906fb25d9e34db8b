// What thrown projectiles and ordnance need from their world.
import type { Splash } from '#content/stock/items/itemDefinition.ts';
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { CharacterWorld } from '../../characters/characterWorld.ts';
import type { BodyRecord, TargetHit } from '../../physics/physicsState.ts';
import type { ShotBoat } from '../../rays/hitscan.ts';
import type { Actor, HasMode, HasRays, HasReplication, ModeOwnership, VehicleHull } from '../../world.ts';

export interface TargetVehicle extends VehicleHull {
  hitTest(point: V): boolean;
  damage(amount: number, kind: string, attacker?: Actor, weapon?: string): unknown;
}

export interface TargetBoat extends ShotBoat {
  damage(amount: number, at: V): unknown;
}

export interface FlightPhysics {
  rayProp(origin: V, direction: V, range: number, groups: number): TargetHit<BodyRecord> | undefined;
}

export interface FlightWorld
  extends HasRays,
    HasReplication,
    HasMode<ModeOwnership>,
    Pick<CharacterWorld, 'effects' | 'scene' | 'waveHeight'> {
  readonly presentation: { projectile(look: string): Object3D };
  readonly characters: readonly CharacterState[];
  readonly vehicles: readonly TargetVehicle[];
  readonly boats: readonly TargetBoat[];
  /** Absent if physics failed to start. */
  readonly physics?: FlightPhysics | undefined;
  /** The surface material of the platform or terrain containing the point, if any. */
  softAt(point: V): ParticleKind | undefined;
  explode(
    pos: V,
    explosion: Splash & {
      readonly owner?: Actor;
      readonly skipVehicle?: object;
      readonly weapon?: string | undefined;
    },
  ): void;
}
