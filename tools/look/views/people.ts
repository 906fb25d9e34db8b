import { PLAIN, traitsOf } from '#client/models/characters/figure/traits.ts';
import { GEAR } from '#client/models/characters/gear/gear.ts';
import { makePerson } from '#client/models/characters/person.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { mulberry32 } from '#core/random.ts';
import { CircleGeometry, Color, Mesh, MeshStandardMaterial, PerspectiveCamera, Scene } from '#scene/three.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { CharacterInput } from '#simulation/characters/characterInput.ts';
import { WalkingWorld } from '#simulation/characters/testing/walkingWorld.ts';
import { rollOutfit, wornLook } from '#simulation/inventory/dressing.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { createRenderer, daylight } from '../models.ts';
import type { View } from '../view.ts';

function openScene() {
  const scene = new Scene();
  scene.background = new Color(0xb9d0d6);
  const ground = new Mesh(
    new CircleGeometry(60, 48).rotateX(-Math.PI / 2),
    new MeshStandardMaterial({ color: 0x9a9c98, roughness: 1 }),
  );
  ground.receiveShadow = true;
  scene.add(ground);
  daylight(scene, 4);
  return scene;
}

function place(c: Character, dt: number, t: number) {
  const m = c.model as unknown as ReturnType<typeof makePerson>;
  m.group.position.copy(c.pos);
  m.group.rotation.set(0, c.yaw + Math.PI, 0, 'YXZ');
  m.updateAnimation(dt, c, t);
}

function strip(
  name: string,
  input: Partial<CharacterInput>,
  seconds: number,
  frames: number,
  yaw = -Math.PI / 2,
): View {
  const w = 270;
  const h = 400;
  return {
    name,
    size: [w * frames, h],
    async draw(canvas) {
      const page = canvas.getContext('2d');
      if (!page) return;
      const renderer = createRenderer();
      renderer.setSize(w, h);
      const scene = openScene();
      const world = new WalkingWorld(kitMap(() => {}, { heightAt: () => 0 }));
      (world.presentation as { character: unknown }).character = () =>
        makePerson(PLAIN, { shirt: 0x4f6d8a, sleeves: 0x4f6d8a, pants: 0x34405a, shoes: 0xd8d4cc });
      const c = world.person();
      scene.add(c.model.group);
      c.yaw = yaw;
      const act = (s: number) => {
        for (let n = Math.round(s * 60); n > 0; n--) {
          world.act(c, 1 / 60, input);
          place(c, 1 / 60, world.time);
        }
      };
      act(2);
      for (let i = 0; i < frames; i++) {
        act(seconds / frames);
        const camera = new PerspectiveCamera(20, w / h, 0.1, 100);
        camera.position.copy(c.pos);
        camera.position.add({ x: 0, y: 1.3, z: 6.4 } as never);
        camera.lookAt(c.pos.x, 0.95, c.pos.z);
        renderer.render(scene, camera);
        page.drawImage(renderer.domElement, i * w, 0);
      }
      renderer.dispose();
    },
  };
}

const person = (n: number) => {
  const r = mulberry32(n * 77 + 5);
  return () =>
    makePerson(traitsOf(n), wornLook({ slots: wear(rollOutfit(OUTFITS.civilian, r)) } as never, {}));
};
function wear(items: readonly { def: object }[]) {
  const slots: Record<string, unknown> = {};
  for (const item of items) slots[(item.def as { equip: string }).equip] = item;
  return slots;
}

function lineUp(name: string, yaws: number[], close: boolean, from = 1): View {
  return {
    name,
    size: [1800, 900],
    async draw(canvas) {
      const renderer = createRenderer(canvas);
      renderer.setSize(1800, 900);
      const scene = openScene();
      const world = new WalkingWorld(kitMap(() => {}, { heightAt: () => 0 }));
      const step = close ? 0.56 : 0.8;
      for (let i = 0; i < 9; i++) {
        (world.presentation as { character: unknown }).character = person(i + from);
        const c = world.person((i - 4) * step, 0);
        c.yaw = Math.PI + (yaws[i % yaws.length] ?? 0);
        scene.add(c.model.group);
        for (let n = 0; n < 60; n++) place(c, 1 / 60, n / 60);
      }
      const camera = new PerspectiveCamera(close ? 15 : 20, 2, 0.1, 100);
      camera.position.set(0, close ? 1.75 : 1.5, 9.6);
      camera.lookAt(0, close ? 1.45 : 1, 0);
      renderer.render(scene, camera);
    },
  };
}

/** Every piece of gear, worn. */
const worn = (name: string, from: number): View => ({
  ...lineUp(name, [0.35, -0.4, 2.6, 0.35], false),
  async draw(canvas) {
    const renderer = createRenderer(canvas);
    renderer.setSize(1800, 900);
    const scene = openScene();
    const world = new WalkingWorld(kitMap(() => {}, { heightAt: () => 0 }));
    [...GEAR.keys()].slice(from, from + 10).forEach((piece, i) => {
      const look = {
        shirt: 0x6c7d8a,
        sleeves: 0x6c7d8a,
        pants: 0x34405a,
        shoes: 0x3a2a1c,
        pieces: [{ name: piece }],
      };
      (world.presentation as { character: unknown }).character = () =>
        makePerson({ ...PLAIN, style: 'crop' }, look);
      const c = world.person((i - 4.5) * 0.74, 0);
      c.yaw = Math.PI + (/pack|duffel/i.test(piece) ? 2.5 : 0.4);
      scene.add(c.model.group);
      for (let n = 0; n < 60; n++) place(c, 1 / 60, n / 60);
    });
    const camera = new PerspectiveCamera(18, 2, 0.1, 100);
    camera.position.set(0, 1.6, 9.6);
    camera.lookAt(0, 1.15, 0);
    renderer.render(scene, camera);
  },
});

const views: View[] = [
  worn('person-gear-1', 0),
  worn('person-gear-2', 10),
  worn('person-gear-3', 20),
  lineUp('person-line', [0], false),
  lineUp('person-line-turned', [0.7, -0.9, 2.4, 1.57], false),
  lineUp('person-faces', [0, 0.5, -0.5, 1.4], true),
  lineUp('person-faces-more', [0.3, 0.5, -0.5, -0.3], true, 10),
  lineUp('person-line-more', [0, 0, 0, 0], false, 10),
  strip('person-walk', { moveY: 0.5 }, 0.95, 8),
  strip('person-jog', { moveY: 1 }, 0.7, 8),
  strip('person-run', { moveY: 1, sprint: true }, 0.54, 8),
  strip('person-front', { moveY: 1 }, 0.7, 8, Math.PI),
];
export default views;
