import { type LogicProject, savedAt, topBlocks } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import type { BlockRegistry } from '../language/blockRegistry.ts';
import type { LogicProgram } from '../language/program.ts';
import { compileBlock } from './compileBlock.ts';
import { blockRule, CompileError } from './compileError.ts';
import { logicDeclarations, sharedIds } from './declarations.ts';

/** The launcher's own settings. */
const RESERVED_SETTINGS = ['customModels', 'playerModel', 'noNpcs', 'friendlyFire', 'godMode', 'logic'];

/** Throws the first problem, as a sentence for the project's creator. */
export function compileLogicProject(project: LogicProject, registry = LOGIC): LogicProgram {
  const program = compileStacks(project, registry, () => true);
  const { stacks, huds, settings } = program;
  assert(stacks.length + huds.length > 0, 'Add an event stack or a HUD before running the project.');
  const check = blockRule(project);
  for (const { id, blockId } of settings) {
    check(
      project.kind === 'mode',
      'Launch settings belong to a game mode. Set the project type to Game mode.',
      blockId,
    );
    check(!RESERVED_SETTINGS.includes(id), `This launch setting ID is reserved: ${id}`, blockId);
  }
  return program;
}

/** They can be compiled before the packages are installed whose blocks the rest of the project uses. */
export const launchSettings = (project: LogicProject): LogicProgram['settings'] =>
  compileStacks(project, LOGIC, (type) => type === 'zb_launch_setting').settings;

/** Compiles the top-level blocks whose type is accepted, with everything in and below them. */
function compileStacks(
  project: LogicProject,
  registry: BlockRegistry,
  accepts: (type: unknown) => boolean,
): LogicProgram {
  const declarations = logicDeclarations(project, registry);
  const shared = sharedIds(declarations, registry, blockRule(project));
  const program: LogicProgram = {
    stacks: [],
    huds: [],
    settings: [],
    declarations,
    scriptVersion: 1,
    packages: [],
  };
  const ids = new Set<string>();
  for (const script of project.scripts) {
    const fail = (reason: string, block?: string): never => {
      throw new CompileError(`${script.name} — ${reason}`, script.id, block);
    };
    for (const block of topBlocks(script)) {
      const type = savedAt(block, 'type');
      if (!accepts(type)) continue;
      const definition = registry.get(type);
      const place = {
        kind: 'root',
        check: undefined,
        depth: 0,
        provided: definition?.provides ?? [],
      } as const;
      const node = compileBlock({ registry, program, shared, ids, fail }, block, place);
      const top = { ...node, script: script.name, scriptId: script.id };
      try {
        if (definition?.root) definition.root(top, program);
        else program.stacks.push(top);
      } catch (failure) {
        throw new CompileError(reasonOf(failure), script.id, node.id);
      }
    }
  }
  return program;
}
