import { doorLeaf } from '#client/models/objects/doorLeaf.ts';
import type { PropShaped } from '#content/documents/creatorProps.ts';
import { reportBrokenAsset } from '#content/packages/assetTable.ts';
import { type CreatorModels, creatorPropVisual } from '#scene/creatorModels.ts';
import { shade } from '#scene/materials.ts';
import { meshVisual } from '#scene/meshVisual.ts';
import { Group, Mesh, type Object3D } from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import type { ObjectModels } from '#simulation/doors/doorWorld.ts';
import type { MapRecord } from '#simulation/map/mapRecord.ts';
import { paintable } from './paintable.ts';

/** The packages' object models, with instancing for the presentation. */
export interface ObjectModelCopies extends ObjectModels {
  isLoaded(id: string): boolean;
  /** Returns a copy that owns its materials. */
  instance(id: string): Object3D;
}

/** A container for an installed model that loads asynchronously. */
export interface AssetVisual extends Group {
  /** Resolves when loading has finished, successfully or not. */
  readonly ready: Promise<void>;
  /** Set when loading failed. */
  loadError?: unknown;
}

export function doorVisual(
  def: DoorDefinition,
  map: Pick<MapRecord, 'materialLibrary'> | undefined,
  models: ObjectModelCopies,
  assets: CreatorModels,
): Object3D {
  if (def.model !== undefined && models.isLoaded(def.model)) {
    const model = models.instance(def.model);
    model.scale.setScalar(def.modelScale ?? 1);
    return model;
  }
  const leaf = () => paintable(doorLeaf(def), def.color, 0.8);
  if (def.asset !== undefined) return assetVisual(def, def.id, assets, leaf);
  if (def.geometry) {
    const [width, height, depth] = def.size;
    const unit = def.geometry.positions;
    const positions = Float32Array.from(unit, (value, i) => value * ([width, height, depth][i % 3] ?? 1));
    return meshVisual(def, positions, map?.materialLibrary, { door: true });
  }
  return leaf();
}

/**
 * An installed model fitted to a box of the given size. Its nodes carry the owner's id for picking. `substitute` makes
 * the plain shape that people see if the model can't be loaded: what they bump into must not be invisible.
 */
export function assetVisual(
  of: PropShaped,
  id: string,
  assets: CreatorModels,
  substitute: () => Mesh,
): AssetVisual {
  const container = new Group();
  const load = async (): Promise<void> => {
    const visual = await creatorPropVisual(of, assets);
    if (container.userData.disposed) {
      assets.release(visual);
      return;
    }
    visual.traverse((node) => {
      node.userData.id = id;
      if (node instanceof Mesh) cloneMaterials(node);
    });
    container.add(visual);
  };
  const visual: AssetVisual = Object.assign(container, {
    ready: load().catch((failure: unknown) => {
      visual.loadError = failure;
      console.error('Door model could not load', failure);
      void reportBrokenAsset(of.asset ?? '', failure);
      if (container.userData.disposed) return;
      const mesh = shade(substitute());
      mesh.userData.id = id;
      container.add(mesh);
    }),
  });
  return visual;
}

/** Waits for the doors' installed models. Throws the first failure. */
export async function awaitDoorVisuals(doors: readonly { readonly group: Object3D }[]): Promise<void> {
  for (const { group } of doors) {
    const visual = group as Partial<AssetVisual>;
    await visual.ready;
    if (visual.loadError) throw visual.loadError;
  }
}

/** Clones the materials, so that recolouring doesn't affect other instances of the model. */
function cloneMaterials(mesh: Mesh): void {
  const { material } = mesh;
  mesh.material = Array.isArray(material) ? material.map((one) => one.clone()) : material.clone();
}
