import { V } from '#core/vector.ts';
import { lightColor } from '#scene/light.ts';
import {
  ACESFilmicToneMapping,
  DirectionalLight,
  Fog,
  HemisphereLight,
  PCFShadowMap,
  PerspectiveCamera,
  prepareModelLoading,
  Scene,
  WebGLRenderer,
  type WebGLRendererParameters,
} from '#scene/three.ts';
import {
  type GraphicsSettings,
  graphicsValues,
  pixelRatio,
  shadowSetup,
  TONE_MAPPINGS,
} from '../settings/graphicsSettings.ts';
import { GraphicsError } from './graphicsError.ts';
import {
  configureNaturalRenderer,
  configureSunShadow,
  followNaturalSun,
  NATURAL_LIGHT,
  resetNaturalLight,
  SKY_COLOR,
  UNDERWATER_COLOR,
} from './lighting/naturalLight.ts';
import { installWorldRendering } from './renderPath.ts';
import type { BareStage, Stage } from './stage.ts';

/** The fog under water, in metres. */
const UNDERWATER_FOG = { near: 0.5, far: 22 };

function openRenderer(parameters: WebGLRendererParameters): WebGLRenderer {
  try {
    return new WebGLRenderer(parameters);
  } catch (cause) {
    throw new GraphicsError({ cause });
  }
}

function createRenderer(graphics: GraphicsSettings, canvas?: HTMLCanvasElement): WebGLRenderer {
  const renderer = openRenderer({
    canvas,
    antialias: graphics.antialias,
    powerPreference: 'high-performance',
  });
  prepareModelLoading(renderer);
  configureNaturalRenderer(renderer);
  renderer.setPixelRatio(pixelRatio(graphics));
  renderer.toneMapping = TONE_MAPPINGS[graphics.toneMapping] ?? ACESFilmicToneMapping;
  const { enabled, type = PCFShadowMap } = shadowSetup(graphics.shadowQuality);
  renderer.shadowMap.enabled = enabled;
  renderer.shadowMap.type = type;
  return renderer;
}

function createSun(graphics: GraphicsSettings): DirectionalLight {
  const sun = new DirectionalLight();
  sun.castShadow = true;
  sun.shadow.mapSize.setScalar(shadowSetup(graphics.shadowQuality).mapSize || 1024);
  configureSunShadow(sun);
  return sun;
}

/**
 * Creates a stage: renderer, scene, camera and lights. Its canvas fills the window and follows its size; given a
 * canvas instead of a container, it renders there and keeps the canvas's size.
 */
export function createStage(container: HTMLElement, graphics: GraphicsSettings = graphicsValues()): Stage {
  const ownCanvas = container instanceof HTMLCanvasElement ? container : undefined;
  const renderer = createRenderer(graphics, ownCanvas);
  if (!ownCanvas) container.append(renderer.domElement);

  const scene = new Scene();
  const background = lightColor(SKY_COLOR);
  const fog = new Fog(0, NATURAL_LIGHT.fogNear, NATURAL_LIGHT.fogFar);
  lightColor(SKY_COLOR, fog.color);
  scene.background = background;
  scene.fog = fog;
  const camera = new PerspectiveCamera(72, 1, 0.05, 1500);
  const hemi = new HemisphereLight();
  const sun = createSun(graphics);
  scene.add(camera, hemi, sun, sun.target);

  let underwater = false;
  const look = () => {
    if (underwater) {
      lightColor(UNDERWATER_COLOR, background);
      lightColor(UNDERWATER_COLOR, fog.color);
      fog.near = UNDERWATER_FOG.near;
      fog.far = UNDERWATER_FOG.far;
    } else {
      background.copy(stage.sky);
      fog.color.copy(stage.air.color);
      fog.near = stage.air.near * stage.air.scale;
      fog.far = stage.air.far * stage.air.scale;
    }
  };

  const fitTo = (width: number, height: number) => {
    camera.aspect = width / height;
    camera.updateProjectionMatrix();
    renderer.setSize(width, height, !ownCanvas);
  };
  const fitWindow = () => fitTo(window.innerWidth, window.innerHeight);
  if (ownCanvas) fitTo(ownCanvas.width, ownCanvas.height);
  else {
    fitWindow();
    window.addEventListener('resize', fitWindow);
  }

  const stage: BareStage = {
    renderer,
    scene,
    camera,
    sun,
    hemi,
    sky: lightColor(SKY_COLOR),
    air: { color: lightColor(SKY_COLOR), near: fog.near, far: fog.far, scale: 1 },
    sunOffset: new V(),
    graphics,
    get underwater() {
      return underwater;
    },
    setSky(color) {
      stage.sky.copy(color);
      stage.air.color.copy(color);
      look();
    },
    setUnderwater(on) {
      underwater = on;
      look();
    },
    followSun: (point) => followNaturalSun(stage, point),
    dispose() {
      window.removeEventListener('resize', fitWindow);
      drawn.disposeRendering();
      sun.dispose();
      renderer.dispose();
      renderer.forceContextLoss();
      if (!ownCanvas) renderer.domElement.remove();
    },
  };
  resetNaturalLight(stage);
  const drawn = installWorldRendering(stage);
  // What was drawn once, such as the sky's reflections, is gone with the old context.
  renderer.domElement.addEventListener('webglcontextrestored', () => drawn.disposeRendering());
  return drawn;
}
