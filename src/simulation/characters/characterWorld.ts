import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { ProneStance } from '#content/stock/character.ts';
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { V, Vector3Like } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import type { Controls } from '../controls/controlDefinitions.ts';
import type { RagdollEnv, VisualRagdoll } from '../corpses/ragdoll.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type {
  Actor,
  HasEvents,
  HasMap,
  HasMode,
  HasRandom,
  HasRays,
  HasScene,
  HasTime,
  ModeScripts,
} from '../world.ts';
import type { DamageHooks, DamageRules, DamageWorld } from './damageWorld.ts';
import type { DeckSpot } from './rideables.ts';

export interface CharacterEvents {
  /** A character was permanently removed from the world. */
  actorRemoved: { readonly actor: Actor };
}

export interface CharacterHooks extends ModeScripts {
  /** The health fraction (0 to 1) above which health regenerates. Defaults to 0. */
  readonly regenAbove: number;
  /** The settings chosen by the round's host. */
  readonly settings: Readonly<Record<string, unknown>>;
}

/** Static character rules of the running mode's class. The server and its clients have the same class. */
export interface CharacterRules extends DamageRules {
  /** False disables going prone; individual numbers override the defaults. */
  readonly stances?: { readonly prone?: false | Partial<ProneStance> };
  /** False, or overrides of the default stamina policy. */
  readonly stamina?: unknown;
  readonly controls?: { readonly input?: string; readonly movement?: string };
  /** The cameras that players may use; the first is the default. */
  readonly views?: readonly string[];
}

/** The rendered model of a character. */
export interface CharacterModel {
  readonly group: Object3D;
  /** Shows an item in the hands, or empties them. */
  setHeld(model?: string, attachmentIds?: readonly string[], item?: object): void;
  dispose?(): void;
}

/** Presentation callbacks that only a rendered world has. */
export interface CharacterVisuals {
  /** Called when the character's outfit changes. */
  lookChanged(character: Actor): void;
  /** Poses the model for the next frame. */
  updateCharacter(character: Actor, dt: number): void;
  /** Creates a ragdoll under `parent`, starting from the model's current pose. */
  ragdoll(model: CharacterModel, parent: Object3D, env: RagdollEnv): VisualRagdoll;
}

export interface CharacterModels {
  /** @param variation seeds the face, hair and build of a stock model; 0, the default, gives it its usual ones */
  character(
    shirt: number,
    gear: readonly string[],
    modelId: string,
    body: BodyDefinition,
    variation?: number,
  ): CharacterModel;
}

export interface BurstOptions {
  readonly size?: number;
  readonly gravity?: number;
  /** Lifetime in seconds. */
  readonly life?: number;
}

/** The navigation grid and path service for one body type. */
export interface BodyNavigation {
  readonly nav: object;
  readonly paths: object;
}

/** How far from a point obstacles may push a body, in metres: one that overlaps them slides out over several steps. */
export interface PushLimit {
  readonly from: Vector3Like;
  readonly distance: number;
  /** The length of the step: vehicles that move push further. */
  readonly seconds: number;
}

/** What a character needs from its world. */
export interface CharacterWorld
  extends HasMap,
    HasTime,
    HasRandom,
    HasRays,
    HasEvents<CharacterEvents>,
    HasMode<CharacterHooks & DamageHooks>,
    HasScene<CharacterVisuals>,
    DamageWorld {
  readonly presentation: HasScene<CharacterVisuals>['presentation'] & CharacterModels;
  /** The class of the running mode. */
  readonly modeClass: CharacterRules | undefined;
  readonly packages: {
    readonly bodies: { get(id: string): BodyDefinition };
    readonly controls: Controls;
    readonly roles: {
      /** Throws if the role is unknown. */
      resolve(id: string): ResolvedRole;
      /** Like `resolve`, but also throws if the role refers to content that is not installed. */
      validateRole(id: string): ResolvedRole;
    };
  };
  /** The local participant that the game is rendered for. */
  readonly viewer: object | undefined;
  readonly effects: {
    /** Emits `count` particles of a kind; `spread` and `up` are speeds in m/s. */
    burst(at: V, kind: ParticleKind, count: number, spread: number, up: number, options?: BurstOptions): void;
  };

  readonly pickups: { drop(character: Actor, items: readonly ItemInstance[]): unknown };

  /** The highest surface at the point that can be stepped onto from the height `fromY`. */
  groundHeight(x: number, z: number, fromY?: number): number;
  /**
   * What carries a body that comes down from the height `fromY`: the ground, or the top of an obstacle that is at most
   * `topReach` metres higher.
   */
  landingHeight(x: number, z: number, fromY: number, topReach?: number): number;
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  /**
   * Depenetrates an upright body from all solids. The size defaults to a human's.
   */
  pushOut(pos: V, height?: number, radius?: number, step?: number, limit?: PushLimit): void;
  /** Depenetrates a vertical cylinder from static geometry, horizontally only. */
  pushCircle(pos: V, radius: number, y0: number, y1: number, limit?: PushLimit): void;
  /** Depenetrates a body in the air from vehicles, horizontally only. */
  pushOutOfVehicles(pos: V, limit?: PushLimit): void;
  /** Whether a body of this height fits at the character's position. */
  canOccupyHeight(character: Pick<Actor, 'pos' | 'radius'>, height: number): boolean;
  /** The boat and deck position that a character falling at the point lands on. */
  findLanding(point: V): DeckSpot | undefined;
  navigationFor(character: { readonly body: BodyDefinition }): BodyNavigation;
  /** The nearest open ground, or the point itself if there is none. */
  openSpot(x: number, z: number, y: number): Vector3Like;
}
