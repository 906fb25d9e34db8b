import type { ConsoleGame, ConsoleParticipant } from './consoleGame.ts';
import { type ConsoleHost, completeHost } from './consoleHost.ts';
import type { Permission } from './permission.ts';

/** Who runs a line, with which right, and the game that they run it in. */
export interface ConsoleContext {
  /** Missing while no round runs. */
  readonly game: ConsoleGame | undefined;
  readonly participant: ConsoleParticipant | undefined;
  /** Whatever is none counts as the lowest one. */
  readonly permission: Permission;
  readonly version: string;
  /** The line came from a connected player. */
  readonly remote: boolean;
  readonly modeId: string | undefined;
  readonly mapId: string;
  /** Rises with every round. */
  readonly round: number;
  readonly players: readonly Pick<ConsoleParticipant, 'id' | 'name' | 'alive'>[];
  /** What is installed: ids and versions joined by an at sign. */
  readonly packages: readonly string[];
  readonly host: ConsoleHost;
}

/** What the handler of a command receives. */
export interface HandlerContext extends Omit<ConsoleContext, 'host'> {
  /** For the engine's own commands alone. */
  readonly host?: ConsoleHost;
  /** Shows a line. */
  reply(value: unknown): void;
}

export interface ConsoleWorld {
  /** A mode of this machine has its services in `game`; that of a server has none here. */
  readonly mode?: object | undefined;
  readonly modeId?: string | undefined;
  readonly map: { readonly def: { readonly id: string } };
  readonly replication: { readonly round: number };
  readonly participants: readonly ConsoleParticipant[];
  /** Who sits at this machine. */
  readonly viewer?: ConsoleParticipant | undefined;
  readonly packages?: object | undefined;
}

interface InstalledPackages {
  readonly packages?: ReadonlyMap<string, { readonly id: string; readonly version: string }>;
  readonly failed?: ReadonlySet<string>;
}

export interface ContextOptions {
  readonly participant?: ConsoleParticipant | undefined;
  /** Missing: all rights at this machine, and the lowest for those who are connected. */
  readonly permission?: Permission;
  readonly version?: string;
  readonly remote?: boolean;
  readonly host?: Partial<ConsoleHost>;
}

/** The context of a line that is run now. */
export function consoleContext(world: ConsoleWorld, options: ContextOptions = {}): ConsoleContext {
  const { remote = false, version = 'Development', host } = options;
  // Whoever is connected never speaks for whoever sits at this machine.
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
    packages: [...packages.values()]
      .filter(({ id }) => !failed?.has(id))
      .map(({ id, version }) => `${id}@${version}`),
    host: completeHost(host),
  };
}
