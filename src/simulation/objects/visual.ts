import { applyObjectTint } from '#scene/objectTint.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { ObjectRecord, ObjectVisual } from './objectRecord.ts';
import type { ObjectWorld } from './objectWorld.ts';

/** Shows the object as it is now; what was shown of it before is taken away. */
export function showObject(world: ObjectWorld, record: ObjectRecord, { ownTextures = false } = {}): void {
  const { presentation, scene, objectModels } = world;
  const visual: ObjectVisual = presentation.object?.(record, objectModels) ?? presentation.node();
  // A door shows its leaf itself.
  const [shape] = visual.children;
  if (record.door && shape) shape.visible = false;
  visual.scale.set(...record.renderScale);
  applyObjectTint(visual, record.renderTint);
  hideObject(record, { ownTextures });
  record.node = visual;
  poseVisual(record);
  scene.add(visual);
}

export function poseVisual({ node, position, rotation, on }: ObjectRecord): void {
  if (!node) return;
  node.position.fromArray(position);
  node.rotation.fromArray(rotation);
  if (node.objectLight) node.objectLight.visible = on;
}

/** Models share their textures, installed assets have their own. */
export function hideObject(record: ObjectRecord, { ownTextures = false } = {}): void {
  const { node } = record;
  if (!node) return;
  node.removeFromParent();
  releaseVisual(node, { textures: ownTextures });
  record.node = undefined;
}
