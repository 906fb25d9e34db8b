import type { CleanUp } from './disposal.ts';

/** A registry that an installation fills, and that is as before when the installation fails. */
export interface Restorable {
  /** Remembers what is registered now; the answer puts exactly that back. */
  capture(): CleanUp;
}
