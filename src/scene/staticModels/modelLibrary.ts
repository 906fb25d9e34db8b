import type { Material } from '#scene/three.ts';
import type { StaticModel } from './staticModel.ts';

/** The static models of a map: each file read once, ready to be placed many times. */
export class ModelLibrary {
  readonly models = new Map<string, StaticModel>();
  readonly materials = new Map<string, Material>();

  get(id: string): StaticModel {
    const model = this.models.get(id);
    if (!model) throw new Error(`Model "${id}" was not loaded (add it to a set in MODELS)`);
    return model;
  }

  has(id: string): boolean {
    return this.models.has(id);
  }
}
