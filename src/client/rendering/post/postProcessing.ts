// The post-processing chain. The effects stay subtle: the style comes from the scene itself.
import {
  ACESFilmicToneMapping,
  AgXToneMapping,
  CineonToneMapping,
  ColorManagement,
  DepthTexture,
  Fog,
  HalfFloatType,
  LinearToneMapping,
  Matrix4,
  NearestFilter,
  NeutralToneMapping,
  type PerspectiveCamera,
  ReinhardToneMapping,
  type Scene,
  SRGBTransfer,
  type Texture,
  type ToneMapping,
  UnsignedIntType,
  Vector2,
  Vector3,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
} from '#scene/three.ts';
import type { SkyInputs } from '../sky/skyShader.ts';
import { AmbientOcclusion, viewSlopes } from './ambientOcclusion.ts';
import { Bloom } from './bloom.ts';
import { FINAL_FRAGMENT } from './finalPass.ts';
import { FullScreenPass } from './fullScreenPass.ts';

export const POST_LOOK = Object.freeze({
  /** Light above the threshold glows: the sun, lamps, muzzle flashes. A sunlit white wall is about 1.3. */
  bloom: Object.freeze({ strength: 0.35, threshold: 1.6 }),
  grade: Object.freeze({ saturation: 1.08, contrast: 1.05, vignette: 0.16 }),
  /** The fade is in metres from the camera. */
  contact: Object.freeze({ strength: 0.7, fadeStart: 22, fadeEnd: 48 }),
  /** The mist near the sea: its height and distance in metres. */
  haze: Object.freeze({ mist: 0.22, mistHeight: 22, mistDistance: 220 }),
});

const AMBIENT_OCCLUSION = {
  radius: 1.1,
  distanceExponent: 1.25,
  thickness: 0.7,
  reach: POST_LOOK.contact.fadeEnd,
};

/** The shader function names of the tone mapping operators. */
const OPERATORS = new Map<ToneMapping, string>([
  [LinearToneMapping, 'LinearToneMapping'],
  [ReinhardToneMapping, 'ReinhardToneMapping'],
  [CineonToneMapping, 'CineonToneMapping'],
  [ACESFilmicToneMapping, 'ACESFilmicToneMapping'],
  [AgXToneMapping, 'AgXToneMapping'],
  [NeutralToneMapping, 'NeutralToneMapping'],
]);

export interface ScreenEffects {
  readonly contact: boolean;
  readonly bloom: boolean;
  readonly grading: boolean;
}

/** For a render target that is antialiased like the canvas. A lost context has no attributes. */
export const sampleCount = (renderer: WebGLRenderer): number =>
  renderer.getContextAttributes()?.antialias ? Math.min(4, renderer.capabilities.maxSamples) : 0;

export class PostProcessing {
  readonly #renderer: WebGLRenderer;
  /** The scene's render target. */
  readonly world: WebGLRenderTarget;
  readonly #final: FullScreenPass;
  readonly #inputs;
  readonly #size = new Vector2();
  #contact: AmbientOcclusion | undefined;
  #bloom: Bloom | undefined;
  /** What the final pass was last built for. */
  #operator: ToneMapping | undefined;
  #colorSpace: string | undefined;

  constructor(renderer: WebGLRenderer, sky: SkyInputs) {
    this.#renderer = renderer;
    this.world = new WebGLRenderTarget(1, 1, {
      type: HalfFloatType,
      // Filtering would mix invalid colours into their neighbours.
      minFilter: NearestFilter,
      magFilter: NearestFilter,
      samples: sampleCount(renderer),
      depthTexture: new DepthTexture(1, 1, UnsignedIntType),
    });
    const { contact, haze } = POST_LOOK;
    const { horizon, lightColor, lightDirection, daylight, twilight, glow } = sky;
    this.#inputs = {
      worldColor: { value: this.world.texture },
      worldDepth: { value: this.world.depthTexture },
      bloomColor: { value: null as Texture | null },
      bloomStrength: { value: 0 },
      occlusion: { value: null as Texture | null },
      occlusionReach: { value: AMBIENT_OCCLUSION.reach },
      contactStrength: { value: 0 },
      contactFade: { value: new Vector2(contact.fadeStart, contact.fadeEnd) },
      planes: { value: new Vector2(0.1, 1000) },
      slopes: { value: new Vector4() },
      cameraWorld: { value: new Matrix4() },
      fogRange: { value: new Vector2(90, 340) },
      hazeAmount: { value: 0 },
      mist: { value: new Vector3(haze.mist, haze.mistHeight, haze.mistDistance) },
      grade: { value: new Vector3(1, 1, 0) },
      toneMappingExposure: { value: 1 },
      horizon,
      lightColor,
      lightDirection,
      daylight,
      twilight,
      glow,
    };
    this.#final = new FullScreenPass({ uniforms: this.#inputs, fragmentShader: FINAL_FRAGMENT });
  }

  /** Draws one frame into the renderer's current target. */
  render(scene: Scene, camera: PerspectiveCamera, effects: ScreenEffects): void {
    const renderer = this.#renderer;
    const { width, height } = renderer.getDrawingBufferSize(this.#size);
    this.world.setSize(Math.max(1, width), Math.max(1, height));
    const target = renderer.getRenderTarget();
    const { autoClear } = renderer;
    try {
      renderer.setRenderTarget(this.world);
      renderer.render(scene, camera);
      renderer.autoClear = false;
      if (effects.contact) this.#renderContact(camera);
      if (effects.bloom) this.#renderBloom();
      this.#renderFinal(scene, camera, effects, target);
    } finally {
      renderer.autoClear = autoClear;
      renderer.setRenderTarget(target);
    }
  }

  dispose(): void {
    this.world.depthTexture?.dispose();
    this.world.dispose();
    this.#contact?.dispose();
    this.#bloom?.dispose();
    this.#final.dispose();
  }

  #renderContact(camera: PerspectiveCamera): void {
    this.#contact ??= new AmbientOcclusion(AMBIENT_OCCLUSION);
    this.#contact.render(this.#renderer, this.world, camera);
    this.#inputs.occlusion.value = this.#contact.texture;
  }

  #renderBloom(): void {
    this.#bloom ??= new Bloom(POST_LOOK.bloom.threshold);
    this.#bloom.render(this.#renderer, this.world);
    this.#inputs.bloomColor.value = this.#bloom.texture;
  }

  #renderFinal(
    scene: Scene,
    camera: PerspectiveCamera,
    { contact, bloom, grading }: ScreenEffects,
    target: WebGLRenderTarget | null,
  ): void {
    this.#matchOutput();
    const inputs = this.#inputs;
    const { saturation, contrast, vignette } = POST_LOOK.grade;
    inputs.toneMappingExposure.value = this.#renderer.toneMappingExposure;
    inputs.planes.value.set(camera.near, camera.far);
    viewSlopes(camera.projectionMatrix, inputs.slopes.value);
    inputs.cameraWorld.value.copy(camera.matrixWorld);
    inputs.contactStrength.value = contact ? POST_LOOK.contact.strength : 0;
    inputs.bloomStrength.value = bloom ? POST_LOOK.bloom.strength : 0;
    const fog = scene.fog instanceof Fog ? scene.fog : undefined;
    inputs.hazeAmount.value = grading && fog ? 1 : 0;
    if (fog) inputs.fogRange.value.set(fog.near, fog.far);
    if (grading) inputs.grade.value.set(saturation, contrast, vignette);
    else inputs.grade.value.set(1, 1, 0);
    this.#final.render(this.#renderer, target);
  }

  /** Builds the final pass for the renderer's operator and colours when they have changed. */
  #matchOutput(): void {
    const { toneMapping, outputColorSpace } = this.#renderer;
    if (toneMapping === this.#operator && outputColorSpace === this.#colorSpace) return;
    this.#operator = toneMapping;
    this.#colorSpace = outputColorSpace;
    const operator = OPERATORS.get(toneMapping);
    const { material } = this.#final;
    material.defines = {
      ...(operator && { TONE_MAPPING: operator }),
      ...(ColorManagement.getTransfer(outputColorSpace) === SRGBTransfer && { ENCODE_SRGB: '' }),
    };
    material.needsUpdate = true;
  }
}
