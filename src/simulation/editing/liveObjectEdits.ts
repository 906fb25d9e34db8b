import { creatorAsset } from '#content/documents/creatorProps.ts';
import type { MapDocument, MapObject, Shared } from '#content/documents/mapDocument.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import { CreatorModels } from '#scene/creatorModels.ts';
import type { Collider } from '../physics/engine.ts';
import type { Physics } from '../physics/physics.ts';
import type { HasMap, HasScene } from '../world.ts';
import { mergeIndex } from './mergeIndex.ts';
import { objectChanges, onlyObjectsDiffer } from './objectChanges.ts';
import { type StagedObject, stageObject } from './stagedObject.ts';
import type { RuntimePatch } from './studioRuntime.ts';

/** What editing asks of the world that shows the map. */
export interface EditedWorld extends HasMap, Pick<HasScene, 'scene'> {
  /** Missing where physics did not start. */
  readonly physics?: Pick<Physics, 'addStaticKit' | 'rw'>;
  /** Seconds until far chunks are next hidden and near ones shown. */
  cullT: number;
}

type Document = Shared<MapDocument>;

/** Metres a cell of the lists that objects are staged in. */
const CELL = 8;

/**
 * Puts props and blocks into a running world, and takes them out again, without building it anew. Answers the
 * function that prepares such a patch for the next document, or nothing when only a new world can show it. What the
 * world was built with stays as it is; `initial` is the document that it was built from.
 */
export function liveObjectEdits(
  world: EditedWorld,
  initial: Document,
): (next: Document) => Promise<RuntimePatch | undefined> {
  const { map } = world;
  const models = map.creatorModels ?? new CreatorModels();
  /** How to take out again what was placed here. */
  const placed = new Map<string, CleanUp>();
  let current = initial;

  return async (next) => {
    if (!onlyObjectsDiffer(current.data, next.data)) return undefined;
    const { removed, added } = objectChanges(current.data.objects, next.data.objects);
    const indexes = [map.solidIndex, map.platformIndex, map.colliderIndex];
    if (
      !removed.every((id) => placed.has(id)) ||
      !added.every(({ type }) => type === 'prop' || type === 'block') ||
      indexes.some(({ size }) => size !== CELL)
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
    for (const { type, asset = '' } of objects) if (type === 'prop') models.prepare(creatorAsset(asset));
    const staged: StagedObject[] = [];
    try {
      for (const object of objects) staged.push(await stageObject(object, map, models));
    } catch (failure) {
      for (const { release } of staged) release();
      throw failure;
    }
    return staged;
  }

  /** The colliders of each object; when one fails there are none. */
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

  /** Lets the object stand in the world; answers how to take it out. */
  function attach({ kit, nodes, release }: StagedObject, colliders: readonly Collider[]): CleanUp {
    const unlist = [
      mergeIndex(kit.solidIndex, map.solidIndex),
      mergeIndex(kit.platformIndex, map.platformIndex),
      mergeIndex(kit.colliderIndex, map.colliderIndex),
    ];
    for (const node of nodes) world.scene.add(node);
    map.chunks.push(...kit.chunks);
    return () => {
      for (const remove of unlist) remove();
      removeColliders(colliders);
      for (const chunk of kit.chunks) {
        const at = map.chunks.indexOf(chunk);
        if (at >= 0) map.chunks.splice(at, 1);
      }
      release();
    };
  }
}
