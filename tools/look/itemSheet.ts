// Contact sheets of items, each framed to fill its cell.
import type { Vector3Tuple } from '#core/vector.ts';
import {
  Box3,
  Color,
  Group,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  Scene,
  Vector3,
  type WebGLRenderer,
} from '#scene/three.ts';
import { createRenderer, daylight } from './models.ts';
import type { View } from './view.ts';

export interface SheetItem {
  readonly name: string;
  readonly make: () => Object3D;
  /** The direction from the item's centre to the camera, or a first-person camera. */
  readonly from: Vector3Tuple | PerspectiveCamera;
}

/** Items measure centimetres, and the shadow settings suit metres. */
const ENLARGED = 10;
const SKY = 0xb9d0d6;

export function trianglesOf(model: Object3D): number {
  let count = 0;
  model.traverse((node) => {
    if (node instanceof Mesh) {
      // An indexed geometry shares vertices, so its index is counted; otherwise every three
      // positions make a triangle.
      count += (node.geometry.index ?? node.geometry.getAttribute('position')).count / 3;
    }
  });
  return count;
}

/** A camera that frames the whole model from one direction. */
function cameraFor(model: Object3D, from: Vector3Tuple, aspect: number): PerspectiveCamera {
  const camera = new PerspectiveCamera(16, aspect, 0.1, 1000);
  const direction = new Vector3(...from).normalize();
  camera.position.copy(direction);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  // Keeps only the camera's rotation, so points are turned into its axes but still measured from
  // the model's centre.
  const toCamera = camera.matrixWorld.clone().setPosition(0, 0, 0).invert();
  // Half the field of view in radians, hence 360 and not 180. At 16 degrees the slope is about
  // 0.14.
  const slope = Math.tan((camera.fov * Math.PI) / 360);
  const point = new Vector3();
  let away = 0;
  // Nothing has been rendered yet, so the world matrices, including the enlarging parent's, must
  // be brought up to date by hand.
  model.updateWorldMatrix(true, true);
  model.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const corners = node.geometry.getAttribute('position');
    for (let i = 0; i < corners.count; i++) {
      point.fromBufferAttribute(corners, i).applyMatrix4(node.matrixWorld).applyMatrix4(toCamera);
      // The distance at which this corner just touches the edge of the picture; the farthest one
      // needed wins. With z = 1, y = 0.5, x = 0.6 and an aspect of 1.2 it is 1 + 0.5 / 0.14, about
      // 4.6.
      away = Math.max(away, point.z + Math.max(Math.abs(point.y), Math.abs(point.x) / aspect) / slope);
    }
  });
  // Six per cent more than needed leaves a margin around the model.
  camera.position.copy(direction).multiplyScalar(away * 1.06);
  return camera;
}

function draw(renderer: WebGLRenderer, { make, from }: SheetItem, aspect: number): number {
  const scene = new Scene();
  scene.background = new Color(SKY);
  const model = make();
  // Measured before the model joins the enlarged group, so size and centre are in the model's own
  // units; the size is scaled by hand for the light.
  const box = new Box3().setFromObject(model);
  const enlarged = new Group().add(model);
  enlarged.scale.setScalar(ENLARGED);
  scene.add(enlarged);
  daylight(scene, box.getSize(new Vector3()).length() * ENLARGED * 0.7);
  // A first-person camera depends on where the model sits, so here the model is not centred.
  if (from instanceof PerspectiveCamera) renderer.render(scene, from);
  else {
    model.position.sub(box.getCenter(new Vector3()));
    renderer.render(scene, cameraFor(enlarged, from, aspect));
  }
  return trianglesOf(model);
}

/** A grid of items, each with its name and triangle count. */
export const contactSheet = (
  name: string,
  items: readonly SheetItem[],
  columns: number,
  [width, height]: readonly [number, number],
): View => ({
  name,
  size: [columns * width, Math.ceil(items.length / columns) * height],
  async draw(canvas) {
    const context = canvas.getContext('2d');
    if (!context) throw new Error('The page gives no drawing surface');
    // One renderer, the size of a single cell, draws all the items in turn.
    const renderer = createRenderer();
    renderer.setSize(width, height);
    items.forEach((item, i) => {
      const triangles = draw(renderer, item, width / height);
      // Cells fill row by row: with 4 columns, item 6 goes to column 2 of row 1, counted from 0.
      const [x, y] = [(i % columns) * width, Math.floor(i / columns) * height];
      // Copied straight after rendering, since the next item draws over the same canvas.
      context.drawImage(renderer.domElement, x, y);
      context.fillStyle = '#20303a';
      context.font = '600 14px sans-serif';
      context.fillText(item.name, x + 10, y + 20);
      context.font = '12px sans-serif';
      context.fillText(`${triangles}`, x + 10, y + 36);
    });
    renderer.dispose();
  },
});
