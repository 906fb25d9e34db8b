// The saved form of a logic project: script tabs that each hold a workspace of the block editor.
import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';

export const LOGIC_FORMAT_VERSION = 1;
/** Levels below a top-level block, counting both slots and stacking. */
export const MAX_DEPTH = 100;
export const MAX_BLOCKS = 4000;
export const INVALID_IDENTITY = 'The project name, ID or kind is invalid.';

/** Stricter than other packages' ids: the ids of its HUDs begin with it. */
export const isLogicProjectId = (value: unknown): value is string =>
  typeof value === 'string' && /^[a-z][a-z0-9-]{0,63}$/.test(value);

/** A block as the editor saves it. It comes from a file, so nothing about it is known. */
export type SavedBlock = Readonly<Record<string, unknown>>;

export interface LogicScript {
  readonly id: string;
  readonly name: string;
  readonly workspace: Readonly<Record<string, unknown>>;
}

export interface LogicProject {
  readonly version: typeof LOGIC_FORMAT_VERSION;
  readonly id: string;
  readonly name: string;
  readonly kind: 'mode' | 'addon';
  readonly scripts: readonly LogicScript[];
}

export const newLogicProject = (): LogicProject => ({
  version: LOGIC_FORMAT_VERSION,
  id: 'my-logic',
  name: 'My Logic',
  kind: 'addon',
  scripts: [{ id: 'main', name: 'Script 1', workspace: {} }],
});

/** Follows own keys through saved data; undefined where it has another shape. */
export function savedAt(value: unknown, ...keys: string[]): unknown {
  let at = value;
  for (const key of keys) {
    if (typeof at !== 'object' || at === null || !Object.hasOwn(at, key)) return undefined;
    at = (at as SavedBlock)[key];
  }
  return at;
}

export function topBlocks(script: unknown): readonly unknown[] {
  const blocks = savedAt(script, 'workspace', 'blocks', 'blocks');
  return Array.isArray(blocks) ? blocks : [];
}

export const savedSlots = ({ inputs }: SavedBlock): unknown[] =>
  isRecord(inputs) ? Object.values(inputs) : [];

/** The package that a block type belongs to; undefined for the engine's. */
export const packageOfType = (type: unknown): string | undefined =>
  typeof type === 'string' && type.includes('.') ? type.slice(0, type.indexOf('.')) : undefined;

/** Every block depth first: the block, its slots, the block below. It stops at twice the size of a valid project. */
export function savedBlocks(scripts: readonly unknown[]): SavedBlock[] {
  const found: SavedBlock[] = [];
  const pending = scripts.flatMap(topBlocks).reverse();
  while (pending.length > 0 && found.length < 2 * MAX_BLOCKS) {
    const block = pending.pop();
    if (!isRecord(block)) continue;
    found.push(block);
    for (const link of [...savedSlots(block), block.next].reverse()) pending.push(savedAt(link, 'block'));
  }
  return found;
}

interface LogicOutline {
  readonly id: string;
  readonly name: string;
  /** The packages whose blocks it uses. */
  readonly requires: string[];
  readonly hudCount: number;
}

/** What can be known of a project before the packages that define its blocks are installed. */
export function logicProjectOutline(input: unknown): LogicOutline {
  const { id, name, scripts } = fieldsOf(input);
  assert(isLogicProjectId(id) && typeof name === 'string' && Array.isArray(scripts), INVALID_IDENTITY);
  const requires = new Set(savedBlocks(scripts).flatMap(({ type }) => packageOfType(type) ?? []));
  const huds = scripts.flatMap(topBlocks).filter((block) => savedAt(block, 'type') === 'zb_create_hud');
  return { id, name, requires: [...requires], hudCount: huds.length };
}
