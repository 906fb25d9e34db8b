// The guns' models that packages bring, loaded once for the whole window. Hosts that draw nothing don't load them.
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { loadOutsideModel, type ModelFailure, type ModelProblems } from './modelFiles/outsideModel.ts';
import { releaseVisual } from './releaseVisual.ts';
import { Group, type Mesh, type Object3D, SkeletonUtils, SkinnedMesh } from './three.ts';

/** The id prefix of the Studio's test room models. */
const PREVIEW_ID_PREFIX = 'studio-preview-';

const templates = new Map<string, Object3D>();
const broken = new Set<string>();
const loading = new Map<string, Promise<void>>();

/** Loads every model that a package registered. Without `onError`, the first failure rejects. */
export async function loadWeaponModels(onError?: (failure: ModelFailure) => void): Promise<void> {
  const loads = Object.entries(WEAPON_MODELS).map(([id, definition]) =>
    loadWeaponModel(id).catch((error: unknown) => {
      if (!onError) throw error;
      onError({ owner: PACKAGE_ROWS.weaponModels.owners.get(id), url: definition?.url ?? id, error });
    }),
  );
  await Promise.all(loads);
}

/** Whether the model's last load failed. */
export const isWeaponModelBroken = (id: string): boolean => broken.has(id);

export function loadWeaponModel(id: string): Promise<void> {
  const known = loading.get(id);
  if (known) return known;
  const definition = WEAPON_MODELS[id];
  if (!definition) return Promise.reject(new Error(`Unknown weapon model: ${id}`));
  broken.delete(id);
  const load = loadOutsideModel(definition.url, problemsOf(id)).then(
    ({ scene }) => {
      if (loading.get(id) === load) templates.set(id, scene);
      // Released while it was on its way.
      else releaseVisual(scene, { textures: true });
    },
    (failure) => {
      // The next to ask tries again.
      if (loading.get(id) === load) {
        loading.delete(id);
        broken.add(id);
      }
      throw failure;
    },
  );
  loading.set(id, load);
  return load;
}

const problemsOf = (id: string): ModelProblems => ({
  unavailable: `Could not load weapon model: ${id}`,
  noStream: 'Weapon model stream is unavailable',
  tooLarge: 'Weapon GLB exceeds 40 MiB',
});

/**
 * A copy of a loaded model, placed as its definition says. Its geometry and materials are its own; its textures are
 * shared. Holders dispose only an item's geometry, since built-in items share materials, so that frees the rest too.
 */
export function weaponModel(id: string): Group {
  const definition = WEAPON_MODELS[id];
  const template = templates.get(id);
  if (!definition || !template) throw new Error(`Weapon model is not loaded: ${id}`);
  const copy = SkeletonUtils.clone(template);
  copy.traverse((node: Object3D & Partial<Pick<Mesh, 'geometry' | 'material'>>) => {
    const { geometry, material } = node;
    if (!geometry || !material) return;
    const own = Array.isArray(material) ? material.map((one) => one.clone()) : material.clone();
    node.material = own;
    node.geometry = geometry.clone();
    node.geometry.addEventListener('dispose', () => {
      for (const one of [own].flat()) one.dispose();
      if (node instanceof SkinnedMesh) node.skeleton.dispose();
    });
  });
  copy.scale.setScalar(definition.scale);
  copy.rotation.set(...definition.rotation);
  copy.position.set(...definition.offset);
  return new Group().add(copy);
}

/** Forgets a model of the Studio's test room, and frees what it was drawn with. */
export function releasePreviewWeaponModel(id: string): void {
  if (!id.startsWith(PREVIEW_ID_PREFIX)) throw new Error('Only temporary Studio models can be released');
  const template = templates.get(id);
  if (template) releaseVisual(template, { textures: true });
  templates.delete(id);
  loading.delete(id);
  broken.delete(id);
  delete WEAPON_MODELS[id];
}
