import type { World } from '../../world/world.ts';
import type { WorldMode } from '../../world/worldEvents.ts';

/** What the scripts of one round of a mode made, and what they put off: it ends with the round. */
export class ScriptResources {
  readonly world: World;
  readonly mode: WorldMode;

  constructor(world: World, mode: WorldMode) {
    this.world = world;
    this.mode = mode;
  }

  /** Runs down the timers, at the beginning of every step. */
  update(_dt: number): void {}

  /** Runs what was put off until everything has moved. */
  flush(): void {}

  /** A thing that others made belongs to whichever of the sources is owned here, and ends with it by `remove`. */
  inherit(_source: object | readonly object[], _thing: object, _remove: () => void): void {}

  /** The thing is gone already. */
  forget(_thing: object): void {}

  dispose(): void {}
}
