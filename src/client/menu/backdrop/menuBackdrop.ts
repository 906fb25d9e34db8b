/*
 * Draws a still picture of an island with WebGL and repeats the work only when the picture would
 * differ. The constructor builds the scene and camera, then sets up observers for the host's size,
 * the document's `data-theme` and the menu's `hidden` attribute, which all lead to render(). That
 * method compares a text key of size and theme with the last one drawn and returns early on a
 * match. dispose() blocks further drawing before it releases what the constructor registered.
 */
import { Disposal } from '#core/disposal.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  DirectionalLight,
  HemisphereLight,
  OrthographicCamera,
  PCFShadowMap,
  prepareModelLoading,
  Scene,
  WebGLRenderer,
} from '#scene/three.ts';
import { buildIsland } from './island.ts';

/**
 * Limits the cost on dense screens: with a device pixel ratio of 2, a host 1000 pixels wide gets
 * 1250 canvas pixels across, not 2000.
 */
const MAX_PIXEL_RATIO = 1.25;
const HALF_HEIGHT_METRES = 13.3;
/**
 * The shadow camera covers twice this, 44 m, so each of the 1024 shadow map texels is about 4.3 cm
 * wide. A larger extent makes shadows coarser.
 */
const SHADOW_EXTENT_METRES = 22;
const DAY = { ambient: 0.85, sun: 0.95, sunColor: 0xffefd8 };
const EVENING = { ambient: 0.6, sun: 1.05, sunColor: 0xffbc8f };

/** The island diorama behind the main menu. It has no frame loop: it draws when its size, theme or visibility changes. */
export class MenuBackdrop {
  readonly #host: HTMLElement;
  readonly #menu: HTMLElement;
  readonly #renderer = new WebGLRenderer({ alpha: true, antialias: true, powerPreference: 'low-power' });
  readonly #camera = new OrthographicCamera(-1, 1, HALF_HEIGHT_METRES, -HALF_HEIGHT_METRES, 0.1, 160);
  readonly #ambient = new HemisphereLight(0xfff5e2, 0x7f8559);
  readonly #sun = createSun();
  readonly #scene = new Scene().add(this.#ambient, this.#sun, buildIsland());
  readonly #owned = new Disposal();
  /** The size and theme of the picture on the canvas. */
  #drawn = '';
  #isDisposed = false;

  /** @param menu the overlay whose `hidden` attribute it follows */
  constructor(host: HTMLElement, menu: HTMLElement) {
    this.#host = host;
    this.#menu = menu;
    const renderer = this.#owned.own(this.#renderer);
    prepareModelLoading(renderer);
    renderer.setPixelRatio(Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO));
    renderer.shadowMap.enabled = true;
    renderer.shadowMap.type = PCFShadowMap;
    this.#camera.position.set(25, 23, 31);
    this.#camera.lookAt(0, 2, 0);
    host.append(renderer.domElement);

    const sizes = new ResizeObserver(() => this.render());
    const attributes = new MutationObserver(() => this.render());
    sizes.observe(host);
    attributes.observe(document.documentElement, { attributeFilter: ['data-theme'] });
    attributes.observe(menu, { attributeFilter: ['hidden'] });
    // A restored context starts with an empty canvas although size and theme are the same, so the
    // key must be cleared or render() would return early.
    renderer.domElement.addEventListener('webglcontextrestored', () => {
      this.#drawn = '';
      this.render();
    });
    this.#owned.add(() => {
      sizes.disconnect();
      attributes.disconnect();
      releaseVisual(this.#scene);
      this.#sun.dispose();
      renderer.domElement.remove();
    });
    this.render();
  }

  render(): void {
    if (this.#isDisposed) return;
    if (this.#menu.hidden) {
      // The browser may discard a hidden canvas's picture.
      this.#drawn = '';
      return;
    }
    const { clientWidth: width, clientHeight: height } = this.#host;
    const { theme } = document.documentElement.dataset;
    const picture = `${width} ${height} ${theme}`;
    // A host without layout has no aspect ratio, and the division by height below needs one. The
    // key stays unset then, so the next resize draws.
    if (width === 0 || height === 0 || picture === this.#drawn) return;
    this.#drawn = picture;

    const { ambient, sun, sunColor } = theme === 'dark' ? EVENING : DAY;
    this.#ambient.intensity = ambient * LIGHT_UNITS;
    this.#sun.intensity = sun * LIGHT_UNITS;
    lightColor(sunColor, this.#sun.color);
    const camera = this.#camera;
    // The visible height is fixed and the width follows the host: 1600 by 800 pixels gives 13.3 *
    // 1600 / 800 = 26.6 m to either side.
    camera.right = (HALF_HEIGHT_METRES * width) / height;
    camera.left = -camera.right;
    camera.updateProjectionMatrix();
    // With `false`, three.js leaves the canvas's CSS size alone. Resizing clears the canvas, so
    // the drawing call has to come after it.
    this.#renderer.setSize(width, height, false);
    this.#renderer.render(this.#scene, camera);
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#owned.dispose();
  }
}

function createSun(): DirectionalLight {
  const sun = new DirectionalLight();
  sun.position.set(-12, 25, 14);
  sun.castShadow = true;
  sun.shadow.mapSize.set(1024, 1024);
  sun.shadow.bias = -0.001;
  sun.shadow.normalBias = 0.08;
  const extent = SHADOW_EXTENT_METRES;
  Object.assign(sun.shadow.camera, {
    left: -extent,
    right: extent,
    top: extent,
    bottom: -extent,
    near: 1,
    far: 80,
  });
  return sun;
}
