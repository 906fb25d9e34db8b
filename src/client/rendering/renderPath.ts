// How a stage draws a frame: sky, shadows, roofs, the world, and what the player holds.
import { runAll } from '#core/disposal.ts';
import { Color, type Object3D, type WebGLRenderer, WebGLRenderTarget } from '#scene/three.ts';
import { pixelRatio } from '../settings/graphicsSettings.ts';
import { lampBounce } from './lighting/lampBounce.ts';
import { LightPool } from './lighting/lightPool.ts';
import { SkyCover } from './lighting/skyCover.ts';
import { MaterialExtensions } from './materialExtensions.ts';
import { renderFirstPerson } from './post/firstPersonPass.ts';
import { PostProcessing, type ScreenEffects, sampleCount } from './post/postProcessing.ts';
import { toneMap } from './post/toneMapping.ts';
import { smoothShadows } from './shadows/shadowFiltering.ts';
import { SunShadows } from './shadows/sunShadows.ts';
import { AtmosphericSky } from './sky/skyDome.ts';
import { HAZE_ALTITUDE } from './sky/skyShader.ts';
import { type BareStage, isPerspective, type Stage } from './stage.ts';
import { warmUp } from './warmUp.ts';

/** The interval at which the map's geometry is checked for changes, in seconds of real time. */
const BAKE_CHECK_SECONDS = 0.5;

/** A render target that takes the same shader programs as the canvas. */
function offscreenTarget(renderer: WebGLRenderer): WebGLRenderTarget {
  const samples = sampleCount(renderer);
  // Drivers compile for the kinds of buffers, too, and Chromium's canvas always has one for stencils.
  const target = new WebGLRenderTarget(1, 1, { internalFormat: 'RGBA8', samples, stencilBuffer: true });
  target.texture.colorSpace = renderer.outputColorSpace;
  // As for the canvas, and unlike for other targets, the renderer tone-maps what it draws for a headset.
  return Object.assign(target, { isXRRenderTarget: true });
}

/** Adds the render path to a stage. */
export function installWorldRendering(bare: BareStage): Stage {
  // The parts below keep a reference to the stage before its drawing methods exist, but don't call them yet.
  const stage = bare as Stage;
  const { renderer, scene } = stage;
  const supportsEffects = renderer.extensions.has('EXT_color_buffer_float');
  const shadows = new SunShadows(stage);
  const cover = new SkyCover(renderer, supportsEffects);
  const extensions = new MaterialExtensions(renderer);
  extensions.add(shadows.extension);
  extensions.add(cover.extension);
  extensions.add(smoothShadows(renderer));
  extensions.add(lampBounce);
  const lights = new LightPool(scene);
  extensions.add(lights.rooms.extension);
  /** Counts disposals, which cancel a running warm-up. */
  let generation = 0;
  let sky: AtmosphericSky | undefined;
  let post: PostProcessing | undefined;
  const fogColor = new Color();
  let lastBakeCheck = Number.NEGATIVE_INFINITY;

  /** Straight to the screen, where fog is applied after tone mapping. */
  const drawDirectly = () => {
    const { fog } = scene;
    if (!fog || stage.underwater) {
      renderer.render(scene, stage.camera);
      return;
    }
    fogColor.copy(fog.color);
    toneMap(fog.color, renderer.toneMapping, renderer.toneMappingExposure);
    try {
      renderer.render(scene, stage.camera);
    } finally {
      fog.color.copy(fogColor);
    }
  };

  /** The effects of this frame and the chain that applies them; undefined to render directly to the screen. */
  const chooseEffects = (): { effects: ScreenEffects; by: PostProcessing } | undefined => {
    const { graphics, camera, underwater } = stage;
    const { ambientOcclusion, bloom, colorGrading } = graphics;
    const usesTarget =
      supportsEffects && isPerspective(camera) && (ambientOcclusion || bloom || colorGrading);
    // Under water the effects are off, but the target stays: another one would need a second set of programs.
    const usable = usesTarget && !underwater;
    const effects = {
      contact: usable && ambientOcclusion,
      bloom: usable && bloom,
      grading: usable && colorGrading,
    };
    if (!sky) return undefined;
    sky.inputs.lowest.value = effects.grading ? HAZE_ALTITUDE : 0;
    if (!usesTarget) return undefined;
    post ??= new PostProcessing(renderer, sky.inputs);
    return { effects, by: post };
  };

  const drawWorld = () => {
    lights.assign(stage.camera);
    const chosen = chooseEffects();
    if (chosen) chosen.by.render(scene, stage.camera, chosen.effects);
    else drawDirectly();
  };

  const darkenInteriors = () => {
    const { graphics, mapGeometry } = stage;
    cover.setEnabled(graphics.interiorShading);
    if (!graphics.interiorShading) {
      lastBakeCheck = Number.NEGATIVE_INFINITY;
      return;
    }
    const now = performance.now() / 1000;
    if (!mapGeometry || now - lastBakeCheck < BAKE_CHECK_SECONDS) return;
    lastBakeCheck = now;
    cover.update(scene, mapGeometry.chunks, mapGeometry.bounds);
  };

  /** Updates what the world is drawn with. Returns the function to call with each visible object. */
  const prepareFrame = () => {
    lights.attach();
    stage.camera.updateWorldMatrix(true, false);
    sky ??= new AtmosphericSky(renderer, scene, supportsEffects);
    sky.update(stage);
    shadows.sync(stage.graphics);
    shadows.update();
    darkenInteriors();
    const extend = extensions.prepareFrame();
    return (object: Object3D): void => {
      extend?.(object);
      lights.collect(object);
    };
  };

  const link = (object: Object3D): void => {
    const extend = extensions.prepareFrame();
    if (extend) object.traverse(extend);
    const target = renderer.getRenderTarget();
    // A program is specific to the target that it draws to.
    renderer.setRenderTarget(chooseEffects()?.by.world ?? target);
    try {
      renderer.compile(object, stage.camera, scene);
    } finally {
      renderer.setRenderTarget(target);
    }
  };

  return Object.assign(stage, {
    async compile(models = []) {
      const started = generation;
      const cancelled = () => generation !== started;
      const { camera } = stage;
      // The browser may show the canvas at any time.
      const target = offscreenTarget(renderer);
      const render = () => {
        renderer.setRenderTarget(target);
        try {
          stage.render();
        } finally {
          renderer.setRenderTarget(null);
        }
      };
      try {
        await warmUp({ renderer, scene, camera, models, link, cancelled, render });
      } finally {
        target.dispose();
      }
    },
    render() {
      // The window may have moved to a screen with another scale.
      const ratio = pixelRatio(stage.graphics);
      if (ratio !== renderer.getPixelRatio()) renderer.setPixelRatio(ratio);
      // Accumulate the renderer's statistics over all passes of the frame.
      const { info } = renderer;
      const { autoReset } = info;
      info.autoReset = false;
      info.reset();
      try {
        renderFirstPerson(renderer, scene, stage.camera, drawWorld, prepareFrame());
      } finally {
        info.autoReset = autoReset;
      }
    },
    disposeRendering() {
      generation++;
      const done = [lights, extensions, sky, post, shadows, cover].filter((part) => part !== undefined);
      sky = undefined;
      post = undefined;
      lastBakeCheck = Number.NEGATIVE_INFINITY;
      runAll(done.map((part) => () => part.dispose()));
    },
  });
}
