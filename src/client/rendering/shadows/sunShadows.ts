// Cascaded shadow maps (CSM) for the sun: three maps that follow the view, a sharp one close by and softer ones further out, which
// are drawn less often. They take the place of the stage's one shadow box around the player.
import {
  type GraphicsSettings,
  SHADOW_FAR_DISTANCE,
  shadowSetup,
} from '#client/settings/graphicsSettings.ts';
import { V } from '#core/vector.ts';
import { DirectionalLight, Matrix4, Quaternion, Vector3 } from '#scene/three.ts';
import type { MaterialExtension } from '../materialExtensions.ts';
import { isPerspective, type Stage } from '../stage.ts';
import { withCascades } from './cascadeShader.ts';
import {
  type BoundingSphere,
  CASCADES,
  cascadeCenter,
  cascadeSpheres,
  cascadeSplits,
  placeCascade,
} from './cascades.ts';
import { CasterCulling } from './casterCulling.ts';

/** The view has been cut when the camera has moved more than 4 m since the last frame, */
const VIEW_CUT_DISTANCE_SQUARED = 16;
/** has turned by more than 15°, */
const VIEW_CUT_ROTATION = Math.cos((7.5 * Math.PI) / 180);
/** or the light by more than 3°. */
const LIGHT_CUT_COSINE = 0.9986;

const towardsLight = new V();
const cameraPosition = new V();
const view = new V();
const middle = new V();
const lightDirection = new V();
const rotation = new Quaternion();
const scale = new V();

interface Cascade {
  readonly light: DirectionalLight;
  readonly culling: CasterCulling;
}

interface Cascades {
  readonly maps: readonly Cascade[];
  /** The cascade split distances. */
  splits: readonly number[];
  spheres: readonly BoundingSphere[];
}

export class SunShadows {
  readonly extension: MaterialExtension;
  readonly #stage: Stage;
  readonly #splits = { value: new Vector3() };
  #cascades: Cascades | undefined;
  #mapSize = 0;
  #frame = 0;
  #refreshAll = true;
  readonly #projection = new Matrix4();
  readonly #lastPosition = new V();
  readonly #lastRotation = new Quaternion();
  readonly #lastLight = new V();

  constructor(stage: Stage) {
    this.#stage = stage;
    this.extension = {
      id: 'cascaded-shadows',
      active: () => this.#cascades !== undefined,
      compile: (shader) => {
        shader.uniforms.cascadeSplits = this.#splits;
        shader.fragmentShader = withCascades(shader.fragmentShader);
      },
    };
  }

  /** Whether the far shadows are on. */
  get enabled(): boolean {
    return this.#cascades !== undefined;
  }

  /** Follows the player's settings; cheap when nothing has changed. */
  sync({ shadowQuality, shadowDistance }: GraphicsSettings): void {
    const { enabled, mapSize } = shadowSetup(shadowQuality);
    if (!enabled || shadowDistance !== 'far' || !isPerspective(this.#stage.camera)) this.disable();
    else if (!this.#cascades) this.enable(mapSize);
    else if (this.#mapSize !== mapSize) this.#resize(mapSize);
  }

  enable(mapSize: number): void {
    this.#mapSize = mapSize;
    this.#frame = 0;
    this.#refreshAll = true;
    this.#projection.identity();
    const maps = Array.from({ length: CASCADES }, (_, i) => {
      const light = new DirectionalLight();
      light.name = `sun-cascade-${i}`;
      light.castShadow = true;
      light.shadow.mapSize.setScalar(mapSize);
      light.shadow.bias = -0.00015;
      // Farther maps have bigger texels.
      light.shadow.normalBias = 0.03 * (i + 1) ** 2;
      light.shadow.autoUpdate = i === 0;
      this.#stage.scene.add(light, light.target);
      return { light, culling: CasterCulling.for(light) };
    });
    this.#cascades = { maps, splits: [], spheres: [] };
    // Other code keeps updating the sun light; the cascades' lights render in its place.
    this.#stage.sun.visible = false;
  }

  disable(): void {
    const cascades = this.#cascades;
    if (!cascades) return;
    this.#cascades = undefined;
    for (const { light } of cascades.maps) {
      light.removeFromParent();
      light.target.removeFromParent();
      light.dispose();
    }
    this.#stage.sun.visible = true;
  }

  /** Call once a frame before drawing. */
  update(): void {
    const cascades = this.#cascades;
    if (!cascades) return;
    const { camera, sun, sunOffset } = this.#stage;
    camera.updateWorldMatrix(true, false);
    camera.matrixWorld.decompose(cameraPosition, rotation, scale);
    towardsLight.copy(sunOffset).normalize();
    if (!this.#projection.equals(camera.projectionMatrix)) this.#fitView(cascades);

    const cut =
      this.#refreshAll ||
      cameraPosition.distanceToSquared(this.#lastPosition) > VIEW_CUT_DISTANCE_SQUARED ||
      Math.abs(rotation.dot(this.#lastRotation)) < VIEW_CUT_ROTATION ||
      towardsLight.dot(this.#lastLight) < LIGHT_CUT_COSINE;
    view.set(0, 0, -1).applyQuaternion(rotation);
    lightDirection.copy(towardsLight).negate();
    cascades.maps.forEach(({ light, culling }, i) => {
      const sphere = cascades.spheres[i];
      const split = cascades.splits[i];
      if (!sphere || split === undefined) return;
      // Only the first cascade's light illuminates; the others exist for their shadow maps.
      light.color.copy(sun.color);
      light.intensity = i === 0 ? sun.intensity : 0;
      placeCascade(light, cascadeCenter(cameraPosition, view, sphere, middle), sphere.radius, towardsLight);
      // The previous cascade covers less distance at the corners of the view than in its centre, so they overlap.
      const near = (cascades.spheres[i - 1]?.distance ?? 0) * 0.9;
      // The shadows fade out before the end of the last cascade.
      const far = i === CASCADES - 1 ? split * 0.9 : Math.min(split, sphere.distance + sphere.radius);
      culling.serve(camera, cameraPosition, view, near, far, lightDirection);
      if (i > 0) light.shadow.needsUpdate = cut || (i === 1 ? this.#frame % 2 === 0 : this.#frame % 4 === 1);
    });
    this.#refreshAll = false;
    this.#frame++;
    this.#lastPosition.copy(cameraPosition);
    this.#lastRotation.copy(rotation);
    this.#lastLight.copy(towardsLight);
  }

  dispose(): void {
    this.disable();
  }

  #resize(mapSize: number): void {
    this.#mapSize = mapSize;
    this.#refreshAll = true;
    for (const { light } of this.#cascades?.maps ?? []) {
      const { shadow } = light;
      shadow.mapSize.setScalar(mapSize);
      shadow.map?.dispose();
      shadow.map = null;
    }
  }

  #fitView(cascades: Cascades): void {
    const { camera } = this.#stage;
    this.#projection.copy(camera.projectionMatrix);
    this.#refreshAll = true;
    const splits = cascadeSplits(camera.near, Math.min(camera.far, SHADOW_FAR_DISTANCE));
    const [across = 1, , , , , up = 1] = camera.projectionMatrix.elements;
    cascades.splits = splits;
    cascades.spheres = cascadeSpheres(splits, Math.atan(Math.hypot(1 / across, 1 / up)));
    this.#splits.value.fromArray(splits);
  }
}
