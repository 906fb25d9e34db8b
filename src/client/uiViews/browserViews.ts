import type { UIViews } from '#game/presentation/uiViews.ts';
import { CanvasView } from './canvasView.ts';
import { DOMView } from './domView.ts';
import { WorldScreen } from './worldScreen.ts';

export const BROWSER_VIEWS: UIViews = {
  mount(tree, root, options) {
    if (!(root instanceof HTMLElement)) throw new Error('A UI view needs an element');
    return new DOMView(root, tree, options);
  },
  canvas: (tree, options) => new CanvasView(tree, options),
  screen: (tree, scene, options) => new WorldScreen(scene, tree, options),
};
