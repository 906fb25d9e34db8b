import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapDocument, MapObject, Shared } from '#content/documents/mapDocument.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import { showsModel } from '../map/document/placeObjects.ts';
import { INDEX_CELL_METRES } from '../map/kit.ts';
import type { Collider } from '../physics/engine.ts';
import type { Physics } from '../physics/physics.ts';
import type { HasMap, HasScene } from '../world.ts';
import { mergeIndex } from './mergeIndex.ts';
import { objectChanges, onlyObjectsDiffer } from './objectChanges.ts';
import { type BlockMaterial, type StagedObject, stageObject } from './stagedObject.ts';
import type { RuntimePatch } from './studioRuntime.ts';

/** What live editing needs from the running world. */
export interface EditedWorld extends HasMap, Pick<HasScene, 'scene'> {
  /** Undefined if physics failed to start. */
  readonly physics?: Pick<Physics, 'addStaticKit' | 'rw'>;
  /** Seconds until the next distance culling of chunks. */
  cullT: number;
}

type Document = Shared<MapDocument>;

/**
 * Adds and removes props and blocks in a running world without rebuilding it. The returned function prepares a patch
 * for the next document, or resolves to undefined if a rebuild is needed. Objects of `initial`, the document that the
 * world was built from, are never patched.
 */
export function liveObjectEdits(
  world: EditedWorld,
  initial: Document,
): (next: Document) => Promise<RuntimePatch | undefined> {
  const { map } = world;
  const models = map.creatorModels ?? new CreatorModels();
  /** The removal function of each object added by a patch. */
  const placed = new Map<string, CleanUp>();
  const blocks: BlockMaterial = {};
  let current = initial;

  return async (next) => {
    if (!onlyObjectsDiffer(current.data, next.data)) return undefined;
    const { removed, added } = objectChanges(current.data.objects, next.data.objects);
    const indexes = [map.solidIndex, map.platformIndex, map.colliderIndex];
    if (
      !removed.every((id) => placed.has(id)) ||
      !added.every(({ type }) => type === 'prop' || type === 'block') ||
      indexes.some(({ size }) => size !== INDEX_CELL_METRES)
    ) {
      return undefined;
    }
    const staged = await stageAll(added);
    return {
      commit() {
        const colliders = makeColliders(staged);
        for (const id of removed) {
          placed.get(id)?.();
          placed.delete(id);
        }
        staged.forEach((object, index) => {
          placed.set(object.id, attach(object, colliders[index] ?? []));
        });
        staged.length = 0;
        for (const index of indexes) index.changed();
        current = next;
        map.def.mapDocument = next;
        world.cullT = 0;
      },
      dispose: () => runAll(staged.splice(0).map(({ release }) => release)),
    };
  };

  async function stageAll(objects: readonly Shared<MapObject>[]): Promise<StagedObject[]> {
    for (const object of objects) if (showsModel(object)) models.prepare(creatorAsset(object.asset ?? ''));
    const staged: StagedObject[] = [];
    try {
      for (const object of objects) staged.push(await stageObject(object, map, models, blocks));
    } catch (failure) {
      for (const { release } of staged) release();
      throw failure;
    }
    return staged;
  }

  /** Creates each object's colliders, all or none. */
  function makeColliders(staged: readonly StagedObject[]): Collider[][] {
    const made: Collider[][] = [];
    try {
      for (const { kit } of staged) made.push(world.physics?.addStaticKit(kit) ?? []);
    } catch (failure) {
      removeColliders(made.flat());
      throw failure;
    }
    return made;
  }

  function removeColliders(colliders: readonly Collider[]): void {
    for (const collider of colliders) {
      if (collider.isValid()) world.physics?.rw.removeCollider(collider, true);
    }
  }

  /** Adds the object to the world; returns a function that removes it. */
  function attach({ kit, nodes, release }: StagedObject, colliders: readonly Collider[]): CleanUp {
    const removers = [
      mergeIndex(kit.solidIndex, map.solidIndex),
      mergeIndex(kit.platformIndex, map.platformIndex),
      mergeIndex(kit.colliderIndex, map.colliderIndex),
    ];
    for (const node of nodes) world.scene.add(node);
    map.chunks.push(...kit.chunks);
    return () => {
      for (const remove of removers) remove();
      removeColliders(colliders);
      for (const chunk of kit.chunks) {
        const at = map.chunks.indexOf(chunk);
        if (at >= 0) map.chunks.splice(at, 1);
      }
      release();
    };
  }
}
