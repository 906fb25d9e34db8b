/**
 * Operations that a host provides to the console: the game window for the local player, a server for remote players. A
 * host may implement only some. Return values are printed.
 */
export interface ConsoleHost {
  clear(): unknown;
  history(): unknown;
  restart(): unknown;
  pause(): unknown;
  noclip(): unknown;
  timescale(scale: number): unknown;
  fps(): unknown;
  perf(): unknown;
  netstats(): unknown;
  ai(): unknown;
  /** Must not store the password. */
  auth(password: string): unknown;
  logout(): unknown;
  kick(playerId: number, reason: string): unknown;
  ban(playerId: number, reason: string): unknown;
  unban(banId: number): unknown;
  bans(): readonly { readonly id: number; readonly name: string; readonly reason: string }[];
  say(message: string): unknown;
}

type Operation = (...args: readonly unknown[]) => unknown;

const OPERATIONS = [
  'clear',
  'history',
  'restart',
  'pause',
  'noclip',
  'timescale',
  'fps',
  'perf',
  'netstats',
  'ai',
  'auth',
  'logout',
  'kick',
  'ban',
  'unban',
  'bans',
  'say',
] as const satisfies readonly (keyof ConsoleHost)[];

/** Fills in a partial host: missing operations throw an "unavailable" error. */
export function completeHost(host: Partial<ConsoleHost> = {}): ConsoleHost {
  const operation = (name: keyof ConsoleHost): Operation => {
    const own = host[name] as Operation | undefined;
    if (typeof own === 'function') return (...args) => own.apply(host, args as unknown[]);
    return () => {
      throw new Error('This command is unavailable on this host');
    };
  };
  return Object.freeze(
    Object.fromEntries(OPERATIONS.map((name) => [name, operation(name)])),
  ) as unknown as ConsoleHost;
}
