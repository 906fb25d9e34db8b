import type { LightingSettings } from '#content/stock/lighting.ts';
import type { MayBeRemote } from '#simulation/world.ts';
import type { World } from '../../world/world.ts';
import type { ServiceContext } from './serviceContext.ts';

/** The light of the round. The next one begins with that of the map. */
export interface LightingServices {
  inspect(): LightingSettings;
  /** Changes what is given. */
  configure(changes: Partial<LightingSettings>): LightingSettings;
  /** Back to the light of the map. */
  reset(): LightingSettings;
}

export function lightingFamily({ world, active }: ServiceContext): LightingServices {
  const own = () => {
    active();
    const { remote, lighting }: World & MayBeRemote = world;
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
