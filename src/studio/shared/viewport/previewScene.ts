import { applyWorldLighting, NATURAL_LIGHT } from '#client/rendering/lighting/naturalLight.ts';
import type { Stage } from '#client/rendering/stage.ts';
import type { V } from '#core/vector.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import { Fog, GridHelper, Group, Mesh, MeshStandardMaterial, PlaneGeometry } from '#scene/three.ts';

const FLOOR_METRES = 300;
const FOG_NEAR_METRES = 60;

interface PreviewOptions {
  /** The reference grid's width in metres, and its number of cells. */
  readonly grid: readonly [size: number, divisions: number];
  /** The camera's vertical field of view in degrees (default 50), and its near plane in metres (default 0.05). */
  readonly fov?: number;
  readonly near?: number;
}

/** What a workshop shows while editing: its model on a floor with a grid, in neutral light. */
export class PreviewScene {
  /** Add the model and its markers here. */
  readonly root = new Group();
  /** The floor and the grid, at height 0. */
  readonly ground = new Group();
  readonly #stage: Stage;
  readonly #options: PreviewOptions;

  constructor(stage: Stage, options: PreviewOptions) {
    this.#stage = stage;
    this.#options = options;
    const floor = new Mesh(
      new PlaneGeometry(FLOOR_METRES, FLOOR_METRES, 30, 30).rotateX(-Math.PI / 2),
      new MeshStandardMaterial({ color: 0x5f6d72, roughness: 1 }),
    );
    floor.receiveShadow = true;
    const grid = new GridHelper(...options.grid, 0x2c393e, 0x4d5b61);
    grid.position.y = 0.004;
    this.root.add(this.ground.add(floor, grid));
    this.show();
  }

  /** Takes the stage, also back from a test world. */
  show(): void {
    const stage = this.#stage;
    const { fov = 50, near = 0.05 } = this.#options;
    stage.scene.add(this.root, stage.camera);
    stage.setUnderwater(false);
    applyWorldLighting(stage, { ...NATURAL_LIGHT, fogNear: FOG_NEAR_METRES, fogFar: FLOOR_METRES / 2 });
    stage.hemi.intensity = 0.8 * LIGHT_UNITS;
    lightColor(0xffffff, stage.hemi.color);
    lightColor(0x888888, stage.hemi.groundColor);
    Object.assign(stage.camera, { fov, near }).updateProjectionMatrix();
  }

  hide(): void {
    this.root.removeFromParent();
  }

  /** Draws a frame with the sun's shadows around `focus`. */
  render(focus: V): void {
    const stage = this.#stage;
    const { graphics, camera, scene } = stage;
    // The fog starts behind the model, however large that is.
    const fogNear = Math.max(FOG_NEAR_METRES, 2 * camera.position.distanceTo(focus));
    if (scene.fog instanceof Fog) Object.assign(scene.fog, { near: fogNear, far: 2.5 * fogNear });
    // Ambient occlusion is tuned for buildings; it smudges the grid and small models.
    stage.graphics = { ...graphics, ambientOcclusion: false };
    try {
      stage.followSun(focus);
      stage.render();
    } finally {
      stage.graphics = graphics;
    }
  }
}
