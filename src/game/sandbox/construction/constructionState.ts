import type { Vector3Tuple } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { ConstructionAction, ConstructionSettings } from './constructionSettings.ts';
import type { UndoEntry } from './history.ts';
import type { ConstructionTarget, Pose } from './target.ts';

/** What the mode's `canBuild` hook is told about a target. */
export interface BuildTargetInfo {
  readonly kind: 'object' | 'prop';
  /** The owning participant's id. Whoever joins a prop of the map to their own things owns it until that joint is gone. */
  readonly owner: string | number | undefined;
  readonly label: string;
  readonly position: Vector3Tuple;
}

export interface PlacedTarget {
  readonly target: ConstructionTarget;
  /** The pose that undoing a move restores. */
  readonly before: Pose;
}

/** What the gravity tool holds. */
export interface HeldBody {
  readonly body: RigidBody;
  /** The vehicle or boat that the body belongs to. */
  readonly entity: Vehicle | Boat | undefined;
  /** The object or prop that the body belongs to. */
  readonly target: ConstructionTarget | undefined;
  /** At pick-up. */
  readonly before: Pose;
  /** At pick-up: where the target was, and then all that is joined to it. Empty for vehicles and boats. */
  readonly places: readonly PlacedTarget[];
  /** The orientation that the hold steers toward. */
  readonly rotation: Quaternion;
}

/** The preview of a fixed target's move; the pose is its destination. */
export interface StagedMove extends Pose {
  readonly target: ConstructionTarget;
  readonly size: Vector3Tuple;
  /** What hung on it when the preview began. */
  readonly load: readonly PlacedTarget[];
  /** Metres between the surface and the thing, for its load. */
  lift: number;
  /** As the player has turned it. A building piece stands upright, at the nearest quarter turn. */
  readonly turned: Quaternion;
  readonly before: Pose;
}

/** What the construction tools need from their tool gun. */
export interface ConstructionOwner {
  readonly world: World;
  readonly participant: Participant;
  /** The participant's character, while it is alive. */
  readonly character: Character | undefined;
  readonly creator: { allows(mode: string): boolean };
  readonly held: HeldBody | undefined;
  /** The hold distance from the eye, in metres. */
  readonly distance: number;
  release(): void;
  say(text: string): void;
  /** Whether any participant's tool gun holds the body, or what is welded to it. */
  isHeld(body: RigidBody | undefined): boolean;
  /** The mode's decision; undefined leaves it to the ownership rule. */
  canBuild(target: BuildTargetInfo, action: ConstructionAction): boolean | undefined;
}

/** One participant's construction state, shared by the function modules of this folder. */
export interface ConstructionState extends ConstructionSettings {
  readonly tool: ConstructionOwner;
  readonly world: World;
  readonly action: ConstructionAction;
  /** The first endpoint of a two-click action. */
  first: ConstructionTarget | undefined;
  move: StagedMove | undefined;
  jointCount(): number;
  /** One existence test for each physical joint that the participant made. */
  readonly joints: Set<() => boolean>;
  remember(entry: UndoEntry): void;
}
