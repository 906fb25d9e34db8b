import { DAYLIGHT, type DaylightBlend, daylightAt } from './daylight.ts';

/** A lamp level above this is night. */
const NIGHT_LEVEL = 0.5;
const NOON = 12;

/** The hour of a world. Stopped, it stands at noon with the street lamps off. */
export class DayClock {
  running = false;
  /** 0 up to, but not including, 24. */
  hour = NOON;
  /** The street lamps, 0 off to 1 full: how dark it is. */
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

  /** Moves a running clock on by `dt` real seconds. */
  update(dt: number): void {
    if (!this.running) return;
    this.hour = (this.hour + (dt * 24) / (DAYLIGHT.dayMinutes * 60)) % 24;
    this.level();
  }

  /** Works out the lamp level; for who sets the hour from outside. */
  level(): void {
    const { from, to, share } = daylightAt(this.hour, this.#blend);
    this.lampLevel = from.lamps + (to.lamps - from.lamps) * share;
  }

  clockText(): string {
    return clockText(this.hour);
  }
}

/** An hour as people read it: "8:05 PM". */
export function clockText(hour: number): string {
  const hours = Math.floor(hour);
  const minutes = Math.floor((hour - hours) * 60);
  return `${((hours + 11) % 12) + 1}:${String(minutes).padStart(2, '0')} ${hours < 12 ? 'AM' : 'PM'}`;
}
