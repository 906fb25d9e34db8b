import { Group } from './three.ts';

/** A group of static objects: after its first update, frames skip its children's world matrix updates. */
export class StaticGroup extends Group {
  #isPlaced = false;

  override updateMatrixWorld(force?: boolean): void {
    if (this.#isPlaced) return;
    super.updateMatrixWorld(force);
    this.#isPlaced = this.parent !== null;
  }
}
