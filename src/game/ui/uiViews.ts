import type { UITree } from '#content/definitions/uiTree.ts';
import type { Object3D } from '#scene/three.ts';

/** A panel that is shown. It draws nothing until it is given a state. */
export interface UIView {
  update(state: object): void;
  dispose(): void;
}

/** Whoever has a page shows the panels of packages there. */
export interface UIViews {
  /** In an element of the page. */
  mount(tree: UITree, root: object, options?: object): UIView;
  /** As a picture, for textures. */
  canvas(tree: UITree, options?: object): UIView;
  /** On a screen that stands in the world. */
  screen(tree: UITree, scene: Object3D, options?: object): UIView;
}
