// Writes workspaces in code, in the form that the block editor saves.
import type { LogicScript, SavedBlock } from './logicProject.ts';

/** A slot's content. A number, text or Yes/No stands for its block, and an array for a stack. */
export type Plug = SavedBlock | readonly SavedBlock[] | number | string | boolean;
type Plugs = Readonly<Record<string, Plug>>;
export type BlockBuilders = ReturnType<typeof blockBuilders>;

const ORIGIN = { x: 48, y: 48 };

/** Blocks without an id of their own are numbered, from 1 for each set of builders. */
export function blockBuilders() {
  let count = 0;
  /** `type` is the engine's, without its prefix. */
  const block = (type: string, plugs?: Plugs, fields?: object, id?: string): SavedBlock => {
    const slots = Object.entries(plugs ?? {}).map(([name, plug]) => [name, { block: plugged(plug) }]);
    return {
      type: type.includes('.') ? type : `zb_${type}`,
      id: id ?? `example-${++count}`,
      ...(fields && { fields }),
      ...(slots.length > 0 && { inputs: Object.fromEntries(slots) }),
    };
  };
  const linked = (blocks: readonly SavedBlock[]): SavedBlock =>
    blocks.reduceRight((below, above) => ({ ...above, next: { block: below } }));
  const plugged = (plug: Plug): SavedBlock => {
    if (typeof plug === 'boolean') return block('boolean', {}, { VALUE: plug ? 'yes' : 'no' });
    if (typeof plug !== 'object')
      return block(typeof plug === 'number' ? 'number' : 'text', {}, { VALUE: plug });
    return Array.isArray(plug) ? linked(plug) : (plug as SavedBlock);
  };
  const ref = (type: string, id: string): SavedBlock => ({ ...block(type), extraState: { ref: id } });
  /** The subject defaults to the world. */
  const target = (id: string, subject = block('world')): Plugs => ({
    VARIABLE: ref('variable', id),
    SUBJECT: subject,
  });

  /** A tab with one stack. */
  const script = (id: string, name: string, ...stack: SavedBlock[]): LogicScript => ({
    id,
    name,
    workspace: { blocks: { languageVersion: 0, blocks: [{ ...linked(stack), ...ORIGIN }] } },
  });

  return {
    block,
    ref,
    script,
    /** Without this tab, the players of a game mode stay dead. */
    respawn: () =>
      script(
        'respawn',
        'Respawn',
        block('death_continued'),
        block('respawn_player', { PLAYER: block('player') }),
      ),
    give: (id: string, name: string, subject = block('world')) =>
      block('give', { SUBJECT: subject }, { NAME: name }, id),
    get: (id: string, subject?: SavedBlock) => block('value_of', target(id, subject)),
    set: (id: string, value: Plug, subject?: SavedBlock) =>
      block('set', { ...target(id, subject), VALUE: value }),
    change: (id: string, by: Plug, subject?: SavedBlock) =>
      block('change', { ...target(id, subject), VALUE: by }),
    list: (...items: Plug[]) =>
      items.reduce<SavedBlock>(
        (list, item) => block('list_add', { LIST: list, ITEM: item }),
        block('list_empty'),
      ),
    template: (text: string, ...values: Plug[]) =>
      block('format_text', Object.fromEntries(values.map((value, index) => [`VALUE_${index + 1}`, value])), {
        TEMPLATE: text,
      }),
    greater: (left: Plug, right: Plug) => block('compare', { LEFT: left, RIGHT: right }, { OP: 'gt' }),
    when: (test: Plug, then: Plug, otherwise?: Plug) =>
      otherwise
        ? block('if_else', { TEST: test, DO: then, ELSE: otherwise })
        : block('if', { TEST: test, DO: then }),
  };
}
