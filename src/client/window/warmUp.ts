import { type BufferGeometry, LOD, type Mesh, type Object3D } from '#scene/three.ts';
import type { Stage } from '../rendering/stage.ts';

/** Metres: so far away that the next picture begins anew. */
const ASIDE = 50;
/** One triangle has the graphics card take over the whole mesh, and its program. */
const TRIANGLE = 3;

/**
 * Draws a little of everything once, wherever it is and whether it can be seen or not: what a picture needs is compiled
 * and with the graphics card before somebody plays, and no frame of the game has to wait for it. Call it after a first
 * whole picture.
 */
export function warmUp(stage: Stage): void {
  const { scene, camera, underwater } = stage;
  const hidden: Object3D[] = [];
  const culled: Object3D[] = [];
  const choosing: LOD[] = [];
  const cut = new Map<BufferGeometry, number>();
  scene.traverse((object) => {
    if (!object.visible) hidden.push(object);
    if (object.frustumCulled) culled.push(object);
    if (object instanceof LOD) choosing.push(object);
    const { geometry } = object as Partial<Mesh>;
    if (geometry && !cut.has(geometry)) cut.set(geometry, geometry.drawRange.count);
  });
  for (const object of hidden) object.visible = true;
  for (const object of culled) object.frustumCulled = false;
  // They would hide what is not for this distance.
  for (const lod of choosing) lod.autoUpdate = false;
  for (const { drawRange } of cut.keys()) drawRange.count = TRIANGLE;
  camera.position.y += ASIDE;
  try {
    for (const below of [!underwater, underwater]) {
      stage.setUnderwater(below);
      stage.render();
    }
  } finally {
    camera.position.y -= ASIDE;
    stage.setUnderwater(underwater);
    for (const object of hidden) object.visible = false;
    for (const object of culled) object.frustumCulled = true;
    for (const lod of choosing) lod.autoUpdate = true;
    for (const [{ drawRange }, count] of cut) drawRange.count = count;
  }
}
