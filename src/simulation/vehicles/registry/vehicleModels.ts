import type { GltfJson } from '#content/definitions/selfContainedGlb.ts';
import { checkVehicleModel } from '#content/definitions/vehicles/inspectVehicleModel.ts';
import { isSkinned, sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import type { VehicleDefinition } from '#content/definitions/vehicles/vehicleSchema.ts';
import { shade } from '#scene/materials.ts';
import { mergeMeshes } from '#scene/mergeMeshes.ts';
import { inspectOutsideModel, loadOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { type Material, Mesh, type Object3D, SkeletonUtils } from '#scene/three.ts';
import { createVehicleRig, type VehicleRig } from './createVehicleRig.ts';

/** A rigged copy of a registered type's model. */
export interface VehicleInstance extends VehicleRig {
  /** The geometry and textures belong to the registry: the owner must not dispose them. */
  readonly sharedGeometry: true;
  /** The copy's own materials, which its owner disposes. */
  readonly ownedMaterials: Set<Material>;
}

/** Reads and checks a definition's model. A headless host doesn't parse it, and gets no scene. */
export async function loadVehicleModel(
  id: string,
  definition: VehicleDefinition,
  url: string,
  headless: boolean,
): Promise<{ description: GltfJson; scene?: Object3D }> {
  const place = url.includes('/') ? url : `beside the script, it is new URL('${url}', import.meta.url).href`;
  const problems = {
    unavailable: `Vehicle model could not load: ${id} (${place})`,
    noStream: 'Vehicle model stream is unavailable',
    tooLarge: 'Vehicle GLB exceeds 40 MiB',
    fileTooLarge: 'Vehicle GLB exceeds 40MiB',
  };
  const inspect = (description: GltfJson): void => {
    checkVehicleModel(description, definition);
    if (isSkinned(description)) {
      throw new Error('Vehicle models must use rigid named parts; skinned characters are not vehicle models');
    }
  };
  if (headless) return inspectOutsideModel(url, problems, inspect);
  const model = await loadOutsideModel(url, problems, inspect);
  try {
    // The JSON may list objects that its scene doesn't use.
    checkVehicleModel(model.scene, definition);
  } catch (failure) {
    releaseVisual(model.scene, { textures: true });
    throw failure;
  }
  const partNames = new Set(Object.values(definition.rig.parts).flatMap(({ nodes }) => nodes));
  const moving = sceneObjects<Object3D>(model.scene).filter(({ name }) => partNames.has(name));
  mergeMeshes(model.scene, new Set(moving.map(({ node }) => node)));
  return model;
}

export function instantiateVehicle(definition: VehicleDefinition, template?: Object3D): VehicleInstance {
  const copy = template && SkeletonUtils.clone(template);
  const copies = new Map<Material, Material>();
  const own = (material: Material): Material => {
    const clone = copies.get(material) ?? material.clone();
    copies.set(material, clone);
    return clone;
  };
  copy?.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const mesh = shade(node as Mesh);
    mesh.material = Array.isArray(mesh.material) ? mesh.material.map(own) : own(mesh.material);
  });
  return {
    ...createVehicleRig(definition, copy),
    sharedGeometry: true,
    ownedMaterials: new Set(copies.values()),
  };
}
