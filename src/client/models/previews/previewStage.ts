/*
 * Keeps a single renderer, camera and lit scene for the window's character previews and item
 * icons. A caller positions the camera and then calls `draw`, which fits the canvas and projection
 * to the requested size and holds the object in the scene for that render alone. The camera
 * position and canvas size persist between callers, so nobody may rely on what an earlier draw
 * left behind.
 */
import { LIGHT_UNITS } from '#scene/light.ts';
import {
  DirectionalLight,
  HemisphereLight,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  prepareModelLoading,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';

export const PREVIEW_FOV_DEGREES = 30;
const MAX_PIXEL_RATIO = 2;

/** A small renderer with a transparent background, apart from the game's stage. */
interface PreviewStage {
  readonly renderer: WebGLRenderer;
  readonly camera: PerspectiveCamera;
  /** Draws one picture of the object alone. The size is in CSS pixels. */
  draw(object: Object3D, width: number, height: number): void;
}

let shared: PreviewStage | undefined;

/** The window's one preview stage, created on first use. */
export function previewStage(): PreviewStage {
  shared ??= createPreviewStage();
  return shared;
}

function createPreviewStage(): PreviewStage {
  const renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
  renderer.setPixelRatio(Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO));
  renderer.setClearColor(0x000000, 0);
  prepareModelLoading(renderer);
  const sun = new DirectionalLight(0xffffff, 0.7 * LIGHT_UNITS);
  sun.position.set(2, 4, 3);
  const scene = new Scene().add(new HemisphereLight(0xffffff, 0x445566, 0.9 * LIGHT_UNITS), sun);
  const camera = new PerspectiveCamera(PREVIEW_FOV_DEGREES, 1, 0.05, 50);
  return {
    renderer,
    camera,
    draw(object, width, height) {
      const [canvas, ratio] = [renderer.domElement, renderer.getPixelRatio()];
      // Resizing reallocates and clears the canvas, so it is skipped when nothing changed.
      // Rounding down matches what `setSize` does: 101 CSS pixels at a ratio of 1.5 give 151, not
      // 151.5, which would never compare equal.
      if (canvas.width !== Math.floor(width * ratio) || canvas.height !== Math.floor(height * ratio)) {
        renderer.setSize(width, height, false);
      }
      camera.aspect = width / height;
      camera.updateProjectionMatrix();
      scene.add(object);
      try {
        renderer.render(scene, camera);
      } finally {
        // Runs even if rendering throws, or the object would show up in the next caller's picture.
        scene.remove(object);
      }
    },
  };
}

export function disposeGeometry(root: Object3D): void {
  root.traverse((node) => {
    // Materials are left alone, since other models may share them.
    if (node instanceof Mesh) node.geometry.dispose();
  });
}
