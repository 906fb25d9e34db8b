import { type LogicProject, savedBlocks } from '#content/projects/logic/logicProject.ts';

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

/** Like `need`, for a rule that a block of the project may break. */
export type BlockRule = (holds: unknown, message: string, block: string) => void;

export const blockRule =
  ({ scripts }: LogicProject): BlockRule =>
  (holds, message, block) => {
    if (holds) return;
    const script = scripts.find((one) => savedBlocks([one]).some(({ id }) => id === block));
    throw script ? new CompileError(message, script.id, block) : new Error(message);
  };
