import { clamp } from '#core/math.ts';

/** One source's value for an action: true, or an axis value from −1 to 1. */
type Sample = true | number;

const sampleOf = (value: boolean | number): Sample => {
  if (value === true) return true;
  const amount = Number(value);
  return Number.isFinite(amount) ? clamp(amount, -1, 1) : 0;
};

/**
 * Actions from sources other than keyboard and mouse, such as touch controls. Each finger, stick or switch is a
 * separate source, and sources on one action add up.
 */
export class LogicalInput {
  readonly values = new Map<string, Map<string, Sample>>();
  /** Actions that became active since the last frame. */
  readonly edges = new Set<string>();

  key(profile: string, action: string): string {
    return `${profile}/${action}`;
  }

  set(profile: string, action: string, value: boolean | number, source = 'touch'): void {
    const key = this.key(profile, action);
    const before = this.value(profile, action);
    const sources = this.values.get(key) ?? new Map<string, Sample>();
    if (value === false || value === 0) sources.delete(source);
    else sources.set(source, sampleOf(value));
    if (sources.size > 0) this.values.set(key, sources);
    else this.values.delete(key);
    if (!before && this.value(profile, action)) this.edges.add(key);
  }

  /** Returns true, or a number from −1 to 1. */
  value(profile: string, action: string): Sample {
    const sources = this.values.get(this.key(profile, action));
    if (!sources) return 0;
    let sum = 0;
    for (const sample of sources.values()) {
      if (sample === true) return true;
      sum += sample;
    }
    return clamp(sum, -1, 1);
  }

  pressed(profile: string, action: string): boolean {
    return this.edges.has(this.key(profile, action));
  }

  /** Marks the press as handled; the action stays active. */
  consume(profile: string, action: string): void {
    this.edges.delete(this.key(profile, action));
  }

  endFrame(): void {
    this.edges.clear();
  }

  reset(): void {
    this.values.clear();
    this.edges.clear();
  }
}
