// The part of the block editor's API that the engine's editor hooks use. The language never imports that library.
import type { Check } from './slots.ts';

export interface EditorConnection {
  /** What it is connected to. */
  readonly targetConnection: EditorConnection | null;
  readonly disposed: boolean;
  getSourceBlock(): unknown;
  connect(other: EditorConnection): unknown;
}

interface EditorInput {
  readonly name: string;
  readonly connection: EditorConnection | null;
  setCheck(check: Check): EditorInput;
  appendField(field: unknown): EditorInput;
}

export interface EditorBlock {
  readonly inputList: readonly EditorInput[];
  /** A validator returns the value to take, or null to refuse it. */
  getField(name: string): { setValidator(validate: (value: string) => string | null): void } | null;
  getFieldValue(name: string): unknown;
  /** The outermost block of those that this one is connected to. */
  getRootBlock(): unknown;
  setFieldValue(value: unknown, name: string): void;
  getInput(name: string): EditorInput | null;
  appendValueInput(name: string): EditorInput;
  removeInput(name: string): unknown;
  /** Before null means to the end. */
  moveInputBefore(name: string, before: string | null): void;
  setTooltip(text: string): void;
}

export interface EditorLibrary {
  readonly FieldImage: new (
    url: string,
    width: number,
    height: number,
    alt: string,
    onClick: () => void,
  ) => unknown;
}
