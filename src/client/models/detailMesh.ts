import { V } from '#core/vector.ts';
import { type Camera, LOD } from '#scene/three.ts';
import { DETAIL } from './detailLevelSettings.ts';

const eye = new V();
const middle = new V();

/** Shows one of several versions of the same thing, by how large it looks. Distances are in its own radii. */
export class DetailMesh extends LOD {
  /** Of the full version, in its own space. */
  radius = 1;
  #shown = 0;

  /** The renderer calls it before it draws a view. */
  override update(camera: Camera): void {
    const { levels } = this;
    if (levels.length < 2) return;
    eye.setFromMatrixPosition(camera.matrixWorld);
    const distance = eye.distanceTo(middle.setFromMatrixPosition(this.matrixWorld));
    const { zoom } = camera as Camera & { zoom?: number };
    const size = (this.matrixWorld.getMaxScaleOnAxis() || 1) * this.radius;
    const radii = distance / (zoom || 1) / size;
    let current = 0;
    for (let i = 1; i < levels.length; i++) {
      const from = levels[i]?.distance ?? 0;
      if (radii < (this.#shown >= i ? from * (1 - DETAIL.hysteresis) : from)) break;
      current = i;
    }
    this.#shown = current;
    for (let i = 0; i < levels.length; i++) {
      const level = levels[i];
      if (level) level.object.visible = i === current;
    }
  }

  override getCurrentLevel(): number {
    return this.#shown;
  }

  override copy(source: this): this {
    super.copy(source);
    this.radius = source.radius;
    return this;
  }
}
