import { skinnedMeshes } from '#client/models/characters/library/characterTemplate.ts';
import type { AnimatedScene } from '#scene/modelFiles/outsideModel.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { Object3D } from '#scene/three.ts';

export function freeModel({ scene }: { readonly scene: Object3D }): void {
  scene.removeFromParent();
  releaseVisual(scene, { textures: true });
  for (const { skeleton } of skinnedMeshes(scene)) skeleton.dispose();
}

/** Holds the previewed model. It is loaded again only when its key changes, and a load that was overtaken is freed. */
export class ModelSlot<Model extends { readonly scene: Object3D } = AnimatedScene> {
  model: Model | undefined;
  #key: string | undefined;
  #ticket = 0;

  /** `key` identifies the content, such as an embedded model's text; undefined empties the slot. False if overtaken. */
  async show(key: string | undefined, load: () => Promise<Model>): Promise<boolean> {
    if (this.holds(key)) return true;
    this.clear();
    if (key === undefined) return true;
    const ticket = this.#ticket;
    const model = await load();
    if (ticket !== this.#ticket) {
      freeModel(model);
      return false;
    }
    model.scene.traverse((node) => {
      node.castShadow = true;
      node.receiveShadow = true;
    });
    this.model = model;
    this.#key = key;
    return true;
  }

  holds(key: string | undefined): boolean {
    return key !== undefined && key === this.#key;
  }

  clear(): void {
    this.#ticket++;
    if (this.model) freeModel(this.model);
    this.model = undefined;
    this.#key = undefined;
  }
}
