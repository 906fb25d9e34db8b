// The building tool shared by the game and the Studio. It tracks its mode; its host authorizes and executes commands.
import { type OpenTable, openTable } from '#content/stock/openTable.ts';

export const CREATOR_MODES = Object.freeze(['spawn', 'manipulate', 'configure', 'terrain'] as const);
export type CreatorMode = (typeof CREATOR_MODES)[number];

/** 0xRRGGBB tints for each mode and for invalid actions. */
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

/** The fixed mode of each tool kind. Packages add kinds, and most kinds have no mode. */
export const ITEM_TOOL_MODES: Readonly<OpenTable<typeof modesOfKinds, CreatorMode>> = Object.freeze(
  openTable<typeof modesOfKinds, CreatorMode>(modesOfKinds),
);

/** The kind of the multi-mode tool. The current mode is stored on its holder. */
export const CREATOR_ITEM_KIND = 'creator';

/** The model of the multi-mode tool in each mode. */
export const TOOL_MODELS = Object.freeze({
  spawn: 'spawnTool',
  manipulate: 'gravityTool',
  configure: 'configureTool',
  terrain: 'terrainTool',
} as const satisfies Record<CreatorMode, string>);

/** The held model for a mode. */
export const creatorModel = (mode: string | undefined): string =>
  TOOL_MODELS[isCreatorMode(mode) ? mode : 'spawn'];

/** A character holding an item, which may be a tool. */
interface ToolUser {
  readonly item?: { readonly def: object };
}

interface ToolStatus {
  readonly creatorMode?: unknown;
}

/** The effective kind of a character's tool: the tool gun acts as the item that its mode corresponds to. */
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

/** The fields of each mode's commands. */
type CommandFields = { readonly [Mode in CreatorMode]?: object };
type AnyFields = Record<CreatorMode, Readonly<Record<string, unknown>>>;

/** What a host executes: the fields of one mode, and that mode as the action. */
export type CreatorCommand<Fields extends CommandFields = AnyFields> = {
  [Mode in keyof Fields]: { readonly action: Mode } & Fields[Mode];
}[keyof Fields];

export interface CreatorToolHost<Fields extends CommandFields = AnyFields, Result = unknown> {
  execute(command: CreatorCommand<Fields>): Result;
  /** Whether a mode is currently allowed. Without this method, none is. */
  allows?(mode: CreatorMode): boolean;
}

/** Sends its host commands for the current mode. Permission is checked each time, since the host may revoke it. */
export class CreatorTool<Fields extends CommandFields = AnyFields, Result = unknown> {
  #mode: CreatorMode = 'spawn';
  readonly #host: CreatorToolHost<Fields, Result>;

  constructor(host: CreatorToolHost<Fields, Result>) {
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

  /** Returns undefined and keeps the current mode when the new one is unavailable. */
  trySelect(mode: unknown): CreatorMode | undefined {
    if (!this.allows(mode)) return undefined;
    this.#mode = mode;
    return mode;
  }

  /** The fields must be those of the current mode. */
  submit<Mode extends keyof Fields>(fields: Fields[Mode]): Result {
    if (!this.allows(this.#mode)) throw new Error('Creator tool action is not permitted');
    return this.#host.execute({ ...fields, action: this.#mode } as CreatorCommand<Fields>);
  }
}

const isCreatorMode = (mode: unknown): mode is CreatorMode =>
  (CREATOR_MODES as readonly unknown[]).includes(mode);
