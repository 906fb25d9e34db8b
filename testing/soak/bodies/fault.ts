import type { World } from '#game/world/world.ts';
import type { Frame } from './frame.ts';

export interface Fault {
  readonly kind: string;
  /** How bad it is. */
  readonly size: number;
  readonly unit: string;
}

/** Looks at the frames of a run so far, the latest last, and says what is wrong with the latest. */
export type Check = (frames: readonly Frame[], world: World) => Fault | undefined;
