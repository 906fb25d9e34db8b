import type { Events } from '#core/events.ts';
import type { WindowEvents } from '#game/world/eventNames.ts';
import type { World } from '#game/world/world.ts';

/** What the sound system reads of its world. */
export interface SoundWorld extends Pick<World, 'state' | 'player' | 'characters'> {
  readonly events: Events<WindowEvents>;
}

export interface PlayOptions {
  /** Shifts pitch and length together. */
  readonly rate?: number;
  readonly volume?: number;
  readonly local?: boolean;
}
