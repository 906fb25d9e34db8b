import type { LightingSettings } from '#content/stock/lighting.ts';
import type { Bounds } from '#core/bounds.ts';
import type { V } from '#core/vector.ts';
import type {
  Camera,
  Color,
  DirectionalLight,
  HemisphereLight,
  Object3D,
  PerspectiveCamera,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';
import type { GraphicsSettings } from '../settings/graphicsSettings.ts';

/** The map's static meshes; without bounds, the box around them counts. */
export interface MapGeometry {
  readonly chunks: readonly Object3D[];
  readonly bounds?: Bounds;
}

/** A window's renderer, scene, camera and lights. */
export interface Stage {
  readonly renderer: WebGLRenderer;
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  /** The sun by day, the moon by night. */
  readonly sun: DirectionalLight;
  /** The ambient light from the sky. */
  readonly hemi: HemisphereLight;
  /** Linear colour; `setSky` writes it. */
  readonly sky: Color;
  /** The fog above the water, kept while the camera is below. Distances in metres; `scale` multiplies both. */
  readonly air: { readonly color: Color; near: number; far: number; scale: number };
  /** From the point that the sun follows to the sun, in metres. */
  readonly sunOffset: V;
  /** Read every frame. */
  graphics: GraphicsSettings;
  readonly underwater: boolean;
  /** The world's lighting applied last. */
  lighting?: LightingSettings;
  /** Towards the visible sun while the hours of the day pass. */
  skySun?: V;
  mapGeometry?: MapGeometry;
  setSky(color: Color): void;
  setUnderwater(on: boolean): void;
  /** Keeps the sun's shadows over a point. */
  followSun(point: V): void;
  /**
   * Compiles the shaders and uploads the meshes of everything in the scene, in slices that keep the page responsive.
   * Of `models`, whose copies may enter the scene later, it compiles the shaders only.
   */
  compile(models?: readonly Object3D[]): Promise<void>;
  /** Draws one frame. */
  render(): void;
  /** Frees what drawing has allocated; a later `render` makes it again. */
  disposeRendering(): void;
  /** Disposes the stage, its renderer and its canvas. */
  dispose(): void;
}

/** A stage without its render path. */
export type BareStage = Omit<Stage, 'compile' | 'render' | 'disposeRendering'>;

/** Tests the projection matrix, because a camera's projection can be replaced. */
export const isPerspective = (camera: Camera): boolean => camera.projectionMatrix.elements[11] === -1;
