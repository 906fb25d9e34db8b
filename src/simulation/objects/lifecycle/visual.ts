import { applyObjectTint } from '#scene/objectTint.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import type { ObjectRecord, ObjectVisual } from '../state/objectRecord.ts';
import type { ObjectWorld } from '../state/objectWorld.ts';

/** Creates the object's visual, replacing any previous one. */
export function createVisual(world: ObjectWorld, record: ObjectRecord, { ownTextures = false } = {}): void {
  const { presentation, scene, objectModels } = world;
  const visual: ObjectVisual = presentation.object?.(record, objectModels) ?? presentation.node();
  visual.scale.set(...record.renderScale);
  applyObjectTint(visual, record.renderTint);
  if (record.node) replaceVisual(record.node, visual, { textures: ownTextures });
  record.node = visual;
  poseVisual(record);
  scene.add(visual);
}

/** Disposes a visual once the next one shows its model. Otherwise things would vanish for a moment when they break. */
export function replaceVisual(old: ObjectVisual, next: ObjectVisual, options: { textures: boolean }): void {
  const release = (): void => releaseVisual(old.removeFromParent(), options);
  if (!next.ready) {
    release();
    return;
  }
  if (old.objectLight) old.objectLight.visible = false;
  old.position.set(0, 0, 0);
  old.rotation.set(0, 0, 0);
  old.scale.set(1, 1, 1);
  next.add(old);
  void next.ready.then(release);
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
