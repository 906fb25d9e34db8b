import type { SavedBlock } from '#content/projects/logic/logicProject.ts';
import type { ScriptValue } from '#core/scriptValue.ts';
import type { EditorBlock, EditorLibrary } from './editorBlock.ts';
import type { Fields, LogicNode, LogicProgram, LogicStack } from './program.ts';
import type { RuntimeServices, StackContext, WaitToken } from './services.ts';
import type { BlockArg, Check } from './slots.ts';

export type Steps = Generator<WaitToken, void, void>;

/** What a block's behaviour receives. */
export interface BlockIo {
  readonly node: LogicNode;
  /** The values that the author chose, by field name. */
  readonly fields: Fields;
  readonly context: StackContext;
  readonly rt: RuntimeServices;
  /** Evaluates a value slot, anew at each call. */
  get(name: string): ScriptValue;
  /** Runs a statement slot to its end, skipping its waits. */
  body(name: string): void;
  /** Runs a statement slot as part of the stack, which may pause in it. */
  steps(name: string, additions?: StackContext): Steps;
  /** Charges one step to the budget. */
  step(): void;
  /** Values that last as long as this run of the stack. */
  local(name: string): ScriptValue;
  setLocal(name: string, value: unknown): void;
}

export interface HudSetting {
  readonly key: string;
  readonly label: string;
  readonly field: BlockArg;
}

/** A block's form, types and behaviour. It has exactly one of `output`, `previousStatement`, `event` and `root`. */
export interface BlockDefinition {
  /** Where the editor lists it: a category of the game, or one that `defineCategory` made. */
  readonly category: string;
  /** `%1`, `%2` … stand for the entries of `args0`. */
  readonly message0: string;
  readonly args0: readonly BlockArg[];
  readonly message1?: string;
  readonly args1?: readonly BlockArg[];
  /** The lowest script API version that has it; defaults to 1. */
  readonly apiVersion?: number;

  /** For a value: its type, such as "Number", "Text", "Boolean" or "Character". */
  readonly output?: string;
  /** Returns the value of a block with `output`. */
  value?(io: BlockIo): unknown;
  /** For a step of a stack: null fits any ordinary stack. */
  readonly previousStatement?: string | null;
  /** Null lets other steps follow. */
  readonly nextStatement?: string | null;
  /** Runs a step. A generator function may yield what `rt.wait` returns. */
  run?(io: BlockIo): unknown;
  /** For a block that starts a stack. */
  readonly event?: true;
  /** The host event that starts the stack, if `when` agrees. */
  readonly on?: string;
  when?(io: BlockIo): boolean;
  /** Adds what a top-level block describes to the program. */
  root?(node: LogicStack, program: LogicProgram): void;

  /** The context names that it offers to the blocks beneath, and the one that it must find above. */
  readonly provides?: readonly string[];
  readonly needs?: string;
  readonly needsMessage?: string;
  /** It declares a named thing, which blocks of type `reference` refer to. */
  readonly declaration?: { readonly reference: string; readonly names?: 'unique' | 'shared' };
  readonly reference?: true;
  /** For blocks whose slots, or their checks, depend on their fields. */
  args?(saved: SavedBlock): readonly BlockArg[];
  inputCheck?(arg: BlockArg, fields: Fields): Check;
  check?(saved: SavedBlock, fail: (reason: string) => never): void;

  /** A HUD element's layout; such a block has no behaviour. */
  readonly settings?: readonly HudSetting[];
  readonly socketMessage?: string;
  /** For the editor: inputs on separate rows; search words and initial fields; a hook on the built block. */
  readonly layout?: true;
  readonly palette?: { readonly search?: string; readonly fields?: Fields };
  editor?(block: EditorBlock, editor: EditorLibrary): void;
}

export interface RegisteredBlock extends BlockDefinition {
  readonly type: string;
  readonly owner: string;
}

/** The block's text without its placeholders. */
export const plainLabel = ({ message0 }: BlockDefinition): string => message0.replace(/ ?%\d+/g, '').trim();
