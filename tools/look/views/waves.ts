/*
 * Draws one orange box under a single sun, with a renderer, scene and camera made anew in each
 * draw.
 */
import {
  BoxGeometry,
  DirectionalLight,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';
import type { View } from '../view.ts';

const view: View = {
  name: 'probe',
  async draw(canvas) {
    // Keeps the picture in the canvas after draw returns, so that it can still be read then.
    const renderer = new WebGLRenderer({ canvas, preserveDrawingBuffer: true });
    const scene = new Scene();
    scene.add(new Mesh(new BoxGeometry(), new MeshStandardMaterial({ color: 0xff8800 })));
    const sun = new DirectionalLight(0xffffff, 3);
    sun.position.set(1, 2, 3);
    scene.add(sun);
    const camera = new PerspectiveCamera(50, canvas.width / canvas.height);
    camera.position.set(1, 1, 3);
    camera.lookAt(0, 0, 0);
    renderer.render(scene, camera);
  },
};
export default view;
