import type { CreatorCommand, CreatorTool } from '#content/documents/creatorTool.ts';
import type { ConstructionOwner, HeldBody } from '../construction/constructionState.ts';
import type { ConstructionTools } from '../construction/constructionTools.ts';
import type { SandboxCreatorMode } from './sandboxHooks.ts';

type ToolInput =
  | { readonly input: 'use' | 'throw' }
  | { readonly input: 'wheel'; readonly amount: number }
  | { readonly input: 'rotate'; readonly amount: readonly [dx: number, dy: number] };

export type ToolInputs = Readonly<Record<SandboxCreatorMode, ToolInput>>;
export type ToolCommand = CreatorCommand<ToolInputs>;

/** A tool gun's state, shared by the function modules of this folder. */
export interface ToolGunState extends ConstructionOwner {
  readonly creator: CreatorTool<ToolInputs>;
  readonly creatorMode: SandboxCreatorMode | undefined;
  readonly construction: ConstructionTools;
  held: HeldBody | undefined;
  distance: number;
  /** The buttons at the previous update, for edge detection. */
  wasUsing: boolean;
  wasAiming: boolean;
  place(): unknown;
}
