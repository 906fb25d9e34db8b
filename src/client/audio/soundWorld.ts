import type { World } from '#game/world/world.ts';

/** What the sound system reads of its world. */
export type SoundWorld = Pick<World, 'events' | 'state' | 'player' | 'characters'>;

export interface PlayOptions {
  /** Shifts pitch and length together. */
  readonly rate?: number;
  readonly volume?: number;
  readonly local?: boolean;
}
