import { atmosphereLighting, type LightingSettings, lightingSettings } from '#content/stock/lighting.ts';

/** The light of one world: its map's, and what a mode makes of it for a round. */
export class LightingEnvironment {
  readonly initial: LightingSettings;
  /** Whoever draws the world reads it every frame. */
  value: LightingSettings;

  /** Throws the first problem of the map's atmosphere. */
  constructor(atmosphere?: unknown) {
    this.initial = atmosphereLighting(atmosphere);
    this.value = lightingSettings({}, this.initial);
  }

  /** A copy of the light as it is. */
  inspect(): LightingSettings {
    return lightingSettings({}, this.value);
  }

  /** Lays checked changes over the light; a bad one throws and changes nothing. */
  configure(patch: unknown): LightingSettings {
    this.value = lightingSettings(patch, this.value);
    return this.inspect();
  }

  /** Gives the map's own light back. */
  reset(): LightingSettings {
    this.value = lightingSettings({}, this.initial);
    return this.inspect();
  }
}
