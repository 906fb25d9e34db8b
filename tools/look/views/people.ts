import { PLAIN, type Traits, traitsOf } from '#client/models/characters/figure/traits.ts';
import { GEAR } from '#client/models/characters/gear/gear.ts';
import type { CharacterModel } from '#client/models/characters/characterModel.ts';
import type { CharacterLook } from '#client/models/characters/figure/dress.ts';
import { makeProceduralCharacterModel } from '#client/models/characters/personModel.ts';
import { ITEMS } from '#content/stock/items.ts';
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

const OUTFIT = { shirt: 0x4f6d8a, sleeves: 0x4f6d8a, pants: 0x34405a, shoes: 0xd8d4cc };
function makePerson(traits: Traits, look: CharacterLook): CharacterModel {
  const model = makeProceduralCharacterModel(0, [], traits);
  model.setLook(look);
  return model;
}
type Setup = (c: Character, world: WalkingWorld) => Partial<CharacterInput> | void;
const item = (id: string) => ({ id, def: ITEMS[id], ammo: 5, count: 1 }) as never;
const POSES: Record<string, Setup> = {
  stand: () => {},
  'look up': (c) => void (c.pitch = 0.9),
  crouch: () => ({ crouch: true }),
  'crouch ak': (c) => ((c.heldOverride = item('ak')), { crouch: true }),
  prone: () => ({ prone: true }),
  'prone ak': (c) => ((c.heldOverride = item('ak')), { prone: true }),
  lean: () => ({ lean: 1 }),
  rifle: (c) => void (c.heldOverride = item('rifle')),
  m4: (c) => void (c.heldOverride = item('m4')),
  'ak up': (c) => ((c.heldOverride = item('ak')), void (c.pitch = 0.8)),
  'ak down': (c) => ((c.heldOverride = item('ak')), void (c.pitch = -0.7)),
  shotgun: (c) => void (c.heldOverride = item('shotgun')),
  smg: (c) => void (c.heldOverride = item('smg')),
  glock: (c) => void (c.heldOverride = item('glock')),
  revolver: (c) => void (c.heldOverride = item('revolver')),
  rpg: (c) => void (c.heldOverride = item('rpg')),
  reload: (c) => ((c.heldOverride = item('ak')), void (c.reloadT = 1.4)),
  'reload pouch': (c) => ((c.heldOverride = item('ak')), void (c.reloadT = 1.1)),
  knife: (c) => void (c.heldOverride = item('knife')),
  katana: (c) => void (c.heldOverride = item('katana')),
  bat: (c) => void (c.heldOverride = item('bat')),
  'swing 1': (c) => (
    (c.heldOverride = item('bat')), void (c.swing = { def: ITEMS.bat, t: 0.2, hit: true } as never)
  ),
  'swing 2': (c) => (
    (c.heldOverride = item('bat')), void (c.swing = { def: ITEMS.bat, t: 0.32, hit: true } as never)
  ),
  'swing 3': (c) => (
    (c.heldOverride = item('bat')), void (c.swing = { def: ITEMS.bat, t: 0.45, hit: true } as never)
  ),
  radio: (c) => void (c.heldOverride = item('radio')),
  'medical kit': (c) => void (c.heldOverride = item('healTool')),
  'tool gun': (c) => void (c.heldOverride = item('spawnTool')),
  grenade: (c) => void (c.heldOverride = item('grenade')),
  throw: (c) => void (c.throwAnim = 0.8),
  'throw 2': (c) => void (c.throwAnim = 0.3),
  sit: (c) => void (c.activity = 'sit'),
  chat: (c) => void (c.activity = 'chat'),
  phone: (c) => void (c.activity = 'phone'),
  look: (c) => void (c.activity = 'look'),
  cower: (c) => void (c.activity = 'cower'),
  hands: (c) => void (c.activity = 'hands'),
  rise: (c) => (c.setState('air'), void c.vel.set(0, 5, 0)),
  fall: (c) => (c.setState('air'), void c.vel.set(0, -6, 0)),
  tread: (c) => c.setState('swim'),
  'swim 1': (c) => (c.setState('swim'), void (c.moving = true)),
  'swim 2': (c) => (c.setState('swim'), void (c.moving = true)),
  'swim 3': (c) => (c.setState('swim'), void (c.moving = true)),
  drown: (c) => c.setState('drown'),
  dead: (c) => c.setState('dead'),
};

function poses(name: string, yaw: number, only?: RegExp, columns = 11): View {
  const list = Object.entries(POSES).filter(([pose]) => !only || only.test(pose));
  const [w, h] = only ? [420, 440] : [190, 240];
  return {
    name,
    size: [columns * w, Math.ceil(list.length / columns) * h],
    async draw(canvas) {
      const page = canvas.getContext('2d');
      if (!page) return;
      const renderer = createRenderer();
      renderer.setSize(w, h);
      for (const [i, [pose, setup]] of list.entries()) {
        const scene = openScene();
        const world = new WalkingWorld(kitMap(() => {}, { heightAt: () => 0 }));
        (world.presentation as { character: unknown }).character = () => makePerson(PLAIN, OUTFIT);
        const c = world.person();
        c.yaw = yaw;
        (c as { activityK: number }).activityK = 1;
        const input = setup(c, world);
        if (input) world.act(c, 1.5, input);
        (c.model as CharacterModel).setHeld(
          c.item.def.model,
          [],
          c.item.def as never,
        );
        scene.add(c.model.group);
        const end = /swim (\d)/.exec(pose) ? Number(/swim (\d)/.exec(pose)?.[1]) * 0.4 + 2 : 2;
        for (let t = 0; t < end; t += 1 / 30) place(c, 1 / 30, t);
        const camera = new PerspectiveCamera(only ? 17 : 22, w / h, 0.1, 100);
        camera.position.set(0, 1.5, 7.2);
        camera.lookAt(0, only ? 1.1 : 0.98, 0);
        renderer.render(scene, camera);
        page.drawImage(renderer.domElement, (i % columns) * w, Math.floor(i / columns) * h);
        page.font = '12px sans-serif';
        page.fillText(pose, (i % columns) * w + 6, Math.floor(i / columns) * h + 14);
      }
      renderer.dispose();
    },
  };
}

function place(c: Character, dt: number, t: number) {
  const m = c.model as CharacterModel;
  m.group.position.copy(c.pos);
  const k = c.prone;
  m.group.rotation.set((k * Math.PI) / 2, c.yaw + Math.PI, 0, 'YXZ');
  m.group.position.add({
    x: Math.sin(c.yaw) * 0.95 * k,
    y: 0.12 * k,
    z: Math.cos(c.yaw) * 0.95 * k,
  } as never);
  m.updateWeaponPose?.(c);
  m.updateAnimation?.(dt, c, t);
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
    makePerson(traitsOf('casual', n), wornLook({ slots: wear(rollOutfit(OUTFITS.civilian, r)) } as never, {}));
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
  poses('person-poses-front', Math.PI + 0.35),
  poses('person-poses-side', -Math.PI / 2),
  poses('person-poses-guns', Math.PI + 0.6, /ak|m4|glock|rpg|shot|smg|revol|reload/, 5),
  poses('person-poses-guns-left', Math.PI - 0.7, /ak|m4|glock|rpg|shot|smg|revol|reload/, 5),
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
