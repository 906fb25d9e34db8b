// Object Workshop packs for tests.
import { addObjectPreset } from '#content/projects/objects/addObjectPreset.ts';
import { newObjectProject, type ObjectProject } from '#content/projects/objects/objectProject.ts';

/** A new project with presets added. */
export const packOf = (...presets: string[]): ObjectProject =>
  presets.reduce<ObjectProject>(
    (project, preset) => addObjectPreset(project, preset).project,
    newObjectProject(),
  );
