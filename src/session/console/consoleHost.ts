/**
 * What a host does for the console: the game's window for whoever sits at it, a server for those who are connected.
 * Each may lack some. What an operation answers is shown.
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
  /** Keeps the password nowhere. */
  auth(password: string): unknown;
  logout(): unknown;
  kick(playerId: number, reason: string): unknown;
  ban(playerId: number, reason: string): unknown;
  unban(banId: number): unknown;
  bans(): unknown;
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

/** A host that says so when it is asked for what the given one lacks. */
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
