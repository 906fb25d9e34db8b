import { type LogicProject, savedAt, topBlocks } from '#content/projects/logic/logicProject.ts';
import { need } from '#core/checks.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import type { LogicProgram } from '../language/program.ts';
import { compileBlock } from './compileBlock.ts';
import { logicDeclarations, sharedIds } from './declarations.ts';

/** The launcher's own settings. */
const RESERVED_SETTINGS = ['customModels', 'playerModel', 'noNpcs', 'friendlyFire', 'godMode', 'logic'];

/** A problem in one script tab, with the id of the block at fault where there is one. */
export class CompileError extends Error {
  readonly scriptId: string;
  readonly block: string | undefined;

  constructor(message: string, scriptId: string, block: string | undefined) {
    super(message);
    this.scriptId = scriptId;
    this.block = block;
  }
}

/** Throws the first problem, as a sentence for the project's creator. */
export function compileLogicProject(project: LogicProject, registry = LOGIC): LogicProgram {
  const declarations = logicDeclarations(project, registry);
  const shared = sharedIds(declarations, registry);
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
      const definition = registry.get(savedAt(block, 'type'));
      const place = {
        kind: 'root',
        check: undefined,
        depth: 0,
        provided: definition?.provides ?? [],
      } as const;
      const node = compileBlock({ registry, program, shared, ids, fail }, block, place);
      if (definition?.root) definition.root(node, program);
      else program.stacks.push({ ...node, script: script.name, scriptId: script.id });
    }
  }
  const { stacks, huds, settings } = program;
  need(stacks.length + huds.length > 0, 'Add an event stack or a HUD before running the project.');
  need(
    settings.length === 0 || project.kind === 'mode',
    'Launch settings belong to a game mode. Set the project type to Game mode.',
  );
  for (const { id } of settings)
    need(!RESERVED_SETTINGS.includes(id), `This launch setting ID is reserved: ${id}`);
  return program;
}
