// The events and mode hooks of the simulation step.

export interface StepEvents {
  /** Emitted after each step; not while paused. */
  simulationStep: { readonly dt: number };
}

export interface StepHooks {
  /** Called every step while the round is playing. */
  update(dt: number): void;
  readonly _runtime: {
    /** Advances the mode's script timers. */
    update(dt: number): void;
    /** Runs the scripts' deferred callbacks. */
    flush(): void;
  };
}

/**
 * - `menu`: the world simulates, but no round is playing
 * - `paused`: the simulation is stopped
 * - `over`: the round has ended, and the world keeps simulating behind the end screen
 */
export type WorldState = 'menu' | 'play' | 'paused' | 'over';
