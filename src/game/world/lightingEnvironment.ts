import { atmosphereLighting, type LightingSettings, lightingSettings } from '#content/stock/lighting.ts';

/** The light of one world: that of its map, and what the running mode makes of it. */
export class LightingEnvironment {
  readonly initial: LightingSettings;
  value: LightingSettings;

  /** Takes the atmosphere of a map's document; throws its first mistake. */
  constructor(atmosphere?: unknown) {
    this.initial = atmosphereLighting(atmosphere);
    this.value = this.initial;
  }

  /** A copy of the present settings. */
  inspect(): LightingSettings {
    return lightingSettings({}, this.value);
  }

  /** Lays changes over the present settings; throws their first mistake, and then changes nothing. */
  configure(patch: unknown): LightingSettings {
    this.value = lightingSettings(patch, this.value);
    return this.inspect();
  }

  /** Back to the light of the map. */
  reset(): LightingSettings {
    this.value = this.initial;
    return this.inspect();
  }
}
