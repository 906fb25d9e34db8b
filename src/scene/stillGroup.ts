import { Group } from './three.ts';

/** Holds what never moves: once it has a place, no picture asks its hundreds of parts where they are. */
export class StillGroup extends Group {
  #isPlaced = false;

  override updateMatrixWorld(force?: boolean): void {
    if (this.#isPlaced) return;
    super.updateMatrixWorld(force);
    this.#isPlaced = this.parent !== null;
  }
}
