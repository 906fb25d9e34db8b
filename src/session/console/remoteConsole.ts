import { RateLimit } from '#core/rateLimit.ts';
import type { AdministratorLogin } from './administratorLogin.ts';
import { type ConsoleWorld, consoleContext } from './consoleContext.ts';
import type { ConsoleParticipant } from './consoleGame.ts';
import { type ConsoleHost, completeHost } from './consoleHost.ts';
import type { ConsoleRegistry, ConsoleResult } from './consoleRegistry.ts';

/** Requests that a player may send at once, and a second from then on. A line is followed by a listing. */
const AT_ONCE = 16;
const PER_SECOND = 6;

export interface RemoteConsoleOptions {
  readonly registry: ConsoleRegistry;
  readonly login: AdministratorLogin;
  /** Where the player is connected from. */
  readonly address: string;
  readonly participant: ConsoleParticipant;
  readonly version: string;
  /** What the server does for its players' consoles; logging in and out is done here. */
  readonly host: Partial<ConsoleHost>;
  /** Milliseconds. */
  readonly now?: () => number;
}

/** The console of one connected player, who has the rights of a player until they log in as administrator. */
export class RemoteConsole {
  readonly #options: RemoteConsoleOptions;
  readonly #limit = new RateLimit(AT_ONCE, PER_SECOND);
  readonly #now: () => number;
  #isAdministrator = false;

  constructor(options: RemoteConsoleOptions) {
    this.#options = options;
    this.#now = options.now ?? (() => performance.now());
  }

  /** Runs a line that the player sent, or lists the commands; never throws. */
  answer(
    { action, line }: { readonly action: unknown; readonly line: unknown },
    world: ConsoleWorld,
  ): ConsoleResult {
    if (!this.#limit.take(this.#now())) return { ok: false, lines: ['Too many commands. Wait a moment.'] };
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
    login.check(address, password);
    this.#isAdministrator = true;
    return 'You are an administrator now';
  }

  #logOut(): string {
    this.#isAdministrator = false;
    return 'You are no administrator any more';
  }
}
