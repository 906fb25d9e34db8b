// The workbench's edits, made from the values of its controls.
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { MAX_PARTS } from '#content/documents/assemblyCheck.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { MathUtils } from '#scene/three.ts';
import type { Workbench } from './workbench.ts';

export function addPart(bench: Workbench): void {
  const { game, fields } = bench;
  bench.needSpace(1);
  bench.editRoom(() => {
    fields.part = String(game.objects.create(fields.template, { position: [0, 4, 0] }).id);
  });
}

export function removePart(bench: Workbench): void {
  const { objects } = bench.game;
  const part = bench.roomObject(bench.fields.part);
  if (bench.canRecord) bench.editRoom(() => objects.remove(part));
  else {
    // Removal is the way out of such a room, so it goes without an undo step.
    objects.remove(part);
    bench.refresh();
  }
}

export function placePart(bench: Workbench): void {
  const { objects } = bench.game;
  const { position, rotation, frozen } = bench.fields;
  const part = bench.roomObject(bench.fields.part);
  const { definition, door } = objects.inspect(part);
  bench.editRoom(() => {
    objects.transform(part, { position, rotation: perAxis((axis) => MathUtils.degToRad(rotation[axis])) });
    if (definition.physics.mode !== 'none' && !door) objects.freeze(part, frozen);
  });
}

export function wireParts(bench: Workbench): void {
  const { from, to, input } = bench.fields;
  bench.editRoom(() => bench.game.objects.connect(bench.roomObject(from), bench.roomObject(to), input));
}

export function joinParts(bench: Workbench): void {
  const { from, to, jointType: type, ropeLength: length } = bench.fields;
  // A rope hangs between the centres. Otherwise the object system finds the second anchor that keeps both in place.
  const settings = { type, length, ...(type === 'rope' && { anchorB: [0, 0, 0] as Vector3Tuple }) };
  bench.editRoom(() => bench.game.objects.joint(bench.roomObject(from), bench.roomObject(to), settings));
}

export function addAssembly(bench: Workbench, assembly: AssemblyDefinition): void {
  bench.needSpace(assembly.parts.length, `The workbench supports up to ${MAX_PARTS} parts`);
  bench.editRoom(() => bench.game.assemblies.restore(assembly, { position: [4, 4, 0] }));
}
