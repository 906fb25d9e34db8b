// The subset of the mode services that the built-in console commands use.

export interface Point {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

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
    inspect(actor: object): { readonly position: Point };
    eye(actor: object): Point;
    /** Unit vector. */
    direction(actor: object): Point;
    place(actor: object, at: Point): unknown;
    remove(actor: object): unknown;
  };
  readonly combat: { lineOfSight(from: Point, to: Point): boolean };
  readonly spawn: { nearest(at: Point, radius: number): Point | null | undefined };
  readonly npc: {
    spawn(options: { readonly role: string; readonly at: Point; readonly team: string | undefined }): object;
  };
  readonly vehicles: {
    create(type: string, options: { readonly at: Point; readonly team: string | undefined }): object;
    remove(vehicle: object): unknown;
  };
  readonly sandbox: {
    list(): readonly Listed[];
    create(entryId: string, at: Point, options: { readonly participant: ConsoleParticipant }): unknown;
    remove(kind: string, entity: unknown): unknown;
  };
}
