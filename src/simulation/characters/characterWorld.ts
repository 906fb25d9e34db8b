import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import type { ProneStance } from '#content/stock/character.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { CombatHooks, CombatRules, CombatWorld } from '../combat/combatWorld.ts';
import type { Controls } from '../controls/controlChecks.ts';
import type { ItemInstance } from '../inventory/item.ts';
import type { ResolvedRole } from '../npc/role.ts';
import type { Actor, HasEvents, HasMap, HasMode, HasRays, HasScene, HasTime, ModeScripts } from '../world.ts';
import type { BoatCraft } from './craft.ts';

export interface CharacterEvents {
  /** Somebody left the world for good. */
  actorRemoved: { readonly actor: Actor };
}

export interface CharacterHooks extends ModeScripts {
  /** 0 to 1: the share of full health above which health comes back by itself; 0 when missing. */
  readonly regenAbove: number;
  /** What the host of the round chose. */
  readonly settings: Readonly<Record<string, unknown>>;
}

/** What the class of the running mode settles for all characters. The server and its clients have the same class. */
export interface CharacterRules extends CombatRules {
  /** False forbids lying down; single numbers replace the stock ones. */
  readonly stances?: { readonly prone?: false | Partial<ProneStance> };
  /** False, or changes to the stock rules of stamina. */
  readonly stamina?: unknown;
  readonly controls?: { readonly input?: string; readonly movement?: string };
  /** The cameras that players may use, their first one first. */
  readonly views?: readonly string[];
}

/** Somebody's body as it is drawn. */
export interface CharacterModel {
  readonly group: Object3D;
  /** Puts an item into its hands, or empties them. */
  setHeld(model?: string, attachmentIds?: readonly string[], item?: object): void;
  dispose?(): void;
}

/** What only a drawn world does. */
export interface CharacterVisuals {
  /** The clothes changed. */
  lookChanged(character: Actor): void;
  /** Poses the model for the coming picture. */
  updateCharacter(character: Actor, dt: number): void;
}

export interface BurstOptions {
  readonly size?: number;
  readonly gravity?: number;
  /** Seconds. */
  readonly life?: number;
}

/** The routes for bodies of one kind. */
export interface BodyWays {
  readonly nav: object;
  readonly paths: object;
}

/** What a character asks of its world. */
export interface CharacterWorld
  extends HasMap,
    HasTime,
    HasRays,
    HasEvents<CharacterEvents>,
    HasMode<CharacterHooks & CombatHooks>,
    HasScene<CharacterVisuals>,
    CombatWorld {
  readonly presentation: HasScene<CharacterVisuals>['presentation'] & {
    character(shirt: number, gear: readonly string[], modelId: string, body: BodyDefinition): CharacterModel;
  };
  /** The class of the running mode. */
  readonly modeClass?: CharacterRules;
  /** Without packages everybody is human and moves like one. */
  readonly packages?: {
    readonly bodies: { get(id: string): BodyDefinition };
    readonly controls: Controls;
    readonly roles?: {
      /** Throws where there is no such role. */
      resolve?(id: string): ResolvedRole;
      /** The same, and where the role names something that nobody has installed. */
      validateRole?(id: string): ResolvedRole;
    };
  };
  /** Whom this machine draws the game for. */
  readonly viewer?: object;
  readonly effects: {
    /** Throws particles of a kind: how many, how far apart (m/s) and how fast upward (m/s). */
    burst(at: V, kind: string, count: number, spread: number, up: number, options?: BurstOptions): void;
  };

  /** Missing in worlds where nothing lies on the ground. */
  readonly pickups?: { drop(character: Actor, items: readonly ItemInstance[]): unknown };

  /** The highest surface at the point that somebody standing at the height `fromY` can step onto. */
  groundHeight(x: number, z: number, fromY?: number): number;
  /** The surface of the water; −Infinity where there is none. */
  waveHeight(x: number, z: number): number;
  /** Moves a standing body out of everything solid. Without a size it is a person's. */
  pushOut(pos: V, height?: number, radius?: number): void;
  /** Moves a round body between two heights out of what is fixed, over the ground alone. */
  pushCircle(pos: V, radius: number, y0: number, y1: number): void;
  /** Whether a body of that height has room where the character stands. Without it nobody is held down. */
  canOccupyHeight?(character: Pick<Actor, 'pos' | 'radius'>, height: number): boolean;
  /** The boat, and the place on its deck, onto which somebody at the point falls. */
  findLanding(point: V): { readonly boat: BoatCraft; readonly spot: V } | undefined;
  navigationFor(character: Actor): BodyWays;
  /** The nearest open ground, or the point itself where there is none. */
  openSpot(x: number, z: number, y: number): { readonly x: number; readonly y: number; readonly z: number };
}
