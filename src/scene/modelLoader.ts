import type { LoadingManager, Mesh, WebGLRenderer } from 'three';
import { DRACO_GLTF_CONFIG, DRACOLoader } from 'three/addons/loaders/DRACOLoader.js';
import {
  type GLTF,
  GLTFLoader,
  type GLTFLoaderPlugin,
  type GLTFParser,
} from 'three/addons/loaders/GLTFLoader.js';
import { isWithin } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { meshoptDecoder } from './meshoptDecoder.ts';
import { TextureTranscoder } from './textureTranscoder.ts';
import { repairDirections } from './vertexDirections.ts';

/** Decoder workers per compression format; few, so that decoding doesn't starve the game. */
const MAX_WORKERS = 2;

let draco: DRACOLoader | undefined;
let textures: TextureTranscoder | undefined;

/** The loader keeps a node's original name in `userData.name`, which a name in the file's `extras` would replace. */
const keepOriginalNames = ({ json }: GLTFParser): GLTFLoaderPlugin => ({
  name: 'original-names',
  async beforeRoot() {
    for (const entry of [json.scenes, json.nodes, json.meshes, json.cameras].flat()) {
      if (isRecord(entry?.extras)) delete entry.extras.name;
    }
  },
});

/** Removes lights, which would light the whole world. Modelling programs export them far too bright. */
const dropLights = ({ json }: GLTFParser): GLTFLoaderPlugin => ({
  name: 'drop-lights',
  async beforeRoot() {
    for (const node of [json.nodes].flat()) {
      if (isRecord(node?.extensions)) delete node.extensions.KHR_lights_punctual;
    }
  },
});

/** The opacity of a fully transmissive material. */
const GLASS_OPACITY = 0.3;

/** Replaces transmission, for which the renderer would draw the scene a second time, by alpha blending. */
const simplifyGlass = ({ json }: GLTFParser): GLTFLoaderPlugin => ({
  name: 'simplify-glass',
  async beforeRoot() {
    for (const material of [json.materials].flat()) {
      const glass = fieldsOf(material?.extensions).KHR_materials_transmission;
      if (!isRecord(glass)) continue;
      delete material.extensions.KHR_materials_transmission;
      const { transmissionFactor: clarity = 0, transmissionTexture } = glass;
      // With a texture, only parts of the material are glass.
      if (transmissionTexture || !isWithin(clarity, 0.01, 1)) continue;
      const surface = fieldsOf(material.pbrMetallicRoughness);
      const [r, g, b, a] = (surface.baseColorFactor as number[] | undefined) ?? [1, 1, 1, 1];
      const opacity = (a ?? 1) * (1 - clarity * (1 - GLASS_OPACITY));
      material.pbrMetallicRoughness = { ...surface, baseColorFactor: [r, g, b, opacity] };
      material.alphaMode = 'BLEND';
    }
  },
});

const repairGeometry = (): GLTFLoaderPlugin => ({
  name: 'repair-geometry',
  async afterRoot({ scenes }) {
    for (const scene of scenes) {
      scene.traverse((node) => {
        if ((node as Partial<Mesh>).isMesh) repairDirections((node as Mesh).geometry);
      });
    }
  },
});

/**
 * Loads every model of the program: glTF 2.0 files whose geometry, animations and textures may be compressed. The
 * decoders are shared and loaded lazily.
 */
export class ModelLoader extends GLTFLoader {
  constructor(manager?: LoadingManager) {
    super(manager);
    draco ??= new DRACOLoader().setDecoderPath(DRACO_GLTF_CONFIG).setWorkerLimit(MAX_WORKERS);
    this.setDRACOLoader(draco);
    this.setMeshoptDecoder(meshoptDecoder);
    this.register(keepOriginalNames);
    this.register(dropLights);
    this.register(simplifyGlass);
    this.register(repairGeometry);
  }

  override parse(
    data: ArrayBuffer | string,
    path: string,
    onLoad: (gltf: GLTF) => void,
    onError?: (failure: ErrorEvent) => void,
  ): void {
    if (textures) this.setKTX2Loader(textures);
    super.parse(data, path, onLoad, onError);
  }
}

/**
 * Enables loading of KTX2 textures. Call it for every renderer; the first one selects the transcode formats, since
 * all of them run on the same GPU.
 */
export function prepareModelLoading(renderer?: WebGLRenderer): void {
  if (renderer) textures ??= new TextureTranscoder().setWorkerLimit(MAX_WORKERS).detectSupport(renderer);
}
