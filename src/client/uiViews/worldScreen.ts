/*
 * Shows a canvas as the texture of a flat rectangle in the 3D scene, and turns a ray that hits the
 * rectangle into a click at the matching texture coordinates. The base class has to be constructed
 * first, since the material needs its texture. After disposal the mesh is out of the scene.
 */
import { number } from '#content/definitions/ui/uiResolution.ts';
import type { UITree } from '#content/definitions/ui/uiTree.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { UIScreenOptions } from '#game/presentation/uiViews.ts';
import {
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Raycaster,
} from '#scene/three.ts';
import type { WorldPoint } from '#sdk/hud/modeView.ts';
import { CanvasView } from './canvasView.ts';

/**
 * Keeps a panel side between 0.1 and 20 metres, so 50 becomes 20.
 */
const side = (metres: unknown): number => clamp(number(metres, 2), 0.1, 20);

/** A canvas view on a flat panel in the world. */
export class WorldScreen extends CanvasView {
  readonly mesh: Mesh<PlaneGeometry, MeshBasicMaterial>;

  constructor(scene: Object3D, tree: UITree, options: UIScreenOptions = {}) {
    super(tree, options);
    const { position = { x: 0, y: 2, z: 0 }, yaw = 0, widthMeters, heightMeters } = options;
    this.mesh = new Mesh(
      new PlaneGeometry(side(widthMeters), side(heightMeters)),
      new MeshBasicMaterial({ map: this.texture, side: DoubleSide }),
    );
    this.mesh.position.copy(position);
    this.mesh.rotation.y = yaw;
    scene.add(this.mesh);
    // Rays are tested against the world matrix, which is otherwise renewed only at rendering. This
    // lets a ray hit the panel before its first frame.
    this.mesh.updateWorldMatrix(true, false);
  }

  /** Clicks where a ray hits the panel within `range` metres. Obstacles in between are ignored. */
  interact(origin: WorldPoint, direction: WorldPoint, range = 4): boolean {
    // The direction has to have length 1 for `range` to count in metres.
    const ray = new Raycaster(new V().copy(origin), new V().copy(direction).normalize(), 0, range);
    const uv = ray.intersectObject(this.mesh, false)[0]?.uv;
    return uv !== undefined && this.activate(uv.x, uv.y);
  }

  override dispose(): void {
    if (this.disposed) return;
    this.mesh.removeFromParent();
    // Removing a mesh from the scene doesn't free its GPU resources.
    this.mesh.geometry.dispose();
    this.mesh.material.dispose();
    super.dispose();
  }
}
