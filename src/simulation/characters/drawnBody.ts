// The model that shows a character. Headless worlds have an empty node in its place.
import { Mesh } from '#scene/three.ts';
import type { CharacterModel } from './characterWorld.ts';
import type { Person } from './person.ts';

export const makeModel = ({ world, shirt, body }: Person, id: string): CharacterModel =>
  world.presentation.character(shirt, [], id, body);

/** Takes the model out of the scene for good. */
export function freeModel(model: CharacterModel): void {
  model.group.removeFromParent();
  if (model.dispose) {
    model.dispose();
    return;
  }
  model.group.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
}

/** Puts another model in the place of the present one, unless a falling body shows it. */
export function replaceModel(person: Person, id: string, force = false): void {
  if ((id === person.modelId && !force) || person.ragdoll) return;
  const old = person.model;
  const model = makeModel(person, id);
  const { group } = model;
  group.position.copy(old.group.position);
  group.rotation.copy(old.group.rotation);
  group.visible = old.group.visible;
  old.group.parent?.add(group);
  freeModel(old);
  person.modelId = id;
  person.model = model;
  person.lookDirty = true;
  person.heldModel = undefined;
  showHeld(person);
}

/** Puts the item in hand into the model's hands, if it shows another one. */
export function showHeld(person: Person): void {
  const { def } = person.item;
  const attachments = def.kind === 'gun' ? (def.attachmentIds ?? []) : [];
  const shown = `${def.model ?? ''}|${attachments}`;
  if (shown === person.heldModel) return;
  person.heldModel = shown;
  person.model.setHeld(def.model, attachments, def);
}

/** Shows the body as it is now; what was searched to the end or put into a bag is not shown. */
export function poseModel(person: Person, dt: number): void {
  person.world.presentation.updateCharacter?.(person, dt);
  const { corpse } = person;
  if (corpse && (corpse.removed || corpse.phase === 'bag')) person.model.group.visible = false;
}
