// Contact sheets of characters: variations, gear, poses and animation cycles.

import { GEAR } from '#client/models/characters/gear/gear.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { ITEMS } from '#content/stock/items.ts';
import {
  BoxGeometry,
  CircleGeometry,
  Color,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  Scene,
  type WebGLRenderer,
} from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { CharacterSheetWorld } from '../characterSheetWorld.ts';
import { createRenderer, daylight } from '../models.ts';
import type { View } from '../view.ts';

function openScene(): Scene {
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

type Cell = (
  renderer: WebGLRenderer,
  scene: Scene,
  camera: PerspectiveCamera,
  index: number,
) => string | undefined;

/** A grid of cells, each with its own scene. */
const sheet = (
  name: string,
  { count, columns, cell: [width, height] }: { count: number; columns: number; cell: [number, number] },
  draw: Cell,
): View => ({
  name,
  size: [columns * width, Math.ceil(count / columns) * height],
  async draw(canvas) {
    const context = canvas.getContext('2d');
    if (!context) throw new Error('The page gives no drawing surface');
    const renderer = createRenderer();
    renderer.setSize(width, height);
    context.font = '600 13px sans-serif';
    context.fillStyle = '#20303a';
    for (let i = 0; i < count; i++) {
      const scene = openScene();
      const camera = new PerspectiveCamera(20, width / height, 0.1, 100);
      const label = draw(renderer, scene, camera, i);
      renderer.render(scene, camera);
      const [x, y] = [(i % columns) * width, Math.floor(i / columns) * height];
      context.drawImage(renderer.domElement, x, y);
      if (label) context.fillText(label, x + 8, y + 18);
    }
    renderer.dispose();
  },
});

/** A row of civilians, rotated by these angles in turn. */
const lineUp = (name: string, turns: readonly number[], first: number, isClose = false): View => ({
  name,
  size: [1800, 900],
  async draw(canvas) {
    const renderer = createRenderer(canvas);
    renderer.setSize(1800, 900);
    const scene = openScene();
    const world = new CharacterSheetWorld(scene);
    for (let i = 0; i < 9; i++) {
      world.add((i - 4) * (isClose ? 0.56 : 0.8), 0, Math.PI + (turns[i % turns.length] ?? 0), first + i);
    }
    world.run(1);
    const camera = new PerspectiveCamera(isClose ? 15 : 20, 2, 0.1, 100);
    camera.position.set(0, isClose ? 1.75 : 1.5, 9.6);
    camera.lookAt(0, isClose ? 1.45 : 1, 0);
    renderer.render(scene, camera);
  },
});

/** Every piece of gear on the same character. */
const gear = (): View => {
  const names = [...GEAR.keys()];
  return sheet(
    'characters-gear',
    { count: names.length, columns: 10, cell: [190, 330] },
    (_renderer, scene, camera, i) => {
      const name = names[i] ?? '';
      const model = makeCharacterModel(0x6c7d8a, [name]);
      model.group.rotation.y = /pack|duffel/i.test(name) ? 2.5 : 0.4;
      scene.add(model.group);
      camera.fov = 17;
      camera.updateProjectionMatrix();
      camera.position.set(0, 1.6, 5.6);
      camera.lookAt(0, 1.22, 0);
      return name;
    },
  );
};

type Act = (character: Character, world: CharacterSheetWorld) => void;
const armed =
  (id: string, act?: Act): Act =>
  (character, world) => {
    world.hold(character, id);
    act?.(character, world);
  };
const busy =
  (activity: string): Act =>
  (character) => {
    character.activity = activity;
  };
const moved =
  (input: Partial<CharacterInput>): Act =>
  (character, world) => {
    world.setInput(character, input);
    world.run(1.5);
  };
const striking = (t: number) =>
  armed('bat', (character) => {
    const def = ITEMS.bat;
    if (def?.kind === 'melee') character.swing = { def, t, hit: true };
  });
const looking =
  (pitch: number): Act =>
  (character) => {
    character.pitch = pitch;
  };
const reloading = (left: number) =>
  armed('ak', (character) => {
    character.reloadT = left;
  });
const flying =
  (speed: number): Act =>
  (character) => {
    character.setState('air');
    character.vel.y = speed;
  };
const wet =
  (state: 'swim' | 'drown' | 'dead', moving = false): Act =>
  (character, world) => {
    world.water = 1.4;
    character.diedOn = 'water';
    character.setState(state);
    character.moving = moving;
  };
const fallen: Act = (character) => {
  character.diedOn = 'ground';
  character.setState('dead');
};
const throwing =
  (left: number): Act =>
  (character) => {
    character.throwAnim = left;
  };

/** Each pose is captured after `wait` seconds. */
const poses: Readonly<Record<string, Act | readonly [act: Act, wait: number]>> = {
  standing: () => {},
  'looking up': looking(0.9),
  crouching: moved({ crouch: true }),
  lying: moved({ prone: true }),
  leaning: moved({ lean: 1 }),
  rifle: armed('rifle'),
  'rifle, crouching': armed('rifle', moved({ crouch: true })),
  'rifle, lying': armed('rifle', moved({ prone: true })),
  'rifle up': armed('rifle', looking(0.8)),
  'rifle down': armed('rifle', looking(-0.7)),
  m4: armed('m4'),
  shotgun: armed('shotgun'),
  smg: armed('smg'),
  lmg: armed('lmg'),
  sniper: armed('sniper50'),
  rpg: armed('rpg'),
  glock: armed('glock'),
  revolver: armed('revolver'),
  'magazine out': reloading(1.9),
  'magazine from the belt': reloading(1.35),
  'magazine in': reloading(0.6),
  knife: armed('knife'),
  katana: armed('katana'),
  bat: armed('bat'),
  'bat, raised': striking(0.2),
  'bat, coming down': striking(0.32),
  'bat, landed': striking(0.45),
  radio: armed('radio'),
  'medical kit': armed('healTool'),
  'tool gun': armed('spawnTool'),
  grenade: armed('grenade'),
  'throwing 1': throwing(0.8),
  'throwing 2': throwing(0.3),
  sitting: busy('sit'),
  chatting: busy('chat'),
  'on the phone': busy('phone'),
  'looking about': busy('look'),
  cowering: busy('cower'),
  'hands up': busy('hands'),
  rising: flying(5),
  falling: flying(-6),
  'treading water': wet('swim'),
  'swimming 1': [wet('swim', true), 2],
  'swimming 2': [wet('swim', true), 2.5],
  'swimming 3': [wet('swim', true), 3],
  drowning: wet('drown'),
  drowned: wet('dead'),
  dead: fallen,
};

const poseSheet = (name: string, yaw: number, only = /./, columns = 10): View => {
  const shown = Object.entries(poses).filter(([pose]) => only.test(pose));
  return sheet(name, { count: shown.length, columns, cell: [230, 290] }, (_renderer, scene, camera, i) => {
    const [label, pose] = shown[i] ?? ['', () => {}];
    const [act, wait] = typeof pose === 'function' ? [pose, 2] : pose;
    const world = new CharacterSheetWorld(scene);
    const character = world.add(0, 0, yaw);
    act(character, world);
    world.run(wait, { frozen: true });
    camera.position.set(0, 1.5, 7);
    camera.lookAt(0, 1.02, 0);
    return label;
  });
};

/** One stride, as a strip of frames. */
const strip = (name: string, input: Partial<CharacterInput>, stride: number, yaw = -Math.PI / 2): View => {
  let world: CharacterSheetWorld;
  let character: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    if (i === 0) {
      world = new CharacterSheetWorld(scene);
      character = world.add(0, 0, yaw);
      world.setInput(character, input);
      world.run(2);
    }
    scene.add(world.scene);
    world.run(stride / 8);
    camera.position.set(character.pos.x, 1.3, character.pos.z + 6.4);
    camera.lookAt(character.pos.x, 0.95, character.pos.z);
    return undefined;
  });
};

const RISE = 0.2;
const TREAD = 0.32;
/** Walking down stairs. */
const stairs = (name: string, input: Partial<CharacterInput>): View => {
  let world: CharacterSheetWorld;
  let character: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    const height = (x: number) => Math.max(0, Math.min(10, Math.ceil(-x / TREAD))) * RISE;
    if (i === 0) {
      world = new CharacterSheetWorld(
        scene,
        kitMap(() => {}, { heightAt: height }),
      );
      character = world.add(-2.9, 0, -Math.PI / 2, 0, 5);
      world.setInput(character, input);
      world.run(0.3);
    }
    scene.add(world.scene);
    world.run(0.12);
    for (let n = 0; n < 10; n++) {
      const step = new Mesh(
        new BoxGeometry(TREAD, RISE * (n + 1), 1.4),
        new MeshStandardMaterial({ color: 0x8a8578 }),
      );
      step.position.set(-TREAD * (n + 0.5), (RISE * (n + 1)) / 2, 0);
      step.receiveShadow = true;
      scene.add(step);
    }
    camera.position.set(character.pos.x, 2.2 + character.pos.y * 0.5, 7.4);
    camera.lookAt(character.pos.x, 0.8 + character.pos.y, 0);
    return undefined;
  });
};

const views: View[] = [
  lineUp('characters-line', [0], 1),
  lineUp('characters-line-turned', [0.7, -0.9, 2.4, 1.57], 10),
  lineUp('characters-faces', [0, 0.5, -0.5, 1.4], 1, true),
  gear(),
  poseSheet('characters-poses-front', Math.PI + 0.4),
  poseSheet('characters-poses-side', -Math.PI / 2),
  strip('characters-walk', { moveY: 0.5 }, 0.95),
  strip('characters-jog', { moveY: 1 }, 0.7),
  strip('characters-run', { moveY: 1, sprint: true }, 0.54),
  strip('characters-jog-front', { moveY: 1 }, 0.7, Math.PI),
  strip('characters-strafe', { moveX: 1 }, 0.7, Math.PI),
  strip('characters-crouched', { moveY: 1, crouch: true }, 0.9),
  strip('characters-crawl', { moveY: 1, prone: true }, 1.6),
  stairs('characters-stairs', { moveY: 0.5 }),
];
export default views;
