// Draws the world, then what the player holds over it on a fresh depth buffer: nothing of the world ever covers it,
// whatever its place in the order of drawing.
import type { Camera, Object3D, Scene, WebGLRenderer } from '#scene/three.ts';

type Drawable = Object3D & Partial<Record<'isMesh' | 'isLine' | 'isPoints' | 'isSprite', boolean>>;

const isDrawable = (object: Drawable): boolean =>
  Boolean(object.isMesh || object.isLine || object.isPoints || object.isSprite);

/** What is held hangs under objects with this flag. */
export const isFirstPersonRoot = (object: Object3D): boolean =>
  (object as Object3D & { firstPersonRoot?: boolean }).firstPersonRoot === true;

export function renderFirstPerson(
  renderer: WebGLRenderer,
  scene: Scene,
  camera: Camera,
  drawWorld: () => void = () => renderer.render(scene, camera),
  prepareObject?: (object: Object3D) => void,
): void {
  const roots: Object3D[] = [];
  scene.traverseVisible((object) => {
    prepareObject?.(object);
    if (isFirstPersonRoot(object)) roots.push(object);
  });
  if (roots.length === 0) {
    drawWorld();
    return;
  }

  const held = new Set<Object3D>();
  for (const root of roots) root.traverse((object) => held.add(object));
  const masks = new Map<Object3D, number>();
  const { background } = scene;
  const { autoClear, shadowMap } = renderer;
  let { autoUpdate, needsUpdate } = shadowMap;
  try {
    for (const root of roots) root.visible = false;
    drawWorld();
    ({ autoUpdate, needsUpdate } = shadowMap);
    for (const root of roots) root.visible = true;

    scene.traverseVisible((object) => {
      if (held.has(object) || !isDrawable(object)) return;
      masks.set(object, object.layers.mask);
      object.layers.mask = 0;
    });
    shadowMap.autoUpdate = false;
    shadowMap.needsUpdate = false;
    renderer.autoClear = false;
    scene.background = null;
    renderer.clearDepth();
    renderer.render(scene, camera);
  } finally {
    for (const root of roots) root.visible = true;
    for (const [object, mask] of masks) object.layers.mask = mask;
    scene.background = background;
    renderer.autoClear = autoClear;
    shadowMap.autoUpdate = autoUpdate;
    shadowMap.needsUpdate = needsUpdate;
  }
}
