// The workbench's edits, made from the values of its controls.
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { MAX_PARTS } from '#content/documents/assemblyCheck.ts';
import type { ObjectProject } from '#content/projects/objects/objectProject.ts';
import { perAxis, V, type Vector3Tuple } from '#core/vector.ts';
import { carriedPose } from '#game/sandbox/construction/moveLoad.ts';
import type { Pose } from '#game/sandbox/construction/target.ts';
import { MathUtils } from '#scene/three.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import { orientation, quaternionToEuler } from '#simulation/objects/state/pose.ts';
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

/** The parts that are hinged or welded to one, also through others. */
function partsJoinedTo({ game: { objects } }: Workbench, part: ObjectHandle): ObjectHandle[] {
  const joints = objects.joints().filter(({ type }) => type !== 'rope');
  const found = new Set([part]);
  // Also visits what is added on the way.
  for (const one of found) {
    for (const { from, to } of joints) if (from === one || to === one) found.add(from).add(to);
  }
  return [...found].slice(1);
}

const poseOf = (placed: { readonly position: Vector3Tuple; readonly rotation: Vector3Tuple }): Pose => ({
  position: new V(...placed.position),
  rotation: orientation(placed.rotation),
});

/** What is joined to the part moves and turns with it: its joints would fling it there. */
export function placePart(workbench: Workbench): void {
  const { objects } = workbench.game;
  const { position, frozen } = workbench.fields;
  const rotation = perAxis((axis) => MathUtils.degToRad(workbench.fields.rotation[axis]));
  const part = workbench.roomObject(workbench.fields.part);
  const { definition, door, ...before } = objects.inspect(part);
  const from = poseOf(before);
  const to = poseOf({ position, rotation });
  workbench.editRoom(() => {
    objects.transform(part, { position, rotation });
    for (const other of partsJoinedTo(workbench, part)) {
      const pose = carriedPose(poseOf(objects.inspect(other)), from, to);
      objects.transform(other, {
        position: pose.position.toArray(),
        rotation: quaternionToEuler(pose.rotation, [0, 0, 0]),
      });
    }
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
