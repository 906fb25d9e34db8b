import type { ShownItem } from '#client/models/items/itemMesh.ts';
import { propShape } from '#client/models/objects/propShape.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { Disposal } from '#core/disposal.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import { shade, vertexColorMat } from '#scene/materials.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  type BufferGeometry,
  InstancedMesh,
  Mesh,
  MeshDepthMaterial,
  MeshStandardMaterial,
  type Object3D,
} from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ObjectVisual } from '#simulation/objects/state/objectRecord.ts';
import type { ShownObject } from '#simulation/objects/state/objectWorld.ts';
import { doorVisual, type ObjectModelCopies } from './doorVisual.ts';
import { lootBagGeometry } from './lootBag.ts';
import { objectVisual } from './objectVisual.ts';
import { makeRingMaterial, type PickupVisual, pickupVisual, refreshPickup } from './pickupVisual.ts';
import { ProjectileMeshes } from './projectiles.ts';
import { PropBatch } from './propBatch.ts';
import { type ToolVisuals, toolVisuals } from './toolVisuals.ts';

/**
 * Creates the visuals of a world's objects, doors, pickups, projectiles, props and wrecks. The caller disposes each
 * visual; shared and world-wide resources are disposed with this.
 */
export class WorldVisuals {
  readonly #root: Object3D;
  readonly #owned = new Disposal();
  readonly #assets: CreatorModels;
  readonly #projectiles = this.#owned.own(new ProjectileMeshes());
  readonly #ring = this.#owned.own(makeRingMaterial());
  // Instanced meshes use different shader programs: a material shared with plain meshes would switch every frame.
  readonly #props = this.#owned.own(vertexColorMat.clone());
  readonly #propShadows = this.#owned.own(new MeshDepthMaterial());
  readonly #wreck = this.#owned.own(
    new MeshStandardMaterial({ color: 0x222222, flatShading: true, roughness: 1 }),
  );
  #lootBag: BufferGeometry | undefined;

  constructor(root: Object3D, assets = new CreatorModels()) {
    this.#root = root;
    this.#assets = assets;
  }

  object(object: ShownObject, models: ObjectModelCopies): ObjectVisual {
    return objectVisual(object, models, this.#assets);
  }

  door(def: DoorDefinition, map: BuiltMap | undefined, models: ObjectModelCopies): Object3D {
    return doorVisual(def, map, models, this.#assets);
  }

  pickup(item: ShownItem, ring: boolean): PickupVisual {
    return pickupVisual(item, ring, this.#ring);
  }

  refreshPickup(pile: Pile): void {
    refreshPickup(pile);
  }

  lootBag(): Mesh {
    this.#lootBag ??= this.#owned.own(lootBagGeometry());
    return shade(new Mesh(this.#lootBag, vertexColorMat));
  }

  projectile(kind: string): Mesh {
    return this.#projectiles.mesh(kind);
  }

  propMesh(type: string, def: PropDefinition, limit: number): PropBatch {
    const { geometry } = propShape(type, def).build();
    const mesh = shade(new InstancedMesh(geometry, this.#props, limit));
    mesh.customDepthMaterial = this.#propShadows;
    const batch = new PropBatch(mesh);
    this.#root.add(batch);
    this.#owned.add(() => {
      batch.removeFromParent();
      mesh.dispose();
      geometry.dispose();
    });
    return batch;
  }

  sandboxVisuals(): ToolVisuals {
    const visuals = toolVisuals();
    for (const visual of Object.values(visuals) as Object3D[]) {
      this.#root.add(visual);
      this.#owned.add(() => {
        visual.removeFromParent();
        releaseVisual(visual);
      });
    }
    return visuals;
  }

  /** Gives a vehicle the burnt-out material. Its original materials still belong to their creator. */
  wreck({ group }: { readonly group: Object3D }): void {
    group.traverse((node) => {
      if (node instanceof Mesh) node.material = this.#wreck;
      // A wreck has no suspension: its wheels would hang in the ground.
      if (node.userData.restPosition) node.position.copy(node.userData.restPosition);
    });
  }

  dispose(): void {
    this.#owned.dispose();
  }
}
