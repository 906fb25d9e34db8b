import { V } from '#core/vector.ts';
import { type Camera, LOD } from '#scene/three.ts';
import { DETAIL } from './detailLevelSettings.ts';

const eye = new V();
const center = new V();

/** An LOD node that selects by apparent size, with hysteresis. Level distances are in multiples of `radius`. */
export class DetailMesh extends LOD {
  /** Bounding radius of the full-detail level, in local space. */
  radius = 1;
  #currentLevel = 0;

  /** Called by the renderer before it renders a view. */
  override update(camera: Camera): void {
    const { levels } = this;
    if (levels.length < 2) return;
    eye.setFromMatrixPosition(camera.matrixWorld);
    const distance = eye.distanceTo(center.setFromMatrixPosition(this.matrixWorld));
    const { zoom } = camera as Camera & { zoom?: number };
    const size = (this.matrixWorld.getMaxScaleOnAxis() || 1) * this.radius;
    const radii = distance / (zoom || 1) / size;
    let current = 0;
    for (let i = 1; i < levels.length; i++) {
      const from = levels[i]?.distance ?? 0;
      if (radii < (this.#currentLevel >= i ? from * (1 - DETAIL.hysteresis) : from)) break;
      current = i;
    }
    this.#currentLevel = current;
    for (let i = 0; i < levels.length; i++) {
      const level = levels[i];
      if (level) level.object.visible = i === current;
    }
  }

  override getCurrentLevel(): number {
    return this.#currentLevel;
  }

  override copy(source: this): this {
    super.copy(source);
    this.radius = source.radius;
    return this;
  }
}
