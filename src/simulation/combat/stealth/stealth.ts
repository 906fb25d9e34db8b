import { Disposal } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type {
  CharacterState,
  HeldItem,
  Perception,
  StealthMemoryEntry,
} from '../../characters/characterState.ts';
import { feetOf } from '../../inventory/feet.ts';
import { type ConcealmentVolume, ConcealmentVolumes, camouflage } from './concealment.ts';
import { detectionScore, eyeDistance } from './detectionScore.ts';
import { HeatGrid } from './heatGrid.ts';
import { noiseHeat, recordShot } from './noise.ts';
import { entryFor, lose, spot } from './sightings.ts';
import { type EffectiveStealth, resolveStealth } from './stealthSettings.ts';
import type { StealthWorld } from './stealthWorld.ts';

const DEFAULT_SCAN_SECONDS = 0.45;
/** Seconds between observations: above the first the target was out of sight, and the second caps the decay. */
const GAP = { continuous: 1, max: 2 };
const MIN_REACT_SECONDS = 0.01;

const feet = new V();

/**
 * Decides how quickly a visible target is spotted. Each observation adds the target's detection score to the
 * observer's exposure meter for it. Whether the target is visible at all is up to the caller.
 */
export class Stealth {
  readonly world: StealthWorld;
  readonly #heat = new HeatGrid();
  readonly #volumes = new ConcealmentVolumes();
  readonly #listeners = new Disposal();
  #overrides: unknown;
  #settings = resolveStealth(undefined);

  constructor(world: StealthWorld) {
    this.world = world;
    const { events } = world;
    this.#listeners.add(events.on('shot', ({ character, item }) => this.onShot(character, item)));
    this.#listeners.add(events.on('explosion', ({ pos }) => this.noise(pos, 'explosion')));
    this.#listeners.add(
      events.on('hurt', ({ character, attacker }) => {
        if (attacker && attacker !== character) this.noise(feetOf(character, feet), 'hurt');
      }),
    );
  }

  /** The stock settings under the running mode's overrides. */
  get settings(): EffectiveStealth {
    const overrides = this.world.modeClass?.stealth;
    if (overrides !== this.#overrides) {
      this.#settings = resolveStealth(overrides);
      this.#overrides = overrides;
    }
    return this.#settings;
  }
  get enabled(): boolean {
    return this.settings.enabled !== false;
  }

  addHeat(point: V | undefined, amount: number): void {
    if (point && amount > 0) this.#heat.add(point, amount, this.settings.heat, this.world.time);
  }
  onShot(shooter: CharacterState | undefined, gun?: HeldItem['def']): void {
    if (shooter)
      this.addHeat(feetOf(shooter, feet), recordShot(shooter, gun, this.settings.heat, this.world.time));
  }
  /** Adds the heat of a loud event, or `amount` instead. Returns the heat at the point. */
  noise(point: V, kind = 'shot', amount = noiseHeat(kind, this.settings.heat)): number {
    this.addHeat(point, amount);
    return this.heat(point);
  }
  heat(point: V): number {
    return this.#heat.at(point, this.settings.heat, this.world.time);
  }
  /** Whether targets at the point are spotted at once. */
  hot(point: V): boolean {
    return this.heat(point) >= this.settings.heat.threshold;
  }

  addVolume(volume: ConcealmentVolume): number {
    return this.#volumes.add(volume);
  }
  removeVolume(id: number): boolean {
    return this.#volumes.remove(id);
  }
  concealmentAt(point: V): number {
    return this.#volumes.at(point);
  }
  camo(target: CharacterState): number {
    return camouflage(target);
  }

  /** Whether the observer recently fired, was attacked or spotted a target. */
  alert({ lastShotAt, lastSpotAt, lastAttacker, sinceHurt }: CharacterState): boolean {
    const { alert } = this.settings;
    return (
      this.world.time - Math.max(lastShotAt, lastSpotAt) < alert || (!!lastAttacker && sinceHurt < alert)
    );
  }

  score(
    observer: CharacterState,
    target: CharacterState,
    options: { readonly profile?: Perception | undefined; readonly spotted?: boolean } = {},
  ): number {
    const { profile = observer.brain?.profile, spotted = this.isSpotted(observer, target) } = options;
    return detectionScore(this, observer, target, spotted, profile?.sight);
  }

  entry(observer: CharacterState, target: CharacterState): StealthMemoryEntry | undefined {
    return observer.stealthMemory?.get(target);
  }
  /** The meter, 0 to 1. */
  exposure(observer: CharacterState, target: CharacterState): number {
    return Math.min(1, this.entry(observer, target)?.m ?? 0);
  }
  /** Loses a target that has been out of sight for too long. */
  isSpotted(observer: CharacterState, target: CharacterState): boolean {
    const entry = this.entry(observer, target);
    if (!entry?.spotted) return false;
    if (this.world.time - entry.lastSeen <= this.settings.forgetAfter) return true;
    lose(this.world, observer, target, entry);
    return false;
  }
  spottedBy(target: CharacterState): CharacterState[] {
    return this.world.characters.filter(
      (observer) => observer !== target && this.isSpotted(observer, target),
    );
  }
  reveal(observer: CharacterState, target: CharacterState): void {
    spot(this.world, observer, target, entryFor(observer, target, this.world.time));
  }
  forget(observer: CharacterState, target: CharacterState): void {
    const entry = this.entry(observer, target);
    if (entry?.spotted) lose(this.world, observer, target, entry);
    observer.stealthMemory?.delete(target);
  }

  /** Records one scan in which the observer sees the target. Returns whether the target is spotted. */
  observe(observer: CharacterState, target: CharacterState, profile?: Perception): boolean {
    if (!this.enabled) return true;
    const { world, settings } = this;
    const entry = entryFor(observer, target, world.time);
    const spotted = this.isSpotted(observer, target);
    const gap = clamp(world.time - entry.lastT, 0, GAP.max);
    const wasHidden = gap > GAP.continuous;
    if (wasHidden) entry.m = Math.max(0, entry.m - settings.decay * gap);
    entry.lastT = world.time;
    entry.lastSeen = world.time;
    if (spotted && entry.m >= 1) return true;

    if (!this.#spotsAtOnce(observer, target)) {
      const seconds = gap === 0 || wasHidden ? (profile?.scanEvery ?? DEFAULT_SCAN_SECONDS) : gap;
      const score = this.score(observer, target, { profile, spotted });
      entry.m += (score * seconds) / Math.max(MIN_REACT_SECONDS, settings.reactTime);
      if (!(entry.m >= 1)) return false;
    }
    spot(world, observer, target, entry);
    return true;
  }

  /** Empties the heat grid and the concealment volumes. */
  reset(): void {
    this.#heat.clear();
    this.#volumes.clear();
  }

  dispose(): void {
    this.#listeners.dispose();
  }

  #spotsAtOnce(observer: CharacterState, target: CharacterState): boolean {
    const isClose = eyeDistance(observer, target) < this.settings.instantWithin;
    return isClose || this.alert(observer) || this.hot(feetOf(target, feet));
  }
}
