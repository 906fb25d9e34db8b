/*
 * Draws the sky around the camera and bakes the same sky into the scene's environment map.
 * `update` turns the stage's lights and colours into shader inputs, then lets `updateReflections`
 * decide whether they have moved far enough from the last bake. The visible dome and the baked
 * probe share one material, and so one set of inputs, which a bake changes for a moment and then
 * restores. `dispose` gives the scene back its own environment intensity.
 */
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { smoothstep } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { LIGHT_UNITS } from '#scene/light.ts';
import {
  BackSide,
  type IUniform,
  Mesh,
  PMREMGenerator,
  Scene,
  ShaderMaterial,
  SphereGeometry,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from '#scene/three.ts';
import type { Stage } from '../stage.ts';
import { createSkyInputs, SKY_DOME_FRAGMENT, SKY_DOME_VERTEX, type SkyInputs } from './skyShader.ts';

/** Metres. */
const DOME_RADIUS = 100;
/** The environment map is rebaked once a sky input has changed by this much. */
const REBAKE_THRESHOLD = 0.05;

interface DomeInputs extends SkyInputs {
  /**
   * Brightness of the sun's disc, from 0 to 4.
   */
  readonly sunDisc: IUniform<number>;
  readonly moonDirection: IUniform<V>;
  readonly moonlight: IUniform<number>;
  /** The least `direction.y` that is drawn. */
  readonly lowest: IUniform<number>;
}

interface Reflections {
  readonly scene: Scene;
  readonly generator: PMREMGenerator;
  /** The inputs of the last bake. */
  baked?: readonly number[];
  /**
   * Owned here: freed when a new bake replaces it, and on disposal.
   */
  map?: WebGLRenderTarget;
}

type SkyStage = Pick<Stage, 'camera' | 'sky' | 'sun' | 'hemi' | 'sunOffset' | 'underwater' | 'skySun'>;

/** The sky dome and its environment map. */
export class AtmosphericSky {
  readonly inputs: DomeInputs = {
    ...createSkyInputs(),
    sunDisc: { value: 0 },
    moonDirection: { value: new V(0, 1, 0) },
    moonlight: { value: 0 },
    lowest: { value: 0 },
  };
  readonly dome: Mesh<SphereGeometry, ShaderMaterial>;
  readonly #scene: Scene;
  readonly #reflections: Reflections | undefined;
  readonly #environmentIntensity: number;
  /**
   * Reused between calls, so a bake must store a copy of it.
   */
  readonly #now: number[] = [];

  constructor(renderer: WebGLRenderer, scene: Scene, reflections: boolean) {
    this.#scene = scene;
    // The base that `update` scales and `dispose` restores.
    this.#environmentIntensity = scene.environmentIntensity;
    const material = new ShaderMaterial({
      uniforms: this.inputs,
      vertexShader: SKY_DOME_VERTEX,
      fragmentShader: SKY_DOME_FRAGMENT,
      side: BackSide,
      depthWrite: false,
      dithering: true,
    });
    // A unit sphere. Only the visible dome is scaled; the probe's mesh keeps radius 1, which fits
    // between the bake's near and far planes of 0.1 and 5.
    this.dome = new Mesh(new SphereGeometry(1, 32, 16), material);
    this.dome.name = 'atmospheric-sky';
    this.dome.scale.setScalar(DOME_RADIUS);
    // Drawn before other opaque things and without writing depth, so they simply cover it.
    this.dome.renderOrder = -1000;
    this.dome.frustumCulled = false;
    scene.add(this.dome);
    if (reflections) {
      const probe = new Scene();
      probe.add(new Mesh(this.dome.geometry, material));
      this.#reflections = { scene: probe, generator: new PMREMGenerator(renderer) };
    }
  }

  update({ camera, sky, sun, hemi, sunOffset, underwater, skySun }: SkyStage): void {
    this.dome.visible = !underwater;
    if (this.#reflections) {
      // Reflections follow the fill light: the default intensity gives a factor of 0.25, and the
      // cap of 0.65 is reached at 2.6 times that.
      const fill = hemi.intensity / (LIGHTING_DEFAULTS.sky * LIGHT_UNITS);
      this.#scene.environmentIntensity = underwater
        ? 0
        : this.#environmentIntensity * Math.min(0.65, 0.25 * fill);
    }
    // The inputs and the last bake stay as they were until the camera surfaces.
    if (underwater) return;

    const { inputs } = this;
    const strength = Math.min(1, sun.intensity / LIGHT_UNITS);
    const solar = skySun ? smoothstep(-0.18, 0.1, skySun.y) : 1;
    // Twilight needs a low sun that is not yet gone: at a `skySun.y` of 0.05 it is about 0.92, at
    // 0.32 or above and at -0.18 or below it is 0.
    const twilight = skySun ? solar * (1 - smoothstep(0.05, 0.32, skySun.y)) : 0;
    // Read from the world matrix, which must be current. Keeping the camera in the centre removes
    // parallax.
    this.dome.position.setFromMatrixPosition(camera.matrixWorld);
    inputs.horizon.value.copy(sky);
    inputs.lightColor.value.copy(sun.color);
    inputs.lightDirection.value.copy(skySun ?? sunOffset).normalize();
    // Without a day and night cycle, a dark sky is the night's, with stars and dark clouds.
    inputs.daylight.value = skySun ? solar : smoothstep(0.25, 0.4, Math.max(sky.r, sky.g, sky.b));
    inputs.twilight.value = twilight;
    // A high sun at full strength gives 0.09 + 0.12 = 0.21; twilight adds up to about 0.3.
    inputs.glow.value = solar * (0.09 + 0.3 * twilight + 0.12 * strength);
    inputs.sunDisc.value = solar * strength * 4;
    // While the hours pass, the one light in the sky is the moon at night.
    inputs.moonDirection.value.copy(sunOffset).normalize();
    inputs.moonlight.value = skySun ? 1 - solar : 0;
    this.updateReflections();
  }

  /** Rebakes the environment map if the sky has changed visibly. */
  updateReflections(): void {
    const reflections = this.#reflections;
    if (!reflections) return;
    const { inputs } = this;
    const now = this.#now;
    inputs.horizon.value.toArray(now, 0);
    inputs.lightColor.value.toArray(now, 3);
    inputs.lightDirection.value.toArray(now, 6);
    now[9] = inputs.daylight.value;
    now[10] = inputs.twilight.value;
    now[11] = inputs.glow.value;
    const { baked } = reflections;
    // Compared with the last bake, not the last frame, so slow changes add up until one value has
    // drifted by 0.05. The first call always bakes.
    if (baked && now.every((value, i) => Math.abs(value - (baked[i] ?? 0)) < REBAKE_THRESHOLD)) return;
    reflections.baked = [...now];

    // Without the sun and moon discs: the directional light already gives specular highlights.
    const { sunDisc, moonlight, lowest } = inputs;
    const seen = [sunDisc.value, moonlight.value, lowest.value] as const;
    sunDisc.value = moonlight.value = 0;
    // The probe sees the ground's shade below the horizon.
    lowest.value = -1;
    try {
      const map = reflections.generator.fromScene(reflections.scene, 0, 0.1, 5, { size: 32 });
      this.#scene.environment = map.texture;
      // Freed only after the scene has the new texture, so it never refers to a disposed one.
      reflections.map?.dispose();
      reflections.map = map;
    } finally {
      // Restored even if the bake throws; otherwise the visible dome would lose its sun and moon.
      [sunDisc.value, moonlight.value, lowest.value] = seen;
    }
  }

  dispose(): void {
    this.dome.removeFromParent();
    this.dome.geometry.dispose();
    this.dome.material.dispose();
    // Without reflections the scene's environment was never touched, so it is left alone.
    if (!this.#reflections) return;
    this.#scene.environment = null;
    this.#scene.environmentIntensity = this.#environmentIntensity;
    this.#reflections.map?.dispose();
    this.#reflections.generator.dispose();
  }
}
