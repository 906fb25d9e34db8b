// Builders for the rows of the block tables.
import type { BlockDefinition, BlockIo } from '../language/blockDefinition.ts';
import { type BlockArg, dropdown } from '../language/slots.ts';

export type BlockTable = Readonly<Record<string, BlockDefinition>>;
type Behavior<Result = unknown> = (io: BlockIo) => Result;
type More = Partial<BlockDefinition>;

export const RELATION_FIELD = dropdown('RELATION', [
  ['Friendly', 'ally'],
  ['Neutral', 'neutral'],
  ['Hostile', 'hostile'],
]);
export const yesNo = (name: string): BlockArg =>
  dropdown(name, [
    ['Yes', 'yes'],
    ['No', 'no'],
  ]);

/** The name that a declaring block gives. */
export const declaredName = ({ fields }: BlockIo): string => String(fields.NAME).trim();

export function shapes(category: string, apiVersion: number) {
  const form = (message0: string, args0: readonly BlockArg[]) => ({ category, apiVersion, message0, args0 });
  const value = (
    message: string,
    args: readonly BlockArg[],
    output: string,
    value: Behavior,
    more?: More,
  ): BlockDefinition => ({ ...form(message, args), output, value, ...more });
  return {
    form,
    value,
    action: (message: string, args: readonly BlockArg[], run: Behavior, more?: More): BlockDefinition => ({
      ...form(message, args),
      previousStatement: null,
      nextStatement: null,
      run,
      ...more,
    }),
    hat: (
      message: string,
      args: readonly BlockArg[],
      on: string,
      provides: readonly string[],
      when?: Behavior<boolean>,
    ): BlockDefinition => ({
      ...form(message, args),
      event: true,
      nextStatement: null,
      on,
      provides,
      when,
    }),
    /** Refers to a declaration; by default, its value is the declaration's id. */
    reference: (message: string, output: string, resolve: Behavior = ({ node }) => node.ref) =>
      value(message, [], output, resolve, { reference: true }),
    /** Reads a member of the context, beneath a block that provides the name in `needs`. */
    member: (message: string, output: string, key: string, needs: string, needsMessage?: string) =>
      value(message, [], output, ({ context }) => context[key], { needs, needsMessage }),
  };
}
