// What the compiler hands to the runtime.

import type { SessionField } from '#content/definitions/session/sessionField.ts';
import type { HudDocument } from '#content/definitions/ui/hudDocument.ts';
import type { ScriptData } from '#core/scriptValue.ts';

export type Fields = Readonly<ScriptData>;

/** One compiled block. It holds only what its definition names. */
export interface LogicNode {
  readonly type: string;
  readonly id: string;
  readonly fields: Fields;
  readonly inputs: Readonly<Record<string, LogicNode>>;
  /** The declaration that a reference or a shared declaration stands for. */
  ref?: string;
  next?: LogicNode;
}

/** The name and id of a script tab. */
interface InScript {
  readonly script: string;
  readonly scriptId: string;
}

/** A top-level block with everything in and below it. */
export interface LogicStack extends LogicNode, InScript {}

export interface CompiledHud extends InScript {
  readonly id: string;
  readonly layout: HudDocument;
  readonly bindings: {
    readonly id: string;
    readonly property: string;
    readonly value: LogicNode;
    readonly isBar: boolean;
  }[];
  readonly repeated: { readonly id: string; readonly list: LogicNode; readonly row: LogicNode | undefined }[];
}

export interface Declaration {
  /** Of the declaring block. */
  readonly id: string;
  /** The block type that refers to it. */
  readonly type: string;
  readonly name: string;
}

export interface LogicProgram {
  readonly stacks: LogicStack[];
  readonly huds: CompiledHud[];
  readonly settings: (SessionField & { readonly blockId: string })[];
  readonly declarations: ReadonlyMap<string, Declaration>;
  /** The highest API version among its blocks. */
  scriptVersion: number;
  /** The packages whose blocks it uses. */
  readonly packages: string[];
}
