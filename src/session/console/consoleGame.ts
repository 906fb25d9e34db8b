// What the console knows of the running game: the services of its mode, as far as the engine's own commands use them.

export interface Point {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export interface ConsoleActor {
  readonly alive: boolean;
  readonly team: unknown;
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

/** Each service throws why it can't do what is asked. Actors are characters, or what stands for them. */
export interface ConsoleGame {
  readonly playing: boolean;
  readonly map: { readonly spawnPoints: readonly object[]; readonly objectiveSites: readonly object[] };
  readonly catalog: { list(kind: string): readonly Listed[] };
  readonly items: { get(id: string): { readonly kind?: unknown } };
  readonly gear: { allowed(actor: object, itemId: string, context: object): boolean };
  readonly equipment: {
    /** Whether it fitted. */
    give(actor: object, itemId: string): boolean;
    carry(actor: object, itemId: string, count: number, options: { readonly drop: boolean }): unknown;
  };
  readonly actors: {
    all(options: { readonly alive: boolean }): readonly ConsoleActor[];
    inspect(actor: object): { readonly position: Point };
    eye(actor: object): Point;
    /** Of length 1. */
    direction(actor: object): Point;
    place(actor: object, at: Point): unknown;
    remove(actor: object): unknown;
  };
  readonly combat: { lineOfSight(from: Point, to: Point): boolean };
  readonly spawn: { nearest(at: Point, radius: number): Point | null | undefined };
  readonly npc: {
    spawn(options: { readonly role: string; readonly at: Point; readonly team: unknown }): object;
  };
  readonly vehicles: {
    create(type: string, options: { readonly at: Point; readonly team: unknown }): object;
    remove(vehicle: object): unknown;
  };
  readonly sandbox: {
    list(): readonly Listed[];
    create(entryId: string, at: Point, options: { readonly participant: ConsoleParticipant }): unknown;
    remove(kind: string, thing: unknown): unknown;
  };
}
