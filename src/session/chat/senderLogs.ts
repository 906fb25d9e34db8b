import type { SendResult } from './chatHandler.ts';
import { CHAT_LIMITS } from './chatLimits.ts';
import { LONGEST_COOLDOWN } from './vocabulary/messageType.ts';

/** A channel or a type of message, on which a sender has to wait between two messages. */
interface Paced {
  readonly id: string;
  readonly cooldownSeconds: number;
}

interface SenderLog {
  /** When their last messages were accepted, in seconds. */
  recent: number[];
  readonly onChannels: Map<string, number>;
  readonly ofTypes: Map<string, number>;
  /** What became of requests, which may come again when their answer was lost. */
  readonly results: Map<string, SendResult>;
}

/** What everybody has written lately, so that nobody floods a chat, and what was sent twice counts once. */
export class SenderLogs {
  /** Whoever has been silent for longest comes first. */
  readonly #logs = new Map<string, SenderLog>();

  /** Counts a message of a sender, unless they have to wait: then it answers why. */
  admit(sender: string, channel: Paced, type: Paced, now: number): string | undefined {
    const log = this.#logs.get(sender) ?? emptyLog();
    const recent = log.recent.filter((at) => now - at < CHAT_LIMITS.burstSeconds);
    if (recent.length >= CHAT_LIMITS.burst) return 'Slow down: too many messages';
    const wait = timeLeft(log.onChannels, channel, now) || timeLeft(log.ofTypes, type, now);
    if (wait > 0) return `Wait ${Math.ceil(wait)} s`;

    log.recent = [...recent, now];
    log.onChannels.set(channel.id, now);
    log.ofTypes.set(type.id, now);
    this.#logs.delete(sender);
    this.#logs.set(sender, log);
    this.#forgetTheSilent(now);
    return undefined;
  }

  /** What became of a request that came before. */
  result(sender: string, request: string): SendResult | undefined {
    return this.#logs.get(sender)?.results.get(request);
  }

  remember(sender: string, request: string, result: SendResult): void {
    const results = this.#logs.get(sender)?.results;
    if (!results) return;
    results.set(request, result);
    const [oldest] = results.keys();
    if (results.size > CHAT_LIMITS.requests && oldest !== undefined) results.delete(oldest);
  }

  /** People come and go for as long as a server runs. */
  #forgetTheSilent(now: number): void {
    for (const [sender, { recent }] of this.#logs) {
      if (now - (recent.at(-1) ?? now) <= LONGEST_COOLDOWN) return;
      this.#logs.delete(sender);
    }
  }
}

const emptyLog = (): SenderLog => ({
  recent: [],
  onChannels: new Map(),
  ofTypes: new Map(),
  results: new Map(),
});

/** Seconds until the next message may come. */
const timeLeft = (last: ReadonlyMap<string, number>, { id, cooldownSeconds }: Paced, now: number): number =>
  Math.max(0, cooldownSeconds - (now - (last.get(id) ?? -Infinity)));
