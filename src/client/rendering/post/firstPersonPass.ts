// Renders the world, then the viewmodel on a cleared depth buffer, so that no world object covers it, whatever the
// render order.
import type { Camera, Light, Object3D, Scene, WebGLRenderer } from '#scene/three.ts';

/** The layer of the second pass: the viewmodel and the lights. */
const HELD = 29;

/** Whether the object is the root of a viewmodel. */
const isFirstPersonRoot = (object: Object3D): boolean =>
  (object as Object3D & { firstPersonRoot?: boolean }).firstPersonRoot === true;

const isLight = (object: Object3D): object is Light => (object as Partial<Light>).isLight === true;
const showHeld = (object: Object3D): void => object.layers.enable(HELD);

/** The child of the scene that the object belongs to. */
function branchOf(object: Object3D, scene: Scene): Object3D {
  let branch = object;
  while (branch.parent && branch.parent !== scene) branch = branch.parent;
  return branch;
}

export function renderFirstPerson(
  renderer: WebGLRenderer,
  scene: Scene,
  camera: Camera,
  drawWorld: () => void = () => renderer.render(scene, camera),
  prepareObject?: (object: Object3D) => void,
): void {
  const roots: Object3D[] = [];
  /** The children of the scene that the second pass needs. */
  const branches = new Set<Object3D>();
  scene.traverseVisible((object) => {
    prepareObject?.(object);
    if (isFirstPersonRoot(object)) roots.push(object);
    else if (isLight(object) && object.layers.mask !== 0) showHeld(object);
    else return;
    branches.add(branchOf(object, scene));
  });
  if (roots.length === 0) {
    drawWorld();
    return;
  }

  const { background, matrixWorldAutoUpdate } = scene;
  // The renderer would walk through the whole world again to find that nothing of it is on the layer.
  const world = scene.children.filter((child) => child.visible && !branches.has(child));
  const { autoClear, shadowMap } = renderer;
  const { mask } = camera.layers;
  let { autoUpdate, needsUpdate } = shadowMap;
  try {
    for (const root of roots) root.visible = false;
    drawWorld();
    ({ autoUpdate, needsUpdate } = shadowMap);
    for (const root of roots) {
      root.visible = true;
      root.traverse(showHeld);
    }
    for (const branch of world) branch.visible = false;
    camera.layers.set(HELD);
    // Nothing has moved since the world was drawn.
    scene.matrixWorldAutoUpdate = false;
    shadowMap.autoUpdate = false;
    shadowMap.needsUpdate = false;
    renderer.autoClear = false;
    scene.background = null;
    renderer.clearDepth();
    renderer.render(scene, camera);
  } finally {
    for (const object of [...roots, ...world]) object.visible = true;
    camera.layers.mask = mask;
    scene.matrixWorldAutoUpdate = matrixWorldAutoUpdate;
    scene.background = background;
    renderer.autoClear = autoClear;
    shadowMap.autoUpdate = autoUpdate;
    shadowMap.needsUpdate = needsUpdate;
  }
}
