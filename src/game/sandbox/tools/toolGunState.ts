import type { CreatorTool } from '#content/documents/creatorTool.ts';
import type { ConstructionOwner, HeldBody } from '../construction/constructionState.ts';
import type { ConstructionTools } from '../construction/constructionTools.ts';
import type { SandboxCreatorMode } from './sandboxHooks.ts';

/** A tool gun's state, shared by the function modules of this folder. */
export interface ToolGunState extends ConstructionOwner {
  readonly creator: CreatorTool;
  readonly creatorMode: SandboxCreatorMode | undefined;
  readonly construction: ConstructionTools;
  held: HeldBody | undefined;
  distance: number;
  /** The buttons at the previous update, for edge detection. */
  wasUsing: boolean;
  wasAiming: boolean;
  place(): unknown;
}
