import { CHAT_LIMITS } from './chatLimits.ts';
import type { SendResult } from './message/chatHandler.ts';
import { MAX_COOLDOWN_SECONDS } from './registry/messageType.ts';

/** A channel or message type with a per-sender cooldown. */
interface HasCooldown {
  readonly id: string;
  readonly cooldownSeconds: number;
}

interface SenderState {
  /** Times of the recently accepted messages, in seconds. */
  recent: number[];
  readonly onChannels: Map<string, number>;
  readonly ofTypes: Map<string, number>;
  /** Results by request id, replayed if a request is retried after a lost response. */
  readonly results: Map<string, SendResult>;
}

/**
 * Per-sender flood control: a sliding-window rate limit plus cooldowns per channel and message type. Also deduplicates
 * retried requests. (The remote console uses a token bucket instead.)
 */
export class ChatRateLimiter {
  /** In LRU order: the longest-idle sender comes first. */
  readonly #senders = new Map<string, SenderState>();

  /** Records a message and returns undefined, or returns the error text if the sender is rate-limited. */
  tryAccept(sender: string, channel: HasCooldown, type: HasCooldown, now: number): string | undefined {
    const log = this.#senders.get(sender) ?? emptyState();
    const recent = log.recent.filter((at) => now - at < CHAT_LIMITS.burstSeconds);
    if (recent.length >= CHAT_LIMITS.burst) return 'Slow down: too many messages';
    const wait = remainingCooldown(log.onChannels, channel, now) || remainingCooldown(log.ofTypes, type, now);
    if (wait > 0) return `Wait ${Math.ceil(wait)} s`;

    log.recent = [...recent, now];
    log.onChannels.set(channel.id, now);
    log.ofTypes.set(type.id, now);
    this.#senders.delete(sender);
    this.#senders.set(sender, log);
    this.#evictIdleSenders(now);
    return undefined;
  }

  /** The cached result of an earlier request with this id. */
  result(sender: string, request: string): SendResult | undefined {
    return this.#senders.get(sender)?.results.get(request);
  }

  remember(sender: string, request: string, result: SendResult): void {
    const results = this.#senders.get(sender)?.results;
    if (!results) return;
    results.set(request, result);
    const [oldest] = results.keys();
    if (results.size > CHAT_LIMITS.requests && oldest !== undefined) results.delete(oldest);
  }

  /** Bounds memory on a long-running server: drops senders whose cooldowns have all expired. */
  #evictIdleSenders(now: number): void {
    for (const [sender, { recent }] of this.#senders) {
      if (now - (recent.at(-1) ?? now) <= MAX_COOLDOWN_SECONDS) return;
      this.#senders.delete(sender);
    }
  }
}

const emptyState = (): SenderState => ({
  recent: [],
  onChannels: new Map(),
  ofTypes: new Map(),
  results: new Map(),
});

/** Remaining cooldown in seconds. */
const remainingCooldown = (
  last: ReadonlyMap<string, number>,
  { id, cooldownSeconds }: HasCooldown,
  now: number,
): number => Math.max(0, cooldownSeconds - (now - (last.get(id) ?? -Infinity)));
