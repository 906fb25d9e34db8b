/*
 * Shows one character model in a canvas placed in the given container, drawn on the stage that all
 * previews in the window share. Pointer drags and elapsed time both feed `yaw`, which `render`
 * applies to the model. The model is built when it is first needed after a change of id or
 * variation, so a look belongs to the current model and has to be set again after `setModel`
 * replaces it. The caller drives the animation through `render` and ends with `dispose`.
 */
import type { CharacterModel } from '../characters/characterModel.ts';
import { STANDING } from '../characters/clips/animationState.ts';
import type { CharacterLook } from '../characters/figure/dress.ts';
import { makeCharacterModel } from '../characters/makeCharacterModel.ts';
import { disposeGeometry, previewStage } from './previewStage.ts';

const SHIRT = 0x888888;
const TURN_RADIANS_PER_SECOND = 0.4;
const DRAG_RADIANS_PER_PIXEL = 0.012;

/** A slowly turning character, which the player can also turn by dragging. */
export class CharacterPreview {
  modelId: string | undefined;
  yaw = 0.5;
  readonly #stage = previewStage();
  readonly #listeners = new AbortController();
  #model: CharacterModel | undefined;
  #variation = 0;
  #time = 0;
  /** The pointer's last x while it turns the model. */
  #dragX: number | undefined;

  constructor(container: HTMLElement) {
    const canvas = container.appendChild(this.#stage.renderer.domElement);
    const on = (
      type: `pointer${'down' | 'move' | 'up' | 'cancel'}`,
      listener: (event: PointerEvent) => void,
    ) => canvas.addEventListener(type, listener, { signal: this.#listeners.signal });
    const release = (): void => {
      this.#dragX = undefined;
    };
    on('pointerdown', ({ clientX, pointerId }) => {
      this.#dragX = clientX;
      // Moves and the release still arrive when the pointer leaves the canvas. Without the
      // capture, a release outside it would go unnoticed and the drag would not end.
      canvas.setPointerCapture(pointerId);
    });
    on('pointermove', ({ clientX }) => {
      if (this.#dragX === undefined) return;
      // Moving 100 pixels to the right adds 1.2 radians.
      this.yaw += (clientX - this.#dragX) * DRAG_RADIANS_PER_PIXEL;
      this.#dragX = clientX;
    });
    on('pointerup', release);
    on('pointercancel', release);
  }

  get model(): CharacterModel {
    this.#model ??= makeCharacterModel(SHIRT, [], this.modelId, this.#variation);
    return this.#model;
  }

  /** `variation` seeds a stock character's face and build. */
  setModel(modelId: string, variation = 0): void {
    // Repeating the current id and variation keeps the built model, with its look.
    if (modelId === this.modelId && variation === this.#variation) return;
    this.#releaseModel();
    this.modelId = modelId;
    this.#variation = variation;
  }

  setLook(look: CharacterLook): void {
    this.model.setLook(look);
  }

  /** The size is in CSS pixels. */
  render(dt: number, width: number, height: number): void {
    const { model } = this;
    if (this.#dragX === undefined) this.yaw += dt * TURN_RADIANS_PER_SECOND;
    this.#time += dt;
    model.updateAnimation?.(dt, STANDING, this.#time);
    model.group.rotation.set(0, this.yaw, 0);
    // Set before every draw, because item icons move the same shared camera.
    this.#stage.camera.position.set(0, 1.05, 4.6);
    this.#stage.camera.lookAt(0, 0.98, 0);
    this.#stage.draw(model.group, width, height);
  }

  dispose(): void {
    this.#listeners.abort();
    this.#releaseModel();
    // The renderer itself stays alive for the stage's other users; only its canvas leaves the
    // container.
    this.#stage.renderer.domElement.remove();
  }

  #releaseModel(): void {
    // A model without its own `dispose` has just its geometry freed. Clearing the field afterwards
    // makes the `model` getter build a new one, and makes a second release do nothing.
    if (this.#model?.dispose) this.#model.dispose();
    else if (this.#model) disposeGeometry(this.#model.group);
    this.#model = undefined;
  }
}
