import type { ShownItem } from '#client/models/items/itemMesh.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { Disposal } from '#core/disposal.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import { shade, vertexColorMat } from '#scene/materials.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { InstancedMesh, Mesh, MeshDepthMaterial, MeshStandardMaterial, type Object3D } from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import type { ObjectRecord, ObjectVisual } from '#simulation/objects/objectRecord.ts';
import { doorVisual, type ObjectModelCopies } from './doorVisual.ts';
import { objectVisual } from './objectVisual.ts';
import { makeRingMaterial, type PickupVisual, pickupVisual, refreshPickup } from './pickupVisual.ts';
import { ProjectileLooks } from './projectiles.ts';
import { propShape } from './propShape.ts';
import { type ToolVisuals, toolVisuals } from './toolVisuals.ts';

/**
 * What a world shows of its things: those that stand, lie, fly and burn. Whoever asks for a visual releases it; what
 * several of them share, and what is drawn for the whole world, goes with this.
 */
export class WorldVisuals {
  readonly #root: Object3D;
  readonly #owned = new Disposal();
  readonly #assets: CreatorModels;
  readonly #projectiles = this.#owned.own(new ProjectileLooks());
  readonly #ring = this.#owned.own(makeRingMaterial());
  // Many at once take other programs than one does: a material of both would change between them in every picture.
  readonly #props = this.#owned.own(vertexColorMat.clone());
  readonly #propShadows = this.#owned.own(new MeshDepthMaterial());
  readonly #wreck = this.#owned.own(
    new MeshStandardMaterial({ color: 0x222222, flatShading: true, roughness: 1 }),
  );

  constructor(root: Object3D, assets = new CreatorModels()) {
    this.#root = root;
    this.#assets = assets;
  }

  object(record: Pick<ObjectRecord, 'definition' | 'on'>, models: ObjectModelCopies): ObjectVisual {
    return objectVisual(record, models, this.#assets);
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

  projectile(kind: string): Mesh {
    return this.#projectiles.mesh(kind);
  }

  /** Room for `limit` props of a kind. They lie all over the map, so that the camera always sees some. */
  propMesh(type: string, def: PropDefinition, limit: number): InstancedMesh {
    const { geometry } = propShape(type, def).build();
    const mesh = shade(new InstancedMesh(geometry, this.#props, limit));
    mesh.customDepthMaterial = this.#propShadows;
    mesh.count = 0;
    mesh.frustumCulled = false;
    this.#root.add(mesh);
    this.#owned.add(() => {
      mesh.removeFromParent();
      mesh.dispose();
      geometry.dispose();
    });
    return mesh;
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

  /** Burns a vehicle out. Its own materials stay with whoever made them. */
  wreck({ group }: { readonly group: Object3D }): void {
    group.traverse((node) => {
      if (node instanceof Mesh) node.material = this.#wreck;
    });
  }

  dispose(): void {
    this.#owned.dispose();
  }
}
