import type { ComponentChildren } from 'preact';
import { showsScope } from '#client/camera/scope.ts';
import { input } from '#client/input/deviceInput.ts';
import { contextLossNotice } from '#client/rendering/contextLossNotice.ts';
import { createStage } from '#client/rendering/createStage.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import { ElementHost } from '#client/ui/elementHost.tsx';
import { runFrames, yieldToTasks } from '#client/window/frame/frameLoop.ts';
import { Raycaster, Vector2 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';

/** A workspace's 3D view. It lives as long as the page. */
export class Viewport {
  readonly canvas = document.createElement('canvas');
  readonly stage: Stage = createStage(this.canvas, graphicsValues({ resolution: 1, shadowQuality: 'low' }));
  readonly lossNotice = contextLossNotice(this.canvas, 'save your work and press F5 to reload');
  /** What the game's HUD shows of a scope. */
  readonly scope = document.createElement('div');
  readonly #raycaster = new Raycaster();
  #resized = true;

  constructor() {
    this.scope.id = 'scope';
    this.showScope(undefined);
    new ResizeObserver(() => {
      this.#resized = true;
    }).observe(this.canvas);
  }

  /** Starts the frame loop; `dt` is at most 0.05 s. A frame that throws doesn't stop it. */
  start(frame: (dt: number) => void): void {
    const step = (dt: number): void => {
      // Here, because resizing clears the canvas.
      if (this.#resized) this.resize();
      frame(dt);
    };
    const request = yieldToTasks((callback) => requestAnimationFrame(callback));
    runFrames({ step, after: () => input.endFrame() }, request);
  }

  /** Lays a scope over the canvas while the player looks through one. */
  showScope(player: CharacterState | undefined): void {
    this.scope.hidden = !player || !showsScope(player);
  }

  /** Fits the renderer and the camera to the canvas's size on the page. */
  resize(): void {
    const { renderer, camera } = this.stage;
    const width = Math.max(1, this.canvas.clientWidth);
    const height = Math.max(1, this.canvas.clientHeight);
    this.#resized = false;
    renderer.setSize(width, height, false);
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
  }

  /** The ray from the camera through a pointer position. The next call reuses it. */
  rayThrough({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Raycaster {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    const point = new Vector2((2 * (clientX - left)) / width - 1, 1 - (2 * (clientY - top)) / height);
    this.stage.camera.updateMatrixWorld();
    this.#raycaster.setFromCamera(point, this.stage.camera);
    return this.#raycaster;
  }
}

interface ViewportPaneProps {
  readonly viewport: Viewport;
  readonly id: string;
  readonly label: string;
  /** Overlays: see `viewport-label` and `viewport-tools` in `frame.css`. */
  readonly children?: ComponentChildren;
}

/** The middle column. */
export const ViewportPane = ({ viewport, id, label, children }: ViewportPaneProps) => (
  <section id={id} class="studio-viewport" aria-label={label}>
    <ElementHost class="viewport-canvas" element={viewport.canvas} />
    <ElementHost element={viewport.scope} />
    <ElementHost element={viewport.lossNotice} />
    {children}
  </section>
);
