import type { LightingSettings } from '#content/stock/lighting.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The round's lighting. Each round starts with the map's. */
export interface LightingServices {
  inspect(): LightingSettings;
  /** Applies a partial update. */
  configure(changes: Partial<LightingSettings>): LightingSettings;
  /** Restores the map's lighting. */
  reset(): LightingSettings;
}

export function createLightingServices({ world, active }: ServiceContext): LightingServices {
  const own = () => {
    active();
    const { remote, lighting } = world;
    if (remote) throw new Error('Lighting is server authoritative');
    return lighting;
  };
  return Object.freeze<LightingServices>({
    inspect() {
      active();
      return world.lighting.inspect();
    },
    configure: (changes) => own().configure(changes),
    reset: () => own().reset(),
  });
}
