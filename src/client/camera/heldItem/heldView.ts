import type { Object3D } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';

/** How one item looks in the hands of who holds it: metres from the eye, to the right, up and back. */
export interface HeldView {
  readonly group: Object3D;
  /** Moves what moves; `t` is a time that runs on, in seconds. */
  update(person: Person, t: number): void;
}
