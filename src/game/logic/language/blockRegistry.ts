import type { SavedBlock } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { withFields } from '#core/plainData.ts';
import type { BlockDefinition, RegisteredBlock } from './blockDefinition.ts';
import type { BlockArg } from './slots.ts';

export const ENGINE = 'engine';
const SHAPES = ['output', 'previousStatement', 'event', 'root'];

/** The block types and palette categories, both in palette order. */
export class BlockRegistry {
  readonly blocks = new Map<string, RegisteredBlock>();
  /** Colours by name. */
  readonly categories = new Map<string, string>();

  /** The first definition of a name wins. */
  defineCategory(name: string, color: string): void {
    const isValid =
      typeof name === 'string' && name && typeof color === 'string' && /^#[\da-f]{6}$/i.test(color);
    assert(isValid, 'A block category needs a name and a #rrggbb color.');
    if (!this.categories.has(name)) this.categories.set(name, color);
  }

  /** An owner may define its type again: a package is installed once for each world. */
  define(type: string, definition: BlockDefinition, owner = ENGINE): void {
    const prefix = owner === ENGINE ? 'zb_' : `${owner}.`;
    const isType = typeof type === 'string' && type.startsWith(prefix) && /^[\w.-]{4,96}$/.test(type);
    assert(isType, `Block type "${type}" must start with "${prefix}".`);
    assert((this.get(type)?.owner ?? owner) === owner, `Block type "${type}" is already defined.`);
    const block = withFields(definition, { type, owner });
    const { category, message0, args0 } = block;
    assert(this.categories.has(category), `Block "${type}" uses the undefined category "${category}".`);
    assert(typeof message0 === 'string' && Array.isArray(args0), `Block "${type}" needs message0 and args0.`);
    const [shape, ...others] = SHAPES.filter((key) => Object.hasOwn(block, key));
    assert(
      shape && others.length === 0,
      `Block "${type}" must be exactly one of: value, action, event or root.`,
    );
    if (shape === 'output' || shape === 'previousStatement') {
      const behavior = shape === 'output' ? 'value' : 'run';
      assert(
        block.settings || typeof block[behavior] === 'function',
        `Block "${type}" needs a ${behavior}() function.`,
      );
    }
    assert(
      shape !== 'event' || typeof block.on === 'string',
      `Event block "${type}" needs on: the host event that starts it.`,
    );
    this.blocks.set(type, Object.freeze(block));
  }

  removeOwner(owner: string): void {
    for (const [type, block] of this.blocks) if (block.owner === owner) this.blocks.delete(type);
  }

  get(type: unknown): RegisteredBlock | undefined {
    return this.blocks.get(type as string);
  }

  has(type: unknown): boolean {
    return this.blocks.has(type as string);
  }

  /** The fields and slots of a saved block, in order. */
  args(definition: BlockDefinition, saved: SavedBlock): readonly BlockArg[] {
    const { settings = [], args0, args1 = [] } = definition;
    return definition.args?.(saved) ?? [...settings.map(({ field }) => field), ...args0, ...args1];
  }
}
