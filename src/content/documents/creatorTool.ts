// The building tool of the game and of the Studio alike. It knows its modes; whether one may be used, and what is
// then done, is up to whoever holds the tool.
import { type OpenTable, openTable } from '#content/stock/openTable.ts';

export const CREATOR_MODES = Object.freeze(['spawn', 'manipulate', 'configure', 'terrain'] as const);
export type CreatorMode = (typeof CREATOR_MODES)[number];

/** 0xRRGGBB: what a mode tints, and whatever would be refused. */
export const TOOL_PALETTE = Object.freeze({
  spawn: 0x54df86,
  manipulate: 0x4da6ff,
  configure: 0xffbc45,
  terrain: 0xc279ff,
  invalid: 0xff4f64,
} as const satisfies Record<CreatorMode | 'invalid', number>);

const modesOfKinds = {
  spawn: 'spawn',
  gravity: 'manipulate',
  configure: 'configure',
  terrain: 'terrain',
} as const;

/** The mode that an item is fixed in, by its kind of tool. Kinds come from packages too, and most have none. */
export const ITEM_TOOL_MODES: Readonly<OpenTable<typeof modesOfKinds, CreatorMode>> = Object.freeze(
  openTable<typeof modesOfKinds, CreatorMode>(modesOfKinds),
);

/** The kind of the tool that changes its mode. Its holder keeps the mode. */
export const CREATOR_ITEM_KIND = 'creator';

const heldModels = openTable<object, string>({
  spawn: 'spawnTool',
  manipulate: 'gravityTool',
  configure: 'configureTool',
  terrain: 'terrainTool',
});

/** What the tool looks like in the hand. */
export const creatorModel = (mode: string | undefined): string => heldModels[mode ?? ''] ?? 'spawnTool';

/** Somebody with an item in hand, which may be a tool. */
interface ToolUser {
  readonly item?: { readonly def: object };
}

interface ToolStatus {
  readonly creatorMode?: unknown;
}

/** The kind of tool that somebody's hands work with: the tool gun is used like the item that its mode stands for. */
export function activeToolKind(
  { item }: ToolUser,
  status?: ToolStatus | (() => ToolStatus | undefined),
): string | undefined {
  const { tool: kind }: { tool?: string } = item?.def ?? {};
  if (kind !== CREATOR_ITEM_KIND) return kind;
  const mode = (typeof status === 'function' ? status() : status)?.creatorMode;
  if (mode === 'spawn') return 'spawn';
  return mode === 'manipulate' ? 'gravity' : kind;
}

export interface CreatorToolHost<Result = unknown> {
  execute(command: Record<string, unknown> & { action: CreatorMode }): Result;
  /** Whether a mode may be used now; without an answer none may. */
  allows?(mode: CreatorMode): boolean;
}

/** Hands its host a command for the mode it is in. The host is asked each time, as it may take a mode back. */
export class CreatorTool<Result = unknown> {
  #mode: CreatorMode = 'spawn';
  readonly #host: CreatorToolHost<Result>;

  constructor(host: CreatorToolHost<Result>) {
    this.#host = host;
  }

  get mode(): CreatorMode {
    return this.#mode;
  }

  allows(mode: unknown): mode is CreatorMode {
    return isCreatorMode(mode) && this.#host.allows?.(mode) === true;
  }

  select(mode: unknown): CreatorMode {
    const selected = this.trySelect(mode);
    if (!selected) throw new Error('Creator tool mode is unavailable');
    return selected;
  }

  /** Answers nothing, and keeps the mode, when the new one is unavailable. */
  trySelect(mode: unknown): CreatorMode | undefined {
    if (!this.allows(mode)) return undefined;
    this.#mode = mode;
    return mode;
  }

  submit(fields: Readonly<Record<string, unknown>>): Result {
    if (!this.allows(this.#mode)) throw new Error('Creator tool action is not permitted');
    return this.#host.execute({ ...fields, action: this.#mode });
  }
}

const isCreatorMode = (mode: unknown): mode is CreatorMode =>
  (CREATOR_MODES as readonly unknown[]).includes(mode);
