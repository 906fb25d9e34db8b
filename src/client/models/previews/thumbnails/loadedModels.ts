// Thumbnail models that come from files: object models, stock assets, and assemblies of them.
import type { ObjectModelDefinition } from '#content/definitions/objects/objectModels.ts';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { Disposal } from '#core/disposal.ts';
import { CreatorModels, creatorPropVisual } from '#scene/creatorModels.ts';
import { loadInstalledModel } from '#scene/modelFiles/outsideModel.ts';
import { ObjectModelLibrary } from '#scene/objectModelLibrary.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { Group, type Object3D } from '#scene/three.ts';
import { objectShape } from '../../objects/objectShape.ts';
import { disposeGeometry } from '../previewStage.ts';

/** A model built for one picture. */
export interface ThumbnailModel {
  readonly root: Object3D;
  /**
   * Call it once the picture is drawn; the root must not be used afterwards.
   */
  dispose(): void;
}

type Models = Readonly<Record<string, ObjectModelDefinition>>;

/**
 * Rejects if the id has no file or the file fails to load.
 */
export async function assetModel(id: string): Promise<ThumbnailModel> {
  const url = assetFile(id)?.url;
  if (!url) throw new Error('Missing model');
  const { scene: root } = await loadInstalledModel(url);
  return { root, dispose: () => releaseVisual(root, { textures: true }) };
}

export const objectModel = (definition: ObjectModelDefinition): Promise<ThumbnailModel> =>
  withLibrary({ 'thumbnail.model': definition }, async (instance) => instance('thumbnail.model'));

/**
 * A part that names a `model` is looked up by that id in `models`, so the caller has to pass the
 * definitions its parts use.
 */
export const assemblyModel = ({ parts }: AssemblyDefinition, models: Models = {}): Promise<ThumbnailModel> =>
  withLibrary(models, async (instance, owned) => {
    const root = new Group();
    const assets = new CreatorModels();
    // Registered before the first part is built, so that a failure halfway also releases the parts
    // already attached.
    owned.add(() => assets.release(root));
    for (const { definition, position, rotation } of parts) {
      const { asset, assetYaw, model, size } = definition;
      let part: Object3D;
      // An asset takes precedence over a model, and a model over a plain shape. Parts are awaited
      // one after another.
      if (asset) part = await creatorPropVisual({ asset, assetYaw, size: [...size] }, assets);
      else if (model) part = instance(model);
      else {
        part = objectShape(definition).build();
        // `part` is declared anew in each pass of the loop, so this callback frees its own shape
        // and not the last one.
        owned.add(() => disposeGeometry(part));
      }
      part.position.set(...position);
      part.rotation.set(...rotation);
      root.add(part);
    }
    return root;
  });

/** Builds a model from a temporary library. What it allocates is freed with the model, or at once if it fails. */
async function withLibrary(
  models: Models,
  build: (instance: (id: string) => Object3D, owned: Disposal) => Promise<Object3D>,
): Promise<ThumbnailModel> {
  // Collects the library, the instances and whatever `build` adds, so that one call frees them
  // all.
  const owned = new Disposal();
  const library = owned.own(new ObjectModelLibrary());
  const instance = (id: string): Object3D => {
    const copy = library.instance(id);
    owned.add(() => releaseVisual(copy));
    return copy;
  };
  try {
    // The first argument is the id without its last dotted section: `thumbnail.model` gives
    // `thumbnail`, and an id without a dot stays whole. All definitions go in before `loadAll`,
    // and instances are taken only after it.
    for (const [id, model] of Object.entries(models)) library.define(id.replace(/\.[^.]*$/, ''), id, model);
    await library.loadAll();
    // From here the caller owns everything through `dispose`. The `await` matters: without it, a
    // rejected build would not reach the `catch` below, and nothing would be freed.
    return { root: await build(instance, owned), dispose: () => owned.dispose() };
  } catch (failure) {
    owned.dispose();
    throw failure;
  }
}
