import { atmosphereLighting, type LightingSettings, lightingSettings } from '#content/stock/lighting.ts';

/** A world's lighting: the map's settings, with the running mode's changes. */
export class LightingEnvironment {
  readonly initial: LightingSettings;
  value: LightingSettings;

  /** Takes the atmosphere of a map document; throws if it is invalid. */
  constructor(atmosphere?: unknown) {
    this.initial = atmosphereLighting(atmosphere);
    this.value = this.initial;
  }

  /** A copy of the current settings. */
  inspect(): LightingSettings {
    return lightingSettings({}, this.value);
  }

  /** Applies a partial update; if it is invalid, throws and changes nothing. */
  configure(patch: unknown): LightingSettings {
    this.value = lightingSettings(patch, this.value);
    return this.inspect();
  }

  /** Restores the map's lighting. */
  reset(): LightingSettings {
    this.value = this.initial;
    return this.inspect();
  }
}
