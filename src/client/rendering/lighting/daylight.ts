// The day-night cycle of a stage: sky and fog, the sun or the moon, ambient light and the street lamps.
import { clockText, NIGHT_LEVEL } from '#content/stock/dayClock.ts';
import { DAYLIGHT, type DaylightBlend, type DaylightKey, daylightAt } from '#content/stock/daylight.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import { Color } from '#scene/three.ts';
import { windowLight } from '#scene/windowLight.ts';
import type { Stage } from '../stage.ts';
import { resetNaturalLight, SKY_COLOR } from './naturalLight.ts';
import { type LampPlace, StreetLamps } from './streetLamps.ts';

/** Interval at which the pooled lights are reassigned to lamps. */
const LAMP_ASSIGN_SECONDS = 0.4;
/** Updates of the light's direction per game hour. */
const LIGHT_STEPS_PER_HOUR = 120;

const blended = new Color();
const to = new Color();

type ColorKey = 'sky' | 'light' | 'hemiSky' | 'hemiGround';

const colorAt = (blend: DaylightBlend, key: ColorKey, target: Color): Color =>
  lightColor(blend.from[key], target).lerp(lightColor(blend.to[key], to), blend.share);

const valueAt = ({ from, to, share }: DaylightBlend, key: Exclude<keyof DaylightKey, ColorKey>): number =>
  lerp(from[key], to[key], share);

/** How far the sun, or the moon at night, is on its way across the sky, 0 to 1. */
function skyArc(hour: number): { readonly day: boolean; readonly share: number } {
  const { sunrise, sunset } = DAYLIGHT;
  const day = hour >= sunrise && hour < sunset;
  const length = sunset - sunrise;
  return {
    day,
    share: day ? (hour - sunrise) / length : ((hour - sunset + 24) % 24) / (24 - length),
  };
}

export class Daylight {
  running = false;
  /** 0 up to, but not including, 24. */
  hour = 12;
  /** The street lamps, 0 off to 1 full. */
  lampLevel = 0;
  /** Seconds until the pooled lights are reassigned. */
  assignT = 0;
  readonly #stage: Stage;
  readonly #lamps: StreetLamps;
  readonly #blend: DaylightBlend = daylightAt(12);

  constructor(stage: Stage, lamps: readonly LampPlace[]) {
    this.#stage = stage;
    this.#lamps = new StreetLamps(stage.scene, lamps, DAYLIGHT.streetLights);
  }

  get isNight(): boolean {
    return this.lampLevel > NIGHT_LEVEL;
  }

  start(hour: number): void {
    this.#lamps.createLights();
    this.running = true;
    this.hour = hour;
    this.assignT = 0;
    this.apply();
  }

  /** Goes back to the plain daytime look of the stage's lighting. */
  stop(): void {
    this.running = false;
    this.#stage.setSky(lightColor(SKY_COLOR, blended));
    this.#stage.skySun = undefined;
    resetNaturalLight(this.#stage);
    this.setLamps(0);
  }

  /** Moves a running clock on by `dt` seconds and follows it. */
  update(dt: number, camera: V): void {
    if (!this.running) return;
    this.hour = (this.hour + (dt * 24) / (DAYLIGHT.dayMinutes * 60)) % 24;
    this.follow(dt, camera);
  }

  /** Applies the current hour if the clock runs, and periodically moves the lamps' lights to the camera. */
  follow(dt: number, camera: V): void {
    if (this.running) this.apply();
    this.assignT -= dt;
    if (this.assignT > 0) return;
    this.assignT = LAMP_ASSIGN_SECONDS;
    this.placeLights(camera);
  }

  /** Applies the current hour to the stage. */
  apply(): void {
    const stage = this.#stage;
    const { sun, hemi, sunOffset, lighting = LIGHTING_DEFAULTS } = stage;
    const blend = daylightAt(this.hour, this.#blend);
    stage.setSky(colorAt(blend, 'sky', blended));
    colorAt(blend, 'light', sun.color);
    sun.intensity = ((valueAt(blend, 'lightI') * lighting.sun) / LIGHTING_DEFAULTS.sun) * LIGHT_UNITS;
    colorAt(blend, 'hemiSky', hemi.color);
    colorAt(blend, 'hemiGround', hemi.groundColor);
    hemi.intensity = ((valueAt(blend, 'hemiI') * lighting.sky) / LIGHTING_DEFAULTS.sky) * LIGHT_UNITS;

    // The directional light has a minimum elevation, to keep shadows short; only the visible sun sets. The light moves
    // in small steps, because continuous movement would make shadow edges shimmer.
    const steps = skyArc(Math.round(this.hour * LIGHT_STEPS_PER_HOUR) / LIGHT_STEPS_PER_HOUR);
    const height = Math.PI * (0.08 + 0.84 * steps.share);
    sunOffset.set(70 * Math.cos(height), Math.max(12, 70 * Math.sin(height)), 25);
    const { day, share } = skyArc(this.hour);
    const solar = Math.PI * (day ? share : 1 + share);
    stage.skySun ??= new V();
    stage.skySun.set(Math.cos(solar), Math.sin(solar), 0.27).normalize();
    this.setLamps(valueAt(blend, 'lamps'));
  }

  setLamps(level: number): void {
    // Other lamps burn by day than at night.
    if (level > 0 !== this.lampLevel > 0) this.assignT = 0;
    this.lampLevel = level;
    this.#lamps.setLevel(level);
    windowLight.value = level;
  }

  /** Assigns the pooled lights to the lamps nearest to a position. */
  placeLights(near: V): void {
    this.#lamps.placeLights(near);
  }

  /** Shows or hides the glow of the lamps and their light on the ground. */
  visible(on: boolean): void {
    this.#lamps.setVisible(on);
  }

  clockText(): string {
    return clockText(this.hour);
  }

  dispose(): void {
    this.#lamps.dispose();
  }
}
