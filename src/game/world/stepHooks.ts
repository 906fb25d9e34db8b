// What the world tells and asks as its time passes.

export interface StepEvents {
  /** The world took a step; not while it is paused. */
  simulationStep: { readonly dt: number };
}

export interface StepHooks {
  /** Once a step, while the round is played. */
  update(dt: number): void;
  readonly _runtime: {
    /** Runs down the timers of the mode's scripts. */
    update(dt: number): void;
    /** Runs what the scripts put off until everything has moved. */
    flush(): void;
  };
}

/**
 * - `menu`: nobody plays yet; the world lives on, but no round
 * - `paused`: time stands still
 * - `over`: the round is decided, and the world goes on behind the end screen
 */
export type WorldState = 'menu' | 'play' | 'paused' | 'over';
