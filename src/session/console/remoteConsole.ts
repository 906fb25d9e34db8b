import type { PasswordLogin } from '#core/passwordLogin.ts';
import { RateLimit } from '#core/rateLimit.ts';
import { type ConsoleWorld, consoleContext } from './consoleContext.ts';
import type { ConsoleParticipant } from './consoleGame.ts';
import { type ConsoleHost, completeHost } from './consoleHost.ts';
import type { ConsoleRegistry, ConsoleResult } from './consoleRegistry.ts';

/** Token bucket rate limit per player: burst capacity and refill rate. Each line is followed by a `list` request. */
const BUCKET_CAPACITY = 16;
const REFILL_PER_SECOND = 6;

interface RemoteConsoleOptions {
  readonly registry: ConsoleRegistry;
  /** For administrators. */
  readonly login: Pick<PasswordLogin, 'enabled' | 'check'>;
  /** The player's network address. */
  readonly address: string;
  readonly participant: ConsoleParticipant;
  readonly version: string;
  /** The server's console operations; `auth` and `logout` are added here. */
  readonly host: Partial<ConsoleHost>;
  /** Clock in milliseconds. */
  readonly now?: () => number;
}

/** Server-side console session of one remote player, with "player" permission until they log in as administrator. */
export class RemoteConsole {
  readonly #options: RemoteConsoleOptions;
  readonly #tokenBucket = new RateLimit(BUCKET_CAPACITY, REFILL_PER_SECOND);
  readonly #now: () => number;
  #isAdministrator = false;

  constructor(options: RemoteConsoleOptions) {
    this.#options = options;
    this.#now = options.now ?? (() => performance.now());
  }

  /** Runs a line sent by the player, or lists the commands. Never throws. */
  handleRequest(
    { action, line }: { readonly action: unknown; readonly line: unknown },
    world: ConsoleWorld,
  ): ConsoleResult {
    if (!this.#tokenBucket.take(this.#now()))
      return { ok: false, lines: ['Too many commands. Wait a moment.'] };
    const { registry, participant, version, host } = this.#options;
    const context = consoleContext(world, {
      participant,
      version,
      remote: true,
      permission: this.#isAdministrator ? 'admin' : 'player',
      host: {
        ...completeHost(host),
        auth: (password) => this.#logIn(password),
        logout: () => this.#logOut(),
      },
    });
    if (action === 'list') return { ok: true, lines: [], commands: registry.list(context) };
    return registry.execute(line, context, { mode: world.mode });
  }

  #logIn(password: string): string {
    const { login, address } = this.#options;
    if (!login.enabled) throw new Error('Administrator login is off on this server');
    login.check(address, password);
    this.#isAdministrator = true;
    return 'You are an administrator now';
  }

  #logOut(): string {
    this.#isAdministrator = false;
    return 'You are no longer an administrator';
  }
}
