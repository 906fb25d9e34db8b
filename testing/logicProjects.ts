// Logic projects for tests and benchmarks.
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { type LogicProject, newLogicProject, type SavedBlock } from '#content/projects/logic/logicProject.ts';
import { exportLogicFiles } from '#game/logic/compiler/readProject.ts';
import { bundledPackage, type PackageFiles } from './testContent.ts';

/** A project with these stacks, all in the tab "Main". */
export function projectOf(
  stacks: readonly (readonly SavedBlock[])[],
  more: Partial<LogicProject> = {},
): LogicProject {
  const { script } = blockBuilders();
  const blocks = stacks.flatMap(
    (stack) => (script('', '', ...stack).workspace.blocks as { blocks: unknown[] }).blocks,
  );
  return {
    ...newLogicProject(),
    scripts: [{ id: 'main', name: 'Main', workspace: { blocks: { blocks } } }],
    ...more,
  };
}

/** The exported package, where it would be installed. */
export function exported(project: LogicProject): PackageFiles {
  return bundledPackage(exportLogicFiles(project), project.kind === 'mode' ? 'gamemodes' : 'addons');
}
