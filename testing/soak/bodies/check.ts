import type { World } from '#game/world/world.ts';
import type { Frame } from './frame.ts';

export interface Check {
  /** What is wrong, as the report says it. */
  readonly kind: string;
  readonly unit: 'm' | '°' | 's' | '%';
  /** How wrong the latest frame is; 0 if it is fine. */
  measure(frames: readonly Frame[], world: World): number;
}

/** The frames of the last seconds; fewer than two if the run is younger. */
export function lastSeconds(frames: readonly Frame[], seconds: number): readonly Frame[] {
  const now = frames.at(-1);
  const count = now ? Math.ceil(seconds / now.dt) + 1 : 0;
  return frames.length < count ? [] : frames.slice(-count);
}
