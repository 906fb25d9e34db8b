import type { UITree } from '#content/definitions/ui/uiTree.ts';
import type { Object3D } from '#scene/three.ts';

/** A mounted panel. It renders nothing until its first update. */
export interface UIView {
  update(state: object): void;
  dispose(): void;
}

/** Renders package panels; implemented by hosts that have a DOM. */
export interface UIViews {
  /** Renders into a DOM element. */
  mount(tree: UITree, root: object, options?: object): UIView;
  /** Renders to a canvas, for use as a texture. */
  canvas(tree: UITree, options?: object): UIView;
  /** Renders to an in-world screen. */
  screen(tree: UITree, scene: Object3D, options?: object): UIView;
}
