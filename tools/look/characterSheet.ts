/*
 * Draws contact sheets: a grid of small scenes on one 2D canvas, each with an optional label.
 * `sheet` only describes the view; the work happens when its `draw` is called, which loads the
 * character library and then renders cell after cell with one shared renderer. The caller's
 * function fills each scene and aims the camera.
 */
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import {
  CircleGeometry,
  Color,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  type WebGLRenderer,
} from '#scene/three.ts';
import { createRenderer, daylight } from './models.ts';
import type { View } from './view.ts';

export function openScene(): Scene {
  const scene = new Scene();
  scene.background = new Color(0xb9d0d6);
  // A circle is built upright, facing along z; the quarter turn lays it flat with its face up.
  const ground = new Mesh(
    new CircleGeometry(60, 48).rotateX(-Math.PI / 2),
    new MeshStandardMaterial({ color: 0x9a9c98, roughness: 1 }),
  );
  ground.receiveShadow = true;
  scene.add(ground);
  daylight(scene, 4);
  return scene;
}

/**
 * Fills the scene and returns the label, or undefined for none. It must finish synchronously,
 * because rendering follows at once.
 */
type Cell = (
  renderer: WebGLRenderer,
  scene: Scene,
  camera: PerspectiveCamera,
  index: number,
) => string | undefined;

/** A grid of cells, each with its own scene. */
export const sheet = (
  name: string,
  { count, columns, cell: [width, height] }: { count: number; columns: number; cell: [number, number] },
  draw: Cell,
): View => ({
  name,
  size: [columns * width, Math.ceil(count / columns) * height],
  async draw(canvas) {
    await characterLibrary.load();
    const context = canvas.getContext('2d');
    if (!context) throw new Error('The page gives no drawing surface');
    const renderer = createRenderer();
    renderer.setSize(width, height);
    context.font = '600 13px sans-serif';
    context.fillStyle = '#20303a';
    for (let i = 0; i < count; i++) {
      const scene = openScene();
      const camera = new PerspectiveCamera(20, width / height, 0.1, 100);
      const label = draw(renderer, scene, camera, i);
      renderer.render(scene, camera);
      // With 10 columns of 230 by 290, cell 12 lands in the third column of the second row, at
      // 460, 290.
      const [x, y] = [(i % columns) * width, Math.floor(i / columns) * height];
      // Copied straight after rendering, since the next cell draws over the same WebGL canvas.
      context.drawImage(renderer.domElement, x, y);
      if (label) context.fillText(label, x + 8, y + 18);
    }
    renderer.dispose();
  },
});
