import { MODE_API_VERSION } from '#content/packages/apiCapabilities.ts';
import type { ServiceContext } from '../serviceContext.ts';

export interface RoundServices {
  readonly version: typeof MODE_API_VERSION;
  /** True on a dedicated server, which has no local player. */
  readonly dedicated: boolean;
  /** False in the menu, while paused, and after the round is over. */
  readonly playing: boolean;
  /** Simulated seconds. */
  readonly time: number;
  /** A number in [0, 1) from the world's seeded generator. Unlike with `Math.random`, a round can be replayed. */
  random(): number;
}

export const roundServices = ({ world, active }: ServiceContext): RoundServices => ({
  version: MODE_API_VERSION,
  get dedicated() {
    active();
    return world.dedicated;
  },
  get playing() {
    active();
    return world.playing;
  },
  get time() {
    active();
    return world.time;
  },
  random() {
    active();
    return world.random();
  },
});
