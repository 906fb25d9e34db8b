import type { ConsoleGame, ConsoleParticipant } from './consoleGame.ts';
import { type ConsoleHost, completeHost } from './consoleHost.ts';
import type { Permission } from './permission.ts';

/** The caller, their permission and the game in which a console line runs. */
export interface ConsoleContext {
  /** Undefined outside a round. */
  readonly game: ConsoleGame | undefined;
  readonly participant: ConsoleParticipant | undefined;
  /** An unknown value counts as the lowest permission. */
  readonly permission: Permission;
  readonly version: string;
  /** The line came from a remote player. */
  readonly remote: boolean;
  readonly modeId: string | undefined;
  readonly mapId: string;
  /** Incremented every round. */
  readonly round: number;
  readonly players: readonly Pick<ConsoleParticipant, 'id' | 'name' | 'alive'>[];
  /** Those who are gone, and may come back. */
  readonly absent: readonly Pick<ConsoleParticipant, 'id' | 'name'>[];
  /** Installed packages, as `id@version`. */
  readonly packages: readonly string[];
  readonly host: ConsoleHost;
}

/** Further lines of a command's output are dropped. */
export const MAX_OUTPUT_LINES = 60;

/** Context passed to a command handler. */
export interface HandlerContext extends Omit<ConsoleContext, 'host'> {
  /** Only passed to built-in commands. */
  readonly host?: ConsoleHost;
  /** Prints a line of output. */
  reply(value: unknown): void;
}

export interface ConsoleWorld {
  /** A locally simulated mode exposes its services as `game`; a remote server's mode has none on the client. */
  readonly mode?: object | undefined;
  readonly modeId?: string | undefined;
  readonly map: { readonly def: { readonly id: string } };
  readonly replication: { readonly round: number };
  readonly participants: readonly ConsoleParticipant[];
  /** Players who are gone, and may come back. */
  readonly absent?: Iterable<ConsoleParticipant>;
  /** The local player. */
  readonly viewer?: ConsoleParticipant | undefined;
  readonly packages?: object | undefined;
}

interface InstalledPackages {
  readonly packages?: ReadonlyMap<string, { readonly id: string; readonly version: string }>;
  readonly failed?: ReadonlySet<string>;
}

export interface ContextOptions {
  readonly participant?: ConsoleParticipant | undefined;
  /** Defaults to "developer" locally and "player" for remote callers. */
  readonly permission?: Permission;
  readonly version?: string;
  readonly remote?: boolean;
  readonly host?: Partial<ConsoleHost>;
}

/** Builds the context for one console line from the world's current state. */
export function consoleContext(world: ConsoleWorld, options: ContextOptions = {}): ConsoleContext {
  const { remote = false, version = 'Development', host } = options;
  // A remote caller must never default to the local player.
  const { participant = remote ? undefined : world.viewer } = options;
  const { packages = new Map(), failed } = (world.packages ?? {}) as InstalledPackages;
  return {
    game: (world.mode as { game?: ConsoleGame } | undefined)?.game,
    participant,
    permission: options.permission ?? (remote ? 'player' : 'developer'),
    version,
    remote,
    modeId: world.modeId,
    mapId: world.map.def.id,
    round: world.replication.round,
    players: world.participants.map(({ id, name, alive }) => ({ id, name, alive })),
    absent: Array.from(world.absent ?? [], ({ id, name }) => ({ id, name })),
    packages: [...packages.values()]
      .filter(({ id }) => !failed?.has(id))
      .map(({ id, version }) => `${id}@${version}`),
    host: completeHost(host),
  };
}
