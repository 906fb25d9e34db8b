// Every model of a kit on one sheet, with a post as tall as a person.
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import {
  ACESFilmicToneMapping,
  Box3,
  BoxGeometry,
  CircleGeometry,
  Color,
  DirectionalLight,
  type Group,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  NearestFilter,
  NoColorSpace,
  PCFShadowMap,
  PerspectiveCamera,
  Scene,
  Vector3,
  WebGLRenderer,
} from '#scene/three.ts';
import type { View } from '../view.ts';

const PERSON = 1.95;
const CELL: readonly [number, number] = [380, 340];

// Only the names are wanted: the files are fetched as the game fetches them.
const files = Object.keys(import.meta.glob('/dist/assets/models/*/*.glb', { query: '?url' })).toSorted();
const kits = new Map<string, string[]>();
for (const file of files) {
  const kit = file.split('/')[4] ?? '';
  kits.set(kit, [...(kits.get(kit) ?? []), file.replace('/dist', '')]);
}

/** The materials that the game gives to models. */
function gameMaterials(model: Group): void {
  model.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const source = node.material as MeshStandardMaterial;
    const map = source.map;
    if (map) {
      map.colorSpace = NoColorSpace;
      map.magFilter = NearestFilter;
    }
    const smooth = /specular|glass|window/i.test(source.name);
    node.material = new MeshStandardMaterial({ map, roughness: smooth ? 0.35 : 0.85 });
    node.castShadow = true;
    node.receiveShadow = true;
  });
}

function light(scene: Scene, radius: number): void {
  const sun = new DirectionalLight(lightColor(0xfff1dd), LIGHT_UNITS);
  sun.position.set(0.45, 0.8, 0.75).multiplyScalar(radius * 4);
  sun.castShadow = true;
  sun.shadow.mapSize.set(2048, 2048);
  sun.shadow.normalBias = 0.03;
  Object.assign(sun.shadow.camera, {
    left: -radius * 1.6,
    right: radius * 1.6,
    top: radius * 1.6,
    bottom: -radius * 1.6,
    near: 0.1,
    far: radius * 9,
  });
  scene.add(sun, new HemisphereLight(lightColor(0xdcecff), lightColor(0x44483d), 0.45 * LIGHT_UNITS));
}

function sheet(kit: string, models: readonly string[]): View {
  const columns = Math.min(5, models.length);
  const rows = Math.ceil(models.length / columns);
  return {
    name: `kit-${kit}`,
    size: [columns * CELL[0], rows * CELL[1]],
    async draw(canvas) {
      const page = canvas.getContext('2d');
      if (!page) throw new Error('The page gives no drawing surface');
      const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
      renderer.setSize(CELL[0], CELL[1]);
      renderer.toneMapping = ACESFilmicToneMapping;
      renderer.toneMappingExposure = 0.85;
      renderer.shadowMap.enabled = true;
      renderer.shadowMap.type = PCFShadowMap;
      const loader = new GLTFLoader();
      const { MODELS } = await import('#content/stock/models.ts');
      for (const [i, file] of models.entries()) {
        const { scene: model } = await loader.loadAsync(file);
        const name = file.split('/').at(-1)?.replace('.glb', '') ?? '';
        const id = `${kit}/${name}` as keyof typeof MODELS.overrides;
        const scale = MODELS.overrides[id]?.scale ?? MODELS.kits[kit as keyof typeof MODELS.kits]?.scale ?? 1;
        model.scale.setScalar(scale);
        gameMaterials(model);
        const scene = new Scene();
        scene.background = new Color(0xb9d0d6);
        scene.add(model);
        const box = new Box3().setFromObject(model);
        const size = box.getSize(new Vector3());
        const post = new Mesh(
          new BoxGeometry(0.45, PERSON, 0.25),
          new MeshStandardMaterial({ color: 0xd05a3a, roughness: 0.9 }),
        );
        post.position.set(box.max.x + 0.7, PERSON / 2, box.max.z);
        post.castShadow = true;
        scene.add(post);
        const all = new Box3().setFromObject(scene);
        const middle = all.getCenter(new Vector3());
        const radius = all.getSize(new Vector3()).length() / 2;
        const ground = new Mesh(
          new CircleGeometry(radius * 12, 48).rotateX(-Math.PI / 2),
          new MeshStandardMaterial({ color: 0x9aa583, roughness: 1 }),
        );
        ground.position.y = -0.01;
        ground.receiveShadow = true;
        scene.add(ground);
        light(scene, radius);
        const camera = new PerspectiveCamera(28, CELL[0] / CELL[1], 0.1, radius * 40);
        camera.position
          .set(0.62, 0.42, 1)
          .normalize()
          .multiplyScalar(radius / Math.sin((13 * Math.PI) / 180))
          .add(middle);
        camera.lookAt(middle);
        renderer.render(scene, camera);
        const [x, y] = [(i % columns) * CELL[0], Math.floor(i / columns) * CELL[1]];
        page.drawImage(renderer.domElement, x, y);
        page.fillStyle = '#20303a';
        page.font = '600 14px sans-serif';
        page.fillText(name, x + 10, y + 20);
        page.font = '12px sans-serif';
        const metres = [size.x, size.y, size.z].map((part) => part.toFixed(1)).join(' × ');
        page.fillText(`${metres} m   ${renderer.info.render.triangles}`, x + 10, y + 36);
      }
      renderer.dispose();
    },
  };
}

export default [...kits].map(([kit, models]) => sheet(kit, models));
