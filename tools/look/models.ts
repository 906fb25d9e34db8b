// Model loading, renderer and lighting for contact sheets.
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { MODELS, type ModelId, type ModelKitId } from '#content/stock/models.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import {
  ACESFilmicToneMapping,
  DirectionalLight,
  type Group,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  NearestFilter,
  PCFShadowMap,
  type Scene,
  WebGLRenderer,
} from '#scene/three.ts';

const loader = new GLTFLoader();

/**
 * Expects an id of the form `kit/name`. Every call parses the file into a new group, so a caller
 * may move or change what it gets.
 */
export async function loadModel(id: ModelId): Promise<Group> {
  const [kit, name] = id.split('/') as [ModelKitId, string];
  const { scene } = await loader.loadAsync(`/${MODELS.base}${MODELS.kits[kit].dir}/${name}.glb`);
  // A model's own scale wins over its kit's, and 1 applies when neither is set.
  scene.scale.setScalar(MODELS.overrides[id]?.scale ?? MODELS.kits[kit].scale ?? 1);
  scene.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const source = node.material as MeshStandardMaterial;
    // Keeps the texels of an enlarged texture sharp instead of blurring them.
    if (source.map) source.map.magFilter = NearestFilter;
    // The source material's name decides the roughness. The replacement takes over only the
    // texture; other properties of the source, such as its colour, are dropped.
    const smooth = /specular|glass|window/i.test(source.name);
    node.material = new MeshStandardMaterial({ map: source.map, roughness: smooth ? 0.35 : 0.85 });
    node.castShadow = true;
    node.receiveShadow = true;
  });
  return scene;
}

export function createRenderer(canvas?: HTMLCanvasElement): WebGLRenderer {
  // `preserveDrawingBuffer` keeps the picture in the canvas after the frame, so that it can still
  // be copied from there.
  const renderer = new WebGLRenderer({ canvas, antialias: true, preserveDrawingBuffer: true });
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = 0.85;
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = PCFShadowMap;
  return renderer;
}

/** Adds daylight, with shadows within `radius` of the origin. */
export function daylight(scene: Scene, radius: number): void {
  const sun = new DirectionalLight(lightColor(0xfff1dd), LIGHT_UNITS);
  // The direction has a length of about 1.19, which puts the sun some 4.7 radii from the origin.
  // The shadow camera's `far` of 9 radii therefore reaches well past the scene.
  sun.position.set(0.45, 0.8, 0.75).multiplyScalar(radius * 4);
  sun.castShadow = true;
  sun.shadow.mapSize.set(4096, 4096);
  // Shifts the shadow lookup along the surface normal, against stripes of self-shadowing.
  sun.shadow.normalBias = 0.03;
  // Half the width of the shadow camera's box. For a radius of 10 the box is 30 m wide, about 7 mm
  // per shadow texel; a larger radius makes shadows coarser.
  const reach = radius * 1.5;
  Object.assign(sun.shadow.camera, {
    left: -reach,
    right: reach,
    top: reach,
    bottom: -reach,
    near: 0.1,
    far: radius * 9,
  });
  scene.add(sun, new HemisphereLight(lightColor(0xdcecff), lightColor(0x44483d), 0.45 * LIGHT_UNITS));
}
