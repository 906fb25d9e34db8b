import { assert } from '#core/checks.ts';
import type { World } from '#game/world/world.ts';
import { useConnection } from './connections.ts';
import {
  type ConstructionAction,
  type ConstructionSettings,
  constructionSettings,
} from './constructionSettings.ts';
import type { ConstructionOwner, ConstructionState, StagedMove } from './constructionState.ts';
import { type ConstructionStatus, constructionStatus } from './constructionStatus.ts';
import { useFreeze } from './freezing.ts';
import { pushEntry, type UndoEntry, type UndoResult, undoNewest } from './history.ts';
import { beginMove, commitMove } from './movePreview.ts';
import { isAllowed } from './permission.ts';
import { pickTarget } from './picking.ts';
import type { ConstructionTarget, PickedTarget } from './target.ts';

/** One participant's building tools: move, freeze, weld, hinge, rope and wire, with an undo history. */
export class ConstructionTools implements ConstructionState {
  readonly tool: ConstructionOwner;
  readonly world: World;
  action: ConstructionAction = 'grab';
  axis: ConstructionSettings['axis'] = 'y';
  length = 3;
  input: ConstructionSettings['input'] = 'power';
  first: ConstructionTarget | undefined;
  move: StagedMove | undefined;
  /** Newest last. */
  readonly history: UndoEntry[] = [];
  readonly joints = new Set<() => boolean>();
  /** The reason if the last undo ended with a lasting refusal, until the next step. */
  #lastRefusal: string | undefined;

  constructor(tool: ConstructionOwner) {
    this.tool = tool;
    this.world = tool.world;
  }

  /** Omitted settings are reset to their defaults. */
  configure(action: ConstructionAction, settings: Partial<ConstructionSettings> = {}): void {
    const checked = constructionSettings(action, settings);
    this.interrupt();
    Object.assign(this, checked);
  }

  /** Drops the first endpoint and the staged move. */
  deselect(): void {
    this.first = undefined;
    this.move = undefined;
  }

  /** Ends whatever is in progress: the selection, the staged move and the gravity tool's hold. */
  interrupt(): void {
    this.deselect();
    this.tool.release();
  }

  allowed(target: ConstructionTarget, action = this.action): boolean {
    return isAllowed(this.tool, target, action);
  }

  pick(): PickedTarget | undefined {
    return pickTarget(this.world, this.tool.character);
  }

  state(): ConstructionStatus {
    return constructionStatus(this);
  }

  beginMove(target: ConstructionTarget | undefined): boolean {
    return beginMove(this, target);
  }

  commitMove(): void {
    commitMove(this);
  }

  /** One click of the current action, other than "grab". Throws if it is refused. */
  use(): void {
    const { action } = this;
    const target = this.pick();
    assert(target, 'Aim at a prop or workshop object within 25 meters');
    assert(this.allowed(target), 'You can only build with your own spawned objects');
    if (action === 'freeze' || action === 'unfreeze') useFreeze(this, target);
    else if (action !== 'grab') useConnection(this, action, target);
  }

  /** The participant's joints that still exist. */
  jointCount(): number {
    for (const exists of this.joints) if (!exists()) this.joints.delete(exists);
    return this.joints.size;
  }

  remember(entry: UndoEntry): void {
    this.#lastRefusal = undefined;
    pushEntry(this.history, entry);
  }

  /** Letting go records the hold as the newest step, so undoing during a hold puts the thing back. */
  undo(): UndoResult | undefined {
    this.interrupt();
    const result = undoNewest(this.history, this.#lastRefusal);
    this.#lastRefusal = result?.kind === 'blocked' && result.isLasting ? result.reason : undefined;
    return result;
  }

  clear(): void {
    this.deselect();
    this.history.length = 0;
  }
}
