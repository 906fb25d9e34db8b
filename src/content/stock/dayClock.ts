import { DAYLIGHT, type DaylightBlend, daylightAt } from './daylight.ts';

/** It is night when the lamp level is above this. */
export const NIGHT_LEVEL = 0.5;
const NOON = 12;

/** A world's time of day. While stopped, it stays at noon with the street lamps off. */
export class DayClock {
  running = false;
  /** In [0, 24). */
  hour = NOON;
  /** Street lamp level, 0 (off) to 1 (full); also the measure of darkness. */
  lampLevel = 0;
  readonly #blend: DaylightBlend = daylightAt(NOON);

  get isNight(): boolean {
    return this.lampLevel > NIGHT_LEVEL;
  }

  start(hour: number): void {
    this.running = true;
    this.hour = hour;
    this.level();
  }

  stop(): void {
    this.running = false;
    this.hour = NOON;
    this.lampLevel = 0;
  }

  /** Advances a running clock by `dt` real seconds. */
  update(dt: number): void {
    if (!this.running) return;
    this.hour = (this.hour + (dt * 24) / (DAYLIGHT.dayMinutes * 60)) % 24;
    this.level();
  }

  /** Recomputes the lamp level; call it after setting `hour` directly. */
  level(): void {
    const { from, to, share } = daylightAt(this.hour, this.#blend);
    this.lampLevel = from.lamps + (to.lamps - from.lamps) * share;
  }

  clockText(): string {
    return clockText(this.hour);
  }
}

/** Formats an hour as "8:05 PM". */
export function clockText(hour: number): string {
  const hours = Math.floor(hour);
  const minutes = Math.floor((hour - hours) * 60);
  return `${((hours + 11) % 12) + 1}:${String(minutes).padStart(2, '0')} ${hours < 12 ? 'AM' : 'PM'}`;
}
