// Sky occlusion, which darkens interiors. A top-down height map records the roofs; surfaces well below one receive only
// a fraction of the sky light.
import type { Bounds } from '#core/bounds.ts';
import {
  Box3,
  Color,
  DoubleSide,
  FloatType,
  type Material,
  type Mesh,
  NearestFilter,
  type Object3D,
  OrthographicCamera,
  RedFormat,
  type Scene,
  ShaderMaterial,
  type Texture,
  Vector2,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
} from '#scene/three.ts';
import type { MaterialExtension } from '../materialExtensions.ts';
import { withSkyCover } from './skyCoverShader.ts';

export const SKY_COVER = Object.freeze({
  /** The share of the sky's light under a roof. */
  indoorLight: 0.9,
  /** A roof covers what lies at least so many metres below it. */
  clearance: 0.4,
  /** The height map's resolution. */
  metersPerTexel: 1,
  /** Its maximum side length in texels. */
  maxSize: 2048,
  /** The render layer of the height map pass. */
  layer: 30,
});

/** The height map's value where there is no geometry. */
const NO_ROOF = -100000;
const CAMERA_HEIGHT = 2000;

const HEIGHT_VERTEX = /* glsl */ `
varying float vHeight;

void main() {
  vec4 place = vec4(position, 1.0);
  #ifdef USE_INSTANCING
    place = instanceMatrix * place;
  #endif
  place = modelMatrix * place;
  vHeight = place.y;
  gl_Position = projectionMatrix * viewMatrix * place;
}
`;

const HEIGHT_FRAGMENT = /* glsl */ `
varying float vHeight;

void main() {
  gl_FragColor = vec4(vHeight, 0.0, 0.0, 1.0);
}
`;

/** The height map's size in texels for a map of a size in metres. */
function coverSize(width: number, depth: number): { columns: number; rows: number } {
  const { metersPerTexel, maxSize } = SKY_COVER;
  const scale = Math.max(1, Math.max(width, depth) / metersPerTexel / maxSize) * metersPerTexel;
  return {
    columns: Math.max(1, Math.round(width / scale)),
    rows: Math.max(1, Math.round(depth / scale)),
  };
}

/** Only fully opaque meshes occlude the sky. */
function isRoof(object: Object3D): object is Mesh {
  const { isMesh, material } = object as Partial<Mesh>;
  if (!isMesh || !material) return false;
  const opaque = (each: Material | undefined) => each !== undefined && !each.transparent && each.depthWrite;
  return Array.isArray(material) ? material.length > 0 && material.every(opaque) : opaque(material);
}

export class SkyCover {
  readonly extension: MaterialExtension;
  readonly supported: boolean;
  readonly #renderer: WebGLRenderer;
  readonly #parameters = {
    skyCoverMap: { value: null as Texture | null },
    skyCoverArea: { value: new Vector4() },
    skyCoverTexel: { value: new Vector2(1, 1) },
    skyCoverLight: { value: new Vector2(1, SKY_COVER.clearance) },
  };
  #target: WebGLRenderTarget | undefined;
  #signature = '';
  #enabled = false;

  constructor(renderer: WebGLRenderer, supported: boolean) {
    this.#renderer = renderer;
    this.supported = supported;
    this.extension = {
      id: 'sky-cover',
      active: () => this.#target !== undefined,
      compile: (shader) => {
        Object.assign(shader.uniforms, this.#parameters);
        shader.fragmentShader = withSkyCover(shader.fragmentShader);
      },
    };
  }

  /** The player's setting. Switched off, the programs stay and skip their lookups. */
  setEnabled(on: boolean): void {
    this.#enabled = on;
    this.#parameters.skyCoverLight.value.x = on && this.#target ? SKY_COVER.indoorLight : 1;
  }

  /** Rebakes the height map if the static meshes changed; returns whether it did. */
  update(scene: Scene, chunks: readonly Object3D[], bounds: Bounds = boundsOf(chunks)): boolean {
    const [first] = chunks;
    if (!this.supported || !first) return false;
    const { minX, maxX, minZ, maxZ } = bounds;
    const signature = [chunks.length, first.uuid, chunks.at(-1)?.uuid, minX, maxX, minZ, maxZ].join();
    if (signature === this.#signature) return false;
    this.#signature = signature;
    this.bake(scene, chunks, bounds);
    return true;
  }

  bake(scene: Scene, chunks: readonly Object3D[], { minX, maxX, minZ, maxZ }: Bounds): void {
    const width = Math.max(1, maxX - minX);
    const depth = Math.max(1, maxZ - minZ);
    const { columns, rows } = coverSize(width, depth);
    const target = this.#targetOf(columns, rows);
    const camera = new OrthographicCamera(-width / 2, width / 2, depth / 2, -depth / 2, 1, CAMERA_HEIGHT * 2);
    camera.position.set(minX + width / 2, CAMERA_HEIGHT, minZ + depth / 2);
    camera.rotation.x = -Math.PI / 2;
    camera.layers.set(SKY_COVER.layer);

    for (const chunk of chunks) {
      // The underside of a tree that counted as a roof would be black.
      if (chunk.userData.foliage === true) continue;
      chunk.traverse((object) => {
        if (isRoof(object)) object.layers.enable(SKY_COVER.layer);
      });
    }
    const hidden = showAll(chunks, scene);
    try {
      drawHeights(this.#renderer, scene, camera, target);
    } finally {
      for (const object of hidden) object.visible = false;
    }
    const { skyCoverMap, skyCoverArea, skyCoverTexel } = this.#parameters;
    skyCoverMap.value = target.texture;
    skyCoverArea.value.set(minX, maxZ, 1 / width, -1 / depth);
    skyCoverTexel.value.set(width / columns, depth / rows);
    this.setEnabled(this.#enabled);
  }

  dispose(): void {
    this.#target?.dispose();
    this.#target = undefined;
    this.#signature = '';
    this.#parameters.skyCoverMap.value = null;
    this.#parameters.skyCoverLight.value.x = 1;
  }

  #targetOf(columns: number, rows: number): WebGLRenderTarget {
    if (this.#target?.width !== columns || this.#target.height !== rows) {
      this.#target?.dispose();
      this.#target = new WebGLRenderTarget(columns, rows, {
        format: RedFormat,
        type: FloatType,
        minFilter: NearestFilter,
        magFilter: NearestFilter,
        generateMipmaps: false,
      });
    }
    return this.#target;
  }
}

function boundsOf(chunks: readonly Object3D[]): Bounds {
  const box = new Box3();
  for (const chunk of chunks) box.expandByObject(chunk);
  return { minX: box.min.x, maxX: box.max.x, minZ: box.min.z, maxZ: box.max.z };
}

/** Shows distance-culled meshes and their ancestors; returns the objects that were hidden. */
function showAll(chunks: readonly Object3D[], scene: Scene): Object3D[] {
  const hidden: Object3D[] = [];
  for (const chunk of chunks) {
    for (let node: Object3D | null = chunk; node && node !== scene; node = node.parent) {
      if (node.visible) continue;
      node.visible = true;
      hidden.push(node);
    }
  }
  return hidden;
}

/** Draws the world's heights and leaves the renderer and the scene as they were. */
function drawHeights(
  renderer: WebGLRenderer,
  scene: Scene,
  camera: OrthographicCamera,
  target: WebGLRenderTarget,
): void {
  const material = new ShaderMaterial({
    vertexShader: HEIGHT_VERTEX,
    fragmentShader: HEIGHT_FRAGMENT,
    side: DoubleSide,
  });
  const { overrideMaterial, background } = scene;
  const { autoUpdate } = renderer.shadowMap;
  const clearAlpha = renderer.getClearAlpha();
  const clearColor = renderer.getClearColor(new Color());
  const before = renderer.getRenderTarget();
  try {
    scene.overrideMaterial = material;
    scene.background = null;
    renderer.shadowMap.autoUpdate = false;
    renderer.setRenderTarget(target);
    renderer.setClearColor(new Color(NO_ROOF, 0, 0), 1);
    renderer.clear();
    renderer.render(scene, camera);
  } finally {
    scene.overrideMaterial = overrideMaterial;
    scene.background = background;
    renderer.shadowMap.autoUpdate = autoUpdate;
    renderer.setRenderTarget(before);
    renderer.setClearColor(clearColor, clearAlpha);
    material.dispose();
  }
}
