import { type UITree, validateTree } from '#content/definitions/ui/uiTree.ts';
import type { CleanUp } from '#core/disposal.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';

/** The UI component trees of one world. The presentation renders them. */
export class UIRegistry implements Restorable {
  readonly trees = new Map<string, UITree>();

  define(id: string, tree: unknown): void {
    if (this.trees.has(id)) throw new Error(`UI already defined: ${id}`);
    this.trees.set(id, validateTree(tree));
  }

  get(id: string): UITree {
    const tree = this.trees.get(id);
    if (!tree) throw new Error(`Unknown UI: ${id}`);
    return tree;
  }

  capture(): CleanUp {
    return captureGrowth(this.trees);
  }
}
