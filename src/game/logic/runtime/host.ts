// What a runtime needs of the game, or of the Studio's test bench.
import type { Vector3Like } from '#core/vector.ts';
import type { Relation, SpawnKind } from '../language/services.ts';
import type { Zone } from '../language/zones.ts';

export interface HostPlayer {
  readonly name: string;
  readonly character?: HostCharacter | null | undefined;
}

export interface HostCharacter {
  readonly alive: boolean;
  readonly health: number;
  readonly name?: string;
  readonly isPlayer?: boolean;
  readonly participant?: object | null | undefined;
  readonly removed?: boolean;
}

export interface TimerGroup {
  /** Replaces a timer of the same name. */
  after(name: string, seconds: number, callback: () => void): void;
  cancel(name: string): unknown;
  remaining(name: string): number | undefined;
}

/** The operations of `EquipmentMethod`. The id is not blank. */
interface HostEquipment {
  give(actor: HostCharacter, id: string): void;
  take(actor: HostCharacter, id: string): void;
  role(actor: HostCharacter, id: string): void;
}

export interface HostGameplay {
  zones(): readonly Zone[];
  point(name: string): Vector3Like | undefined;
  /** The living ones. */
  characters(): readonly HostCharacter[];
  position(actor: HostCharacter): Vector3Like;
  hasObject(object: object, kind: SpawnKind): boolean;
  objectPosition(object: object, kind: SpawnKind): Vector3Like;
  spawn(kind: SpawnKind, name: string, position: Vector3Like): object;
  /** Returns false if the player can't respawn now. */
  respawn(player: HostPlayer, position: Vector3Like | undefined): boolean;
  setHealth(actor: HostCharacter, points: number): void;
  heal(actor: HostCharacter, points: number): void;
  protect(actor: HostCharacter, isProtected: boolean): void;
  damage(actor: HostCharacter, amount: number, attacker: HostCharacter | undefined): void;
  /** Moves a living character, out of its vehicle if necessary. */
  teleport(actor: HostCharacter, position: Vector3Like): void;
  readonly equipment: HostEquipment;
  remove(kind: SpawnKind, value: object): void;
}

export interface LogicProblem {
  /** The tab's name and id. */
  readonly script: string;
  readonly scriptId: string;
  /** The id of the block that failed. */
  readonly block: string;
  /** The event that started the stack. */
  readonly event: string;
  readonly message: string;
}

export interface LogicRuntimeHost {
  readonly gameplay: HostGameplay;
  /** The Server subject's values, which outlast the runtime. */
  readonly serverVariables?: Map<unknown, unknown>;
  /** The chosen launch settings, by id. */
  readonly settings?: unknown;
  players(): readonly HostPlayer[];
  random(): number;
  createTimers(label: string): TimerGroup;
  /** Returns the id under which the host knows the team. */
  createTeam(id: string, name: string): string;
  listTeams(): readonly string[];
  hasTeam(id: string): boolean;
  teamOf(character: HostCharacter): string | undefined;
  assignTeam(character: HostCharacter, team: string): void;
  setRelationship(left: string, right: string, relation: Relation): void;
  report?(problem: LogicProblem): void;
}

export type Dispatch = (event: string, payload?: Readonly<Record<string, unknown>>) => LogicProblem[];
