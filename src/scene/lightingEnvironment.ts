import { atmosphereLighting, type LightingSettings, lightingSettings } from '#content/stock/lighting.ts';

/** A world's lighting: the map's settings plus a mode's overrides for the round. */
export class LightingEnvironment {
  readonly initial: LightingSettings;
  /** Read by the renderer every frame. */
  value: LightingSettings;

  /** Throws if the map's atmosphere is invalid. */
  constructor(atmosphere?: unknown) {
    this.initial = atmosphereLighting(atmosphere);
    this.value = lightingSettings({}, this.initial);
  }

  /** A copy of the current settings. */
  inspect(): LightingSettings {
    return lightingSettings({}, this.value);
  }

  /** Applies a patch; an invalid one throws and changes nothing. */
  configure(patch: unknown): LightingSettings {
    this.value = lightingSettings(patch, this.value);
    return this.inspect();
  }

  /** Restores the map's lighting. */
  reset(): LightingSettings {
    this.value = lightingSettings({}, this.initial);
    return this.inspect();
  }
}
