import { type CreatorModels, creatorPropVisual, type PropShaped } from '#scene/creatorModels.ts';
import { meshVisual } from '#scene/meshVisual.ts';
import { Group, Mesh, type Object3D } from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import type { ObjectModels } from '#simulation/doors/doorWorld.ts';
import type { MapRecord } from '#simulation/map/mapRecord.ts';
import { doorLeaf } from './doorLeaf.ts';
import { paintable } from './ownColors.ts';

/** The models that packages brought, as whoever draws a world has them. */
export interface ObjectModelCopies extends ObjectModels {
  /** A copy of its own, whose materials belong to it. */
  instance(id: string): Object3D;
}

/** The place of an installed model, which comes later. */
export interface AssetVisual extends Group {
  /** Fulfilled when the model is there, and when it is sure that it won't come. */
  readonly ready: Promise<void>;
  /** Why it didn't come. */
  loadError?: unknown;
}

export function doorVisual(
  def: DoorDefinition,
  map: Pick<MapRecord, 'materialLibrary'> | undefined,
  models: ObjectModelCopies,
  assets: CreatorModels,
): Object3D {
  if (def.model !== undefined) {
    const model = models.instance(def.model);
    model.scale.setScalar(def.modelScale ?? 1);
    return model;
  }
  if (def.asset !== undefined) return assetVisual(def, def.id, assets);
  if (def.geometry) {
    const [width, height, depth] = def.size;
    const unit = def.geometry.positions;
    const positions = Float32Array.from(unit, (value, i) => value * ([width, height, depth][i % 3] ?? 1));
    return meshVisual(def, positions, map?.materialLibrary, { door: true });
  }
  return paintable(doorLeaf(def), def.color, 0.8);
}

/** An installed model in a box of the given size. Its nodes say whose they are, for whoever picks them in a picture. */
export function assetVisual(of: PropShaped, id: string, assets: CreatorModels): AssetVisual {
  const place = new Group();
  const load = async (): Promise<void> => {
    const visual = await creatorPropVisual(of, assets);
    if (place.userData.disposed) {
      assets.release(visual);
      return;
    }
    visual.traverse((node) => {
      node.userData.id = id;
      if (node instanceof Mesh) ownMaterials(node);
    });
    place.add(visual);
  };
  const visual: AssetVisual = Object.assign(place, {
    ready: load().catch((failure: unknown) => {
      visual.loadError = failure;
      console.error('Door model could not load', failure);
    }),
  });
  return visual;
}

/** What is painted over must not change what others show of the same model. */
function ownMaterials(mesh: Mesh): void {
  const { material } = mesh;
  mesh.material = Array.isArray(material) ? material.map((one) => one.clone()) : material.clone();
}
