import { assert } from '#core/checks.ts';
import type { LogicRuntimeHost, TimerGroup } from './host.ts';

/** The limits of a host's timer group. */
const GROUP_CAPACITY = 256;
const MAX_SECONDS = 86_400;
/** Stops stacks that multiply while they wait. */
const MAX_TIMERS = 4096;

interface Pooled {
  readonly timers: TimerGroup;
  running: number;
}

/** Timers under any name, spread over as many of the host's groups as they need. */
export class TimerPool implements TimerGroup {
  readonly #host: Pick<LogicRuntimeHost, 'createTimers'>;
  readonly #groups: Pooled[] = [];
  readonly #running = new Map<string, { readonly group: Pooled; readonly key: string }>();
  #started = 0;

  constructor(host: Pick<LogicRuntimeHost, 'createTimers'>) {
    this.#host = host;
  }

  after(name: string, seconds: number, callback: () => void): void {
    assert(seconds <= MAX_SECONDS, 'Choose a time of at most 86400 seconds.');
    this.cancel(name);
    assert(this.#running.size < MAX_TIMERS, 'Too many timers and waiting stacks are running at once.');
    const group = this.#groups.find(({ running }) => running < GROUP_CAPACITY) ?? this.#addGroup();
    const key = `t${++this.#started}`;
    group.timers.after(key, Math.max(0, seconds), () => {
      this.cancel(name);
      callback();
    });
    group.running++;
    this.#running.set(name, { group, key });
  }

  cancel(name: string): void {
    const timer = this.#running.get(name);
    if (!timer) return;
    this.#running.delete(name);
    timer.group.running--;
    timer.group.timers.cancel(timer.key);
  }

  remaining(name: string): number | undefined {
    const timer = this.#running.get(name);
    return timer?.group.timers.remaining(timer.key);
  }

  #addGroup(): Pooled {
    const group = { timers: this.#host.createTimers(`logic-${this.#groups.length + 1}`), running: 0 };
    this.#groups.push(group);
    return group;
  }
}
