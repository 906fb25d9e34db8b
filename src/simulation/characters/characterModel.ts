// Manages a character's rendered model. Headless worlds use an empty node instead.
import { CREATOR_ITEM_KIND, creatorModel } from '#content/documents/creatorTool.ts';
import { Mesh } from '#scene/three.ts';
import type { CharacterState } from './characterState.ts';
import type { CharacterModel } from './characterWorld.ts';

export const createModel = ({ world, shirt, body, variation }: CharacterState, id: string): CharacterModel =>
  world.presentation.character(shirt, [], id, body, variation);

/** Removes the model from the scene and frees its geometry. */
export function disposeModel(model: CharacterModel): void {
  model.group.removeFromParent();
  if (model.dispose) {
    model.dispose();
    return;
  }
  model.group.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
}

/** Replaces the model, unless a ragdoll is using it. */
export function replaceModel(character: CharacterState, id: string, force = false): void {
  if ((id === character.modelId && !force) || character.ragdoll) return;
  const old = character.model;
  const model = createModel(character, id);
  const { group } = model;
  group.position.copy(old.group.position);
  group.rotation.copy(old.group.rotation);
  group.visible = old.group.visible;
  old.group.parent?.add(group);
  disposeModel(old);
  character.modelId = id;
  character.model = model;
  character.lookDirty = true;
  character.heldModel = undefined;
  showHeld(character);
}

/** Updates the model's held item if it has changed. */
export function showHeld(character: CharacterState): void {
  const { def } = character.item;
  const attachments = def.kind === 'gun' ? (def.attachmentIds ?? []) : [];
  const isCreatorTool = def.kind === 'tool' && def.tool === CREATOR_ITEM_KIND;
  const model = isCreatorTool ? creatorModel(character.creatorMode) : def.model;
  const shown = `${model ?? ''}|${attachments}`;
  if (shown === character.heldModel) return;
  character.heldModel = shown;
  character.model.setHeld(model, attachments, def);
}

/** Poses the model. Hides it once the corpse is removed or has turned into a bag. */
export function poseModel(character: CharacterState, dt: number): void {
  character.world.presentation.updateCharacter?.(character, dt);
  const { corpse } = character;
  if (corpse && (corpse.removed || corpse.phase === 'bag')) character.model.group.visible = false;
}
