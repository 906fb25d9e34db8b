// The subset of the mode services that the built-in console commands use.
import type { Vector3Like } from '#core/vector.ts';

export interface ConsoleActor {
  readonly alive: boolean;
  readonly team: string | undefined;
}

export interface ConsoleParticipant {
  readonly id: number;
  readonly name: string;
  readonly alive: boolean;
  readonly character?: ConsoleActor | undefined;
}

interface Listed {
  readonly id: string;
  readonly label: string;
}

/** Services throw on failure. An actor is a character or a handle to one. */
export interface ConsoleGame {
  readonly playing: boolean;
  readonly map: { readonly spawnPoints: readonly object[]; readonly objectiveSites: readonly object[] };
  readonly catalog: { list(kind: string): readonly Listed[] };
  readonly items: { get(id: string): { readonly kind?: unknown } };
  readonly gear: { allowed(actor: object, itemId: string, context: object): boolean };
  readonly equipment: {
    /** Returns false if there is no room. */
    give(actor: object, itemId: string): boolean;
    carry(actor: object, itemId: string, count: number, options: { readonly drop: boolean }): unknown;
  };
  readonly actors: {
    all(options: { readonly alive: boolean }): readonly ConsoleActor[];
    inspect(actor: object): { readonly position: Vector3Like };
    eye(actor: object): Vector3Like;
    /** Unit vector. */
    direction(actor: object): Vector3Like;
    place(actor: object, at: Vector3Like): unknown;
    remove(actor: object): unknown;
  };
  readonly combat: { lineOfSight(from: Vector3Like, to: Vector3Like): boolean };
  readonly spawn: { nearest(at: Vector3Like, radius: number): Vector3Like | null | undefined };
  readonly npc: {
    spawn(options: {
      readonly role: string;
      readonly at: Vector3Like;
      readonly team: string | undefined;
    }): object;
  };
  readonly vehicles: {
    create(type: string, options: { readonly at: Vector3Like; readonly team: string | undefined }): object;
    remove(vehicle: object): unknown;
  };
  readonly sandbox: {
    list(): readonly Listed[];
    create(entryId: string, at: Vector3Like, options: { readonly participant: ConsoleParticipant }): unknown;
    remove(kind: string, entity: unknown): unknown;
  };
}
