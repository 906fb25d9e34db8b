import { MAX_GLB_BYTES } from '#content/definitions/selfContainedGlb.ts';
import { embedModel } from '#content/projects/embeddedModel.ts';
import { inspectNpcAsset } from '#content/projects/npcs/inspectNpcAsset.ts';
import type { NpcEntry } from '#content/projects/npcs/npcProject.ts';
import { readNpcProjectDraft } from '#content/projects/npcs/readNpcProject.ts';
import type { SourceModelReport } from '#content/source/models/convertSourceModel.ts';
import { MAX_GMA_BYTES } from '#content/source/sourceGma.ts';
import { assert } from '#core/checks.ts';
import { parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import type { AnimationClip } from '#scene/three.ts';
import { freeModel } from '#studio/shared/viewport/modelSlot.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { refresh } from './refresh.ts';

const MAX_REPORTED_WARNINGS = 256;
const MAX_REPORTED_ANIMATIONS = 512;

export const isArchive = (file: File): boolean => /\.gma$/i.test(file.name);

/** Refuses a file that is too large before it is read. */
export async function readModelFile(file: File): Promise<ArrayBuffer> {
  assert(
    file.size <= (isArchive(file) ? MAX_GMA_BYTES : MAX_GLB_BYTES),
    'File exceeds the import limit (GLB 40 MiB, GMA 256 MiB).',
  );
  return file.arrayBuffer();
}

/** Replaces the selected NPC's model by a GLB, as one undo step. A refused file leaves the project as it was. */
export async function importBuffer(
  workshop: NpcWorkshop,
  buffer: ArrayBuffer,
  name: string,
  sourceReport?: SourceModelReport,
): Promise<void> {
  const parsed = await parseOutsideModel(buffer);
  const { importReport: _, ...kept } = workshop.current;
  const model = embedModel(`${name.replace(/\.[^.]*$/, '')}.glb`, new Uint8Array(buffer));
  const candidate: NpcEntry = {
    ...kept,
    model,
    // A new version of the same file keeps the bones and clips that the author chose.
    ...(kept.model?.name === model.name
      ? { animations: stillFound(kept, parsed.animations) }
      : { animations: {}, bones: {}, animationSource: 'included' }),
    ...(sourceReport && { importReport: importReportOf(sourceReport) }),
  };
  const { fit, bones, animations } = inspectNpcAsset(parsed.scene, parsed.animations, candidate);
  freeModel(parsed);

  const { project, selected, store, page, readOptions } = workshop;
  const npcs = project.npcs.with(selected, { ...candidate, fit, bones, animations });
  // Throws if the project could no longer be saved.
  store.replace(readNpcProjectDraft({ ...project, npcs }, readOptions));
  await refresh(workshop, { initial: true });
  page.note(
    workshop.inspection?.ok
      ? 'Model imported and fitted to player height.'
      : 'Model imported for inspection. Resolve the listed issues before export.',
  );
}

/** The assignments without those of clips that a new model lacks, for which others can be suggested. */
const stillFound = ({ animations, animationSource }: NpcEntry, clips: readonly AnimationClip[]) =>
  Object.fromEntries(
    Object.entries(animations).filter(
      ([, clip]) => clip === '' || animationSource === 'engine' || clips.some(({ name }) => name === clip),
    ),
  );

const importReportOf = ({ path, warnings, skippedAnimations }: SourceModelReport) => ({
  source: path,
  warnings: warnings.slice(0, MAX_REPORTED_WARNINGS),
  skippedAnimations: skippedAnimations.slice(0, MAX_REPORTED_ANIMATIONS),
});
