import type { UITree } from '#content/definitions/ui/uiTree.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';

/** A mounted panel. It renders nothing until its first update. */
export interface UIView {
  update(state: object): void;
  dispose(): void;
}

export interface UIViewOptions {
  /** Called with the action of a clicked button. */
  onAction?(action: string): void;
}

export interface UICanvasOptions extends UIViewOptions {
  /** Pixels, 64 to 2048; defaults to 512. */
  readonly width?: number;
  /** Pixels, 64 to 2048; defaults to 512. */
  readonly height?: number;
}

export interface UIScreenOptions extends UICanvasOptions {
  /** The panel's centre. */
  readonly position?: Vector3Like;
  /** Radians; at 0 the panel faces +Z. */
  readonly yaw?: number;
  /** 0.1 to 20; defaults to 2. */
  readonly widthMeters?: number;
  /** 0.1 to 20; defaults to 2. */
  readonly heightMeters?: number;
}

/** Renders package panels; implemented by hosts that have a DOM. */
export interface UIViews {
  /** Renders into a DOM element. */
  mount(tree: UITree, root: object, options?: UIViewOptions): UIView;
  /** Renders to a canvas, for use as a texture. */
  canvas(tree: UITree, options?: UICanvasOptions): UIView;
  /** Renders to an in-world screen. */
  screen(tree: UITree, scene: Object3D, options?: UIScreenOptions): UIView;
}
