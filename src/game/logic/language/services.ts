// The runtime's services, as blocks see them. They check their arguments, which may be any logic value.
import type { ScriptData, ScriptValue } from '#core/scriptValue.ts';
import type {
  CharacterReference,
  GroupReference,
  ObjectReference,
  PlayerReference,
  Position,
  TeamReference,
  ZoneReference,
} from './values.ts';

/** What an event carries, with the additions of enclosing slots. */
export type StackContext = Readonly<ScriptData>;
export type Displayed = string | number | boolean | undefined;
export type SpawnKind = 'character' | 'object' | 'vehicle';
export type EquipmentMethod = 'give' | 'take' | 'role';
export type Relation = 'ally' | 'neutral' | 'hostile';
export type HudMode = 'overlay' | 'cursor' | 'hidden';

/** Yielded to pause a stack. */
export interface WaitToken {
  readonly seconds: number;
}

export interface Places {
  point(name: string): Position;
  zone(name: string): ZoneReference;
  position(value: unknown): Position;
  contents(zone: unknown): CharacterReference[];
}

export interface Actions {
  spawn(kind: SpawnKind, name: unknown, at: unknown): CharacterReference | ObjectReference;
  /** Throws for a player who can't respawn yet, except in a loop. */
  respawn(player: unknown, at: unknown, isInLoop?: boolean): void;
  setHealth(character: unknown, points: number): void;
  heal(character: unknown, points: number): void;
  protect(character: unknown, isProtected: boolean): void;
  damage(character: unknown, amount: number, attacker: unknown): void;
  teleport(character: unknown, at: unknown): void;
  equipment(method: EquipmentMethod, character: unknown, item: unknown): void;
  characters(): CharacterReference[];
  /** Throws for what is already gone, except in a loop. */
  remove(value: unknown, isInLoop?: boolean): void;
  /** False for nothing, and for a player, character, object or vehicle that is gone. */
  exists(value: unknown): boolean;
}

export interface Groups {
  create(name: string): GroupReference;
  add(group: unknown, member: unknown): void;
  remove(group: unknown, member: unknown): void;
  contains(group: unknown, member: unknown): boolean;
  members(group: unknown): unknown[];
  of(member: unknown): GroupReference[];
  all(): GroupReference[];
  relate(left: unknown, right: unknown, relation: Relation): void;
  relationship(left: unknown, right: unknown): Relation;
}

export interface Announcements {
  announce(text: unknown, audience: unknown): void;
  choose(title: unknown, name: unknown, values: unknown, audience: unknown): void;
}

export interface TeamServices {
  createTeam(declaration: string, name: string): void;
  team(declaration: string | undefined): TeamReference;
  teamOf(character: unknown): TeamReference | undefined;
  assignTeam(character: unknown, team: unknown): void;
  setRelationship(left: TeamReference, right: TeamReference, relation: Relation): void;
}

export interface VariableServices {
  give(variable: unknown, subject: unknown): void;
  read(variable: unknown, subject: unknown): ScriptValue;
  write(variable: unknown, subject: unknown, value: unknown): void;
}

export interface HudServices {
  /** `scope` is "all", or "player" for the event's player. */
  setHud(hud: unknown, mode: HudMode, scope: unknown, context: StackContext): void;
  setHudAudience(hud: unknown, mode: HudMode, audience: unknown): void;
  canView(audience: unknown, viewer: unknown): boolean;
}

export interface RuntimeServices extends TeamServices, VariableServices, HudServices {
  readonly actions: Actions;
  readonly places: Places;
  readonly groups: Groups;
  readonly presentation: Announcements;
  isPlayer(character: unknown): boolean;
  playerOf(character: unknown): PlayerReference | undefined;
  characterOf(player: unknown): CharacterReference | undefined;
  healthOf(character: unknown): number | undefined;
  /** Runs the receiving stacks at once. They inherit the player and character of `context`. */
  signal(name: string, data: unknown, context: StackContext): void;
  createGroup(declaration: string, name: string): void;
  group(declaration: string | undefined): GroupReference;
  setting(declaration: unknown): ScriptValue;
  /** Restarts a running timer of that name. */
  startTimer(name: string, seconds: number): void;
  cancelTimer(name: string): void;
  /** 0 for a timer that isn't running. */
  timerRemaining(name: string): number;
  /** A wait of 0 seconds or less lasts one step. */
  wait(seconds: number): WaitToken;
  random(): number;
  display(value: unknown): Displayed;
}
