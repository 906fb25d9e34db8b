// Every model of a kit on one sheet, with a post as tall as a person.
import type { ModelId } from '#content/stock/models.ts';
import {
  Box3,
  BoxGeometry,
  CircleGeometry,
  Color,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  Vector3,
} from '#scene/three.ts';
import { createRenderer, daylight, loadModel } from '../models.ts';
import type { View } from '../view.ts';

const PERSON = 1.95;
const CELL: readonly [number, number] = [380, 340];

// Only the names are wanted: the files are fetched as the game fetches them.
const files = Object.keys(import.meta.glob('/dist/assets/models/*/*.glb', { query: '?url' })).toSorted();
const kits = new Map<string, string[]>();
for (const file of files) {
  const [kit = '', name = ''] = file.split('/').slice(4);
  kits.set(kit, [...(kits.get(kit) ?? []), name.replace('.glb', '')]);
}

function sheet(title: string, kit: string, models: readonly string[]): View {
  const columns = Math.min(5, models.length);
  const rows = Math.ceil(models.length / columns);
  return {
    name: title,
    size: [columns * CELL[0], rows * CELL[1]],
    async draw(canvas) {
      const page = canvas.getContext('2d');
      if (!page) throw new Error('The page gives no drawing surface');
      const renderer = createRenderer();
      renderer.setSize(CELL[0], CELL[1]);
      for (const [i, name] of models.entries()) {
        const model = await loadModel(`${kit}/${name}` as ModelId);
        const scene = new Scene();
        scene.background = new Color(0xb9d0d6);
        scene.add(model);
        const box = new Box3().setFromObject(model);
        const size = box.getSize(new Vector3());
        const post = new Mesh(
          new BoxGeometry(0.45, PERSON, 0.25),
          new MeshStandardMaterial({ color: 0xd05a3a, roughness: 0.9 }),
        );
        post.position.set(box.max.x + 0.5, PERSON / 2, box.max.z);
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
        daylight(scene, radius);
        const camera = new PerspectiveCamera(28, CELL[0] / CELL[1], 0.1, radius * 40);
        const flat = size.y < size.x / 20;
        camera.position
          .set(0.62, flat ? 1.1 : 0.33, 1)
          .normalize()
          .multiplyScalar(radius * 3.9)
          .add(middle);
        camera.lookAt(middle);
        renderer.info.autoReset = false;
        renderer.info.reset();
        renderer.render(scene, camera);
        const [x, y] = [(i % columns) * CELL[0], Math.floor(i / columns) * CELL[1]];
        page.drawImage(renderer.domElement, x, y);
        page.fillStyle = '#20303a';
        page.font = '600 14px sans-serif';
        page.fillText(name, x + 10, y + 20);
        page.font = '12px sans-serif';
        const metres = [size.x, size.y, size.z].map((part) => part.toFixed(2)).join(' × ');
        page.fillText(`${metres} m   ${triangles(model)} triangles`, x + 10, y + 36);
      }
      renderer.dispose();
    },
  };
}

function triangles(model: { traverse(visit: (node: object) => void): void }): number {
  let count = 0;
  model.traverse((node) => {
    if (node instanceof Mesh) count += (node.geometry.index?.count ?? 0) / 3;
  });
  return count;
}

/** Sheets of at most 15 models, so that each can be seen. */
export default [...kits].flatMap(([kit, models]) => {
  const count = Math.ceil(models.length / 15);
  return Array.from({ length: count }, (_, i) =>
    sheet(count > 1 ? `kit-${kit}-${i + 1}` : `kit-${kit}`, kit, models.slice(i * 15, (i + 1) * 15)),
  );
});
