import { Disposal } from '#core/disposal.ts';
import { clamp } from '#core/math.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  CylinderGeometry,
  DirectionalLight,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  prepareModelLoading,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';
import type { CharacterModel } from '../../models/characters/characterModel.ts';
import { makeCharacterModel } from '../../models/characters/makeCharacterModel.ts';
import { Store } from '../../ui/store.ts';
import { Turntable } from './turntable.ts';
import { WORKSHOP_ACTIONS, type WorkshopAction } from './workshopActions.ts';
import type { WorkshopState } from './workshopState.ts';

const MAX_PIXEL_RATIO = 1.5;
const MAX_STEP_SECONDS = 0.1;

/** The workshop's character on a turntable. It has its own renderer, and draws only in `update`. */
export class WorkshopPreview extends Store {
  readonly turntable = new Turntable();
  action: WorkshopAction = 'idle';
  playing = true;
  /** Seconds of animation. */
  time = 0;
  readonly #state: WorkshopState;
  readonly #renderer = new WebGLRenderer({ antialias: true });
  readonly #scene = new Scene();
  readonly #camera = new PerspectiveCamera(35, 1, 0.05, 30);
  readonly #owned = new Disposal();
  #model: CharacterModel | undefined;
  #modelId: string | undefined;
  #isDisposed = false;

  constructor(container: HTMLElement, state: WorkshopState) {
    super();
    this.#state = state;
    try {
      this.#mount(container);
      this.#furnish();
      this.#owned.add(state.subscribe(() => this.refresh()));
      this.refresh();
    } catch (failure) {
      this.dispose();
      throw failure;
    }
  }

  /** False for the procedural fallback, which has no clips. */
  get isAnimated(): boolean {
    return this.#model?.controller !== undefined;
  }

  supports(action: WorkshopAction): boolean {
    return action === 'idle' || this.#model?.controller?.actions.has(action) === true;
  }

  /** Shows the state's model and outfit. */
  refresh(): void {
    const { modelId, inv } = this.#state;
    if (modelId !== this.#modelId) {
      const model = makeCharacterModel(0x8899aa, [], modelId);
      this.#model?.dispose?.();
      this.#model = model;
      this.#modelId = modelId;
      this.#scene.add(model.group);
    }
    this.#model?.setLook(inv.look({}));
    if (!this.supports(this.action)) this.action = 'idle';
    this.notify();
  }

  /** Starts an animation from its beginning. */
  replay(action = this.action): void {
    this.action = action;
    this.time = 0;
    const controller = this.#model?.controller;
    if (controller) controller.key = undefined;
    this.notify();
  }

  togglePlaying(): void {
    this.playing = !this.playing;
    this.notify();
  }

  update(dt: number): void {
    const model = this.#model;
    if (this.#isDisposed || !model) return;
    const elapsed = this.playing ? clamp(dt, 0, MAX_STEP_SECONDS) : 0;
    const { yaw, elevation, distance } = this.turntable;
    this.time += elapsed;
    model.group.rotation.y = yaw;
    model.updateAnimation?.(elapsed, WORKSHOP_ACTIONS[this.action].character, this.time);
    this.#camera.position.set(0, 1 + Math.sin(elevation) * distance, Math.cos(elevation) * distance);
    this.#camera.lookAt(0, 0.95, 0);
    this.#renderer.render(this.#scene, this.#camera);
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#owned.dispose();
  }

  #mount(container: HTMLElement): void {
    const renderer = this.#renderer;
    const canvas = renderer.domElement;
    const sizes = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = container;
      if (width === 0 || height === 0) return;
      renderer.setSize(width, height, false);
      this.#camera.aspect = width / height;
      this.#camera.updateProjectionMatrix();
      // Resizing has cleared the canvas.
      this.update(0);
    });
    this.#owned.add(() => {
      sizes.disconnect();
      renderer.dispose();
      renderer.forceContextLoss();
      canvas.remove();
    });
    renderer.setPixelRatio(Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO));
    renderer.setClearColor(0x192a34);
    prepareModelLoading(renderer);
    Object.assign(canvas, {
      tabIndex: 0,
      role: 'img',
      ariaLabel: 'Character preview. Drag to rotate. Scroll to zoom.',
    });
    container.append(canvas);
    sizes.observe(container);
    this.#owned.add(this.turntable.connect(canvas));
  }

  #furnish(): void {
    const sun = new DirectionalLight(lightColor(0xffedd3), 0.85 * LIGHT_UNITS);
    sun.position.set(-2, 4, 4);
    const floor = new Mesh(
      new CylinderGeometry(1.1, 1.1, 0.06, 48),
      new MeshStandardMaterial({ color: 0x304550, roughness: 0.9 }),
    );
    floor.position.y = -0.055;
    this.#scene.add(new HemisphereLight(0xffffff, 0x526b80, LIGHT_UNITS), sun, floor);
    this.#owned.add(() => releaseVisual(floor));
    this.#owned.add(() => this.#model?.dispose?.());
  }
}
