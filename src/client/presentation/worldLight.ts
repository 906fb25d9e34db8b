import { Daylight } from '#client/rendering/lighting/daylight.ts';
import { applyWorldLighting } from '#client/rendering/lighting/naturalLight.ts';
import type { DayClock } from '#content/stock/dayClock.ts';
import type { LightingSettings } from '#content/stock/lighting.ts';
import type { LampHead } from '#simulation/map/builtMap.ts';
import type { Stage } from '../rendering/stage.ts';

/** Applies a world's lighting settings and time of day to the stage. */
export class WorldLight {
  readonly #stage: Stage;
  readonly #daylight: Daylight;

  constructor(stage: Stage, lamps: readonly LampHead[]) {
    this.#stage = stage;
    this.#daylight = new Daylight(stage, lamps);
  }

  follow({ running, hour }: DayClock, lighting: LightingSettings, dt: number): void {
    const daylight = this.#daylight;
    if (running && !daylight.running) daylight.start(hour);
    else if (!running && daylight.running) daylight.stop();
    daylight.hour = hour;
    applyWorldLighting(this.#stage, lighting, { cycling: running });
    daylight.follow(dt, this.#stage.camera.position);
  }

  /** Restores the stage's default lighting. */
  dispose(): void {
    if (this.#daylight.running) this.#daylight.stop();
    this.#daylight.dispose();
  }
}
