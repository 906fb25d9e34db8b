import { applyObjectTint } from '#scene/objectTint.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { ObjectRecord, ObjectSnapshot, ObjectVisual } from '../state/objectRecord.ts';
import type { ObjectWorld } from '../state/objectWorld.ts';

/** An object's visual, not yet placed. A door's is only its light. */
export function visualOf(
  { presentation, objectModels }: Pick<ObjectWorld, 'presentation' | 'objectModels'>,
  object: ObjectRecord | ObjectSnapshot,
): ObjectVisual {
  const visual: ObjectVisual = presentation.object?.(object, objectModels) ?? presentation.node();
  // The door system renders the leaf. The glowing glass of a lantern would stand in the doorway.
  const shapes = [...visual.children.slice(0, 1), ...(visual.objectLight?.children ?? [])];
  if (object.door) for (const shape of shapes) shape.visible = false;
  return visual;
}

/** Creates the object's visual, replacing any previous one. */
export function createVisual(world: ObjectWorld, record: ObjectRecord, { ownTextures = false } = {}): void {
  const visual = visualOf(world, record);
  visual.scale.set(...record.renderScale);
  applyObjectTint(visual, record.renderTint);
  disposeVisual(record, { ownTextures });
  record.node = visual;
  poseVisual(record);
  world.scene.add(visual);
}

export function poseVisual({ node, position, rotation, on }: ObjectRecord): void {
  if (!node) return;
  node.position.fromArray(position);
  node.rotation.set(...rotation);
  if (node.objectLight) node.objectLight.visible = on;
}

/** Disposes the object's visual. Models share their textures; installed assets own theirs. */
export function disposeVisual(record: ObjectRecord, { ownTextures = false } = {}): void {
  const { node } = record;
  if (!node) return;
  node.removeFromParent();
  releaseVisual(node, { textures: ownTextures });
  record.node = undefined;
}
