/*
 * Keeps one loaded template per object model and hands out placed copies of it. A model must be
 * defined and then loaded before `instance` can copy it, since that method reads `#templates`
 * without waiting. Disposal is final: it empties the templates and definitions, and `closed` makes
 * loads that are still running discard their result.
 */
import { ObjectModelDefinitions } from '#content/definitions/objects/objectModels.ts';
import { buildDetailLevels, useDetailLevels } from './detailLevels/detailLevels.ts';
import { loadOutsideModel, type ModelFailure } from './modelFiles/outsideModel.ts';
import { disposeObjectModel, freeTemplate, keepTemplate } from './sharedResources.ts';
import { Group, Mesh, type Object3D } from './three.ts';

/** A world's object models: each is loaded once, and its copies share geometry and textures but not materials. */
export class ObjectModelLibrary extends ObjectModelDefinitions {
  closed = false;
  readonly #templates = new Map<string, Object3D>();
  /**
   * Holds a load only while it runs. The entry goes on failure too, or a failed load could not be
   * repeated.
   */
  readonly #pending = new Map<string, Promise<void>>();

  override define(owner: string, id: string, value: unknown): string {
    if (this.closed) throw new Error('Object model library is closed');
    return super.define(owner, id, value);
  }

  /** Concurrent calls share one load; after a failure, the next call tries again. */
  load(id: string): Promise<void> {
    if (!this.has(id)) return Promise.reject(new Error(`Unknown or disposed object model: ${id}`));
    if (this.isLoaded(id)) return Promise.resolve();
    // The `finally` callback runs after this method has returned, so the entry set below exists
    // before it is deleted.
    const pending = this.#pending.get(id) ?? this.#loadTemplate(id).finally(() => this.#pending.delete(id));
    this.#pending.set(id, pending);
    return pending;
  }

  /** Loads the models one at a time. Without `onError`, the first failure rejects. */
  async loadAll(onError?: (failure: ModelFailure) => void): Promise<void> {
    for (const { id, owner, url } of this.list()) {
      try {
        await this.load(id);
      } catch (error) {
        if (!onError) throw error;
        // A reported failure doesn't end the loop; the remaining models still load.
        onError({ owner, url, error });
      }
    }
  }

  isLoaded(id: string): boolean {
    return this.#templates.has(id);
  }

  /** Returns a copy, placed as its definition says. Drop all copies before disposing the library. */
  instance(id: string): Group {
    const template = this.#templates.get(id);
    if (!template) throw new Error(`Object model is not loaded: ${id}`);
    const { scale, rotation, offset } = this.get(id);
    const copy = template.clone();
    copy.traverse((node) => {
      if (!(node instanceof Mesh)) return;
      const { material } = node as Mesh;
      // Cloned meshes still refer to the template's materials, so without this a tint on one copy
      // would colour them all. The cloned materials go on sharing their textures.
      node.material = Array.isArray(material) ? material.map((one) => one.clone()) : material.clone();
      node.castShadow = node.receiveShadow = true;
    });
    copy.scale.setScalar(scale);
    copy.rotation.set(...rotation);
    copy.position.set(...offset);
    // The placement sits on the inner object, so the caller can move the outer group without
    // losing it.
    return useDetailLevels(new Group().add(copy));
  }

  dispose(): void {
    this.closed = true;
    // Gives the shared resources their own `dispose` back before calling it; until then it does
    // nothing.
    for (const template of this.#templates.values()) freeTemplate(template);
    this.#templates.clear();
    this.definitions.clear();
  }

  async #loadTemplate(id: string): Promise<void> {
    const problems = {
      unavailable: `Could not load object model: ${id}`,
      noStream: 'Object model stream is unavailable',
      tooLarge: 'Object GLB exceeds 40 MiB',
    };
    const { scene } = await loadOutsideModel(this.get(id).url, problems, ({ skins }) => {
      if (Array.isArray(skins) && skins.length > 0) {
        throw new Error(
          'Object models currently support unskinned GLBs; use a rigid model without a character skin',
        );
      }
    });
    await buildDetailLevels(scene);
    // A disposal during the awaits above could not free this scene, which was not yet in
    // `#templates`.
    if (this.closed) {
      disposeObjectModel(scene);
      throw new Error('Object model library was disposed during loading');
    }
    // Follows the building of detail levels, so that their geometries are protected as well.
    keepTemplate(scene);
    this.#templates.set(id, scene);
  }
}
