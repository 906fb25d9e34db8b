import { Group } from './three.ts';

/** The root of a world. Frames skip the world matrices below its hidden children, such as distant characters. */
export class WorldGroup extends Group {
  override updateMatrixWorld(): void {
    this.updateWorldMatrix(false, false);
    for (const child of this.children) if (child.visible) child.updateMatrixWorld(true);
  }
}
