// The workbench's edits, made from the values of its controls.
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { MAX_PARTS } from '#content/documents/assemblyCheck.ts';
import type { ObjectProject } from '#content/projects/objects/objectProject.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { MathUtils } from '#scene/three.ts';
import type { Workbench } from './workbench.ts';

/** What `addPart` can add. The room has the pack's objects under an id of its own, so installed copies are left out. */
export function partTemplates({ game }: Workbench, { id, objects }: ObjectProject) {
  const installed = new Set(objects.map((entry) => `${id}.${entry.id}`));
  return game.objects.definitions().filter((definition) => !installed.has(definition.id));
}

export function addPart(workbench: Workbench): void {
  const { game, fields } = workbench;
  workbench.needSpace(1);
  workbench.editRoom(() => {
    fields.part = String(game.objects.create(fields.template, { position: [0, 4, 0] }).id);
  });
}

export function removePart(workbench: Workbench): void {
  const { objects } = workbench.game;
  const part = workbench.roomObject(workbench.fields.part);
  if (workbench.canRecord) workbench.editRoom(() => objects.remove(part));
  else {
    // Removal is the way out of such a room, so it goes without an undo step.
    objects.remove(part);
    workbench.refresh();
  }
}

export function placePart(workbench: Workbench): void {
  const { objects } = workbench.game;
  const { position, rotation, frozen } = workbench.fields;
  const part = workbench.roomObject(workbench.fields.part);
  const { definition, door } = objects.inspect(part);
  workbench.editRoom(() => {
    objects.transform(part, { position, rotation: perAxis((axis) => MathUtils.degToRad(rotation[axis])) });
    if (definition.physics.mode !== 'none' && !door) objects.freeze(part, frozen);
  });
}

export function wireParts(workbench: Workbench): void {
  const { from, to, input } = workbench.fields;
  workbench.editRoom(() =>
    workbench.game.objects.connect(workbench.roomObject(from), workbench.roomObject(to), input),
  );
}

export function joinParts(workbench: Workbench): void {
  const { from, to, jointType: type, ropeLength: length } = workbench.fields;
  // A rope hangs between the centres. Otherwise the object system finds the second anchor that keeps both in place.
  const settings = { type, length, ...(type === 'rope' && { anchorB: [0, 0, 0] as Vector3Tuple }) };
  workbench.editRoom(() =>
    workbench.game.objects.joint(workbench.roomObject(from), workbench.roomObject(to), settings),
  );
}

export function addAssembly(workbench: Workbench, assembly: AssemblyDefinition): void {
  workbench.needSpace(assembly.parts.length, `The workbench supports up to ${MAX_PARTS} parts`);
  workbench.editRoom(() => workbench.game.assemblies.restore(assembly, { position: [4, 4, 0] }));
}
