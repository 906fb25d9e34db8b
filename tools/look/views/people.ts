// How people look and move: who they are, what they wear, how they hold themselves and walk, and a crowd in the city.

import { GEAR } from '#client/models/characters/gear/gear.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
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
import type { Character } from '#simulation/characters/character.ts';
import type { CharacterInput } from '#simulation/characters/characterInput.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { CITY, drawCity } from '../city.ts';
import { createRenderer, daylight } from '../models.ts';
import { PeopleWorld } from '../people.ts';
import type { View } from '../view.ts';

/**
 * Builds small scenes with people in them, brings each person into a posture or a gait by running
 * a `PeopleWorld` for a while, and renders the result. `sheet` is the frame for gear, poses and
 * strides: it opens a scene per cell, lets a callback fill it and aim the camera, then copies the
 * picture onto the page. The line-ups render straight to their canvas, and the crowds hand their
 * people to `drawCity`. People must be added and the world run before the picture is taken, as
 * their posture comes from the simulation.
 */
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

/**
 * Fills the scene and aims the camera for one cell, and leaves the rendering to `sheet`. The
 * returned text becomes the label; undefined leaves the cell without one.
 */
type Cell = (
  renderer: WebGLRenderer,
  scene: Scene,
  camera: PerspectiveCamera,
  index: number,
) => string | undefined;

/** Many small pictures on one sheet, each with a scene of its own. */
const sheet = (
  name: string,
  { count, columns, cell: [width, height] }: { count: number; columns: number; cell: [number, number] },
  draw: Cell,
): View => ({
  name,
  size: [columns * width, Math.ceil(count / columns) * height],
  async draw(canvas) {
    const page = canvas.getContext('2d');
    if (!page) throw new Error('The page gives no drawing surface');
    const renderer = createRenderer();
    renderer.setSize(width, height);
    // Set once for the whole page, because nothing in the loop resizes the canvas or changes its
    // state.
    page.font = '600 13px sans-serif';
    page.fillStyle = '#20303a';
    for (let i = 0; i < count; i++) {
      const scene = openScene();
      const camera = new PerspectiveCamera(20, width / height, 0.1, 100);
      // Runs before rendering, since it places the people and may also change the camera's field
      // of view.
      const label = draw(renderer, scene, camera, i);
      renderer.render(scene, camera);
      const [x, y] = [(i % columns) * width, Math.floor(i / columns) * height];
      page.drawImage(renderer.domElement, x, y);
      if (label) page.fillText(label, x + 8, y + 18);
    }
    renderer.dispose();
  },
});

/** Passers-by side by side, turned by these angles one after the other. */
const lineUp = (name: string, turns: readonly number[], first: number, isClose = false): View => ({
  name,
  size: [1800, 900],
  async draw(canvas) {
    const renderer = createRenderer(canvas);
    renderer.setSize(1800, 900);
    const scene = openScene();
    const world = new PeopleWorld(scene);
    for (let i = 0; i < 9; i++) {
      // Nine people centred on zero: 0.8 apart they reach from -3.2 to 3.2, and closer together
      // from -2.24 to 2.24. Half a turn faces them to the camera, and the given angles are added
      // to that in rotation.
      world.add((i - 4) * (isClose ? 0.56 : 0.8), 0, Math.PI + (turns[i % turns.length] ?? 0), first + i);
    }
    world.run(1);
    const camera = new PerspectiveCamera(isClose ? 15 : 20, 2, 0.1, 100);
    camera.position.set(0, isClose ? 1.75 : 1.5, 9.6);
    camera.lookAt(0, isClose ? 1.45 : 1, 0);
    renderer.render(scene, camera);
  },
});

/** Every piece of gear on the same person. */
const gear = (): View => {
  const names = [...GEAR.keys()];
  return sheet(
    'people-gear',
    { count: names.length, columns: 10, cell: [190, 330] },
    (_renderer, scene, camera, i) => {
      const name = names[i] ?? '';
      const model = makeCharacterModel(0x6c7d8a, [name]);
      // Gear worn on the back is recognised by its name and turned about 143 degrees, so that it
      // faces the camera.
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

/**
 * Puts a person into a posture. It may set fields directly or run the world itself, and
 * `poseSheet` lets time pass afterwards.
 */
type Act = (person: Character, world: PeopleWorld) => void;
/**
 * The item is in hand before the further act runs, so an act that lets time pass, such as
 * crouching, already does so with the weapon.
 */
const armed =
  (id: string, act?: Act): Act =>
  (person, world) => {
    world.hold(person, id);
    act?.(person, world);
  };
const busy =
  (activity: string): Act =>
  (person) => {
    person.activity = activity;
  };
/**
 * Postures that come from input need time to be reached, hence the 1.5 seconds here, before the
 * wait that `poseSheet` adds.
 */
const moved =
  (input: Partial<CharacterInput>): Act =>
  (person, world) => {
    world.want(person, input);
    world.run(1.5);
  };
/**
 * Sets the swing at `t` directly, without an attack being made. The check on the kind also tells
 * the type checker that the definition is a melee one.
 */
const striking = (t: number) =>
  armed('bat', (person) => {
    const def = ITEMS.bat;
    if (def?.kind === 'melee') person.swing = { def, t, hit: true };
  });
const looking =
  (pitch: number): Act =>
  (person) => {
    person.pitch = pitch;
  };
/**
 * `left` is the time remaining, so a smaller number is a later moment: 1.9 has the magazine out
 * and 0.6 has it going in.
 */
const reloading = (left: number) =>
  armed('ak', (person) => {
    person.reloadT = left;
  });
/**
 * A positive speed rises and a negative one falls, as the two poses using it show.
 */
const flying =
  (speed: number): Act =>
  (person) => {
    person.setState('air');
    person.vel.y = speed;
  };
/**
 * Raises the water of this cell's world to 1.4, which can't affect other poses because each has a
 * world of its own.
 */
const wet =
  (state: 'swim' | 'drown' | 'dead', moving = false): Act =>
  (person, world) => {
    world.water = 1.4;
    person.diedOn = 'water';
    person.setState(state);
    person.moving = moving;
  };
const fallen: Act = (person) => {
  person.diedOn = 'ground';
  person.setState('dead');
};
/**
 * Counts down like the reload: 0.8 is early in the throw and 0.3 late.
 */
const throwing =
  (left: number): Act =>
  (person) => {
    person.throwAnim = left;
  };

/** In this moment, after `wait` seconds in the posture. */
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

/**
 * `only` selects poses by name, and its default lets all of them through. The order on the sheet
 * is the order in `poses`.
 */
const poseSheet = (name: string, yaw: number, only = /./, columns = 10): View => {
  const shown = Object.entries(poses).filter(([pose]) => only.test(pose));
  return sheet(name, { count: shown.length, columns, cell: [230, 290] }, (_renderer, scene, camera, i) => {
    const [label, pose] = shown[i] ?? ['', () => {}];
    // A bare act waits 2 seconds. A pair brings its own wait, which is how the three swimming
    // poses share one act but show it at 2, 2.5 and 3 seconds.
    const [act, wait] = typeof pose === 'function' ? [pose, 2] : pose;
    const world = new PeopleWorld(scene);
    const person = world.add(0, 0, yaw);
    act(person, world);
    world.run(wait, { frozen: true });
    camera.position.set(0, 1.5, 7);
    camera.lookAt(0, 1.02, 0);
    return label;
  });
};

/** One stride, as a strip of frames. */
const strip = (name: string, input: Partial<CharacterInput>, stride: number, yaw = -Math.PI / 2): View => {
  // Kept between cells, because the frames follow one person through time. The cells must
  // therefore be drawn in order, starting with the first, which creates both.
  let world: PeopleWorld;
  let person: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    if (i === 0) {
      world = new PeopleWorld(scene);
      person = world.add(0, 0, yaw);
      world.want(person, input);
      // Two seconds to get into an even gait before the first frame is taken.
      world.run(2);
    }
    // Each cell has a new scene. An object has just one parent in three.js, so adding the world's
    // scene here takes it out of the cell before.
    scene.add(world.scene);
    // `stride` is in seconds and is spread over eight frames: 0.95 gives about 0.12 between
    // frames. The first frame is already one step in.
    world.run(stride / 8);
    // Follows the person, who would otherwise walk out of the narrow view.
    camera.position.set(person.pos.x, 1.3, person.pos.z + 6.4);
    camera.lookAt(person.pos.x, 0.95, person.pos.z);
    return undefined;
  });
};

const RISE = 0.2;
const TREAD = 0.32;
/** Down a stair. */
const stairs = (name: string, input: Partial<CharacterInput>): View => {
  let world: PeopleWorld;
  let person: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    // Ten steps that climb towards negative x: at -0.1 the ground is 0.2 high, at -2.9 it is 2,
    // and from zero onwards it is flat. Beyond the tenth step the height stays at 2.
    const height = (x: number) => Math.max(0, Math.min(10, Math.ceil(-x / TREAD))) * RISE;
    if (i === 0) {
      // The map gets the same height function, so the person walks on the steps although the boxes
      // below are only drawn.
      world = new PeopleWorld(
        scene,
        kitMap(() => {}, { heightAt: height }),
      );
      // Starts on the top step, which reaches from -3.2 to -2.88, and faces positive x, the way
      // down.
      person = world.add(-2.9, 0, -Math.PI / 2, 0, 5);
      world.want(person, input);
      world.run(0.3);
    }
    scene.add(world.scene);
    world.run(0.12);
    // Each box stands on zero and covers one tread: the first from -0.32 to 0 with a height of
    // 0.2, the tenth with a height of 2. Their sizes must agree with `height`, or the feet would
    // float or sink. They are added for each cell, as its scene is new.
    for (let n = 0; n < 10; n++) {
      const step = new Mesh(
        new BoxGeometry(TREAD, RISE * (n + 1), 1.4),
        new MeshStandardMaterial({ color: 0x8a8578 }),
      );
      step.position.set(-TREAD * (n + 0.5), (RISE * (n + 1)) / 2, 0);
      step.receiveShadow = true;
      scene.add(step);
    }
    // The camera sinks at half the pace of the person, while its aim follows fully.
    camera.position.set(person.pos.x, 2.2 + person.pos.y * 0.5, 7.4);
    camera.lookAt(person.pos.x, 0.8 + person.pos.y, 0);
    return undefined;
  });
};

/** Thirty people who go their ways, around the camera's line of sight. */
const crowd = (name: string, from: V, to: V, hour: number): View => ({
  name,
  size: [1600, 900],
  draw: (canvas) =>
    drawCity(canvas, {
      ...{ from, to, hour, fov: 50 },
      async furnish(scene, record) {
        const world = new PeopleWorld(scene, addPlaces(record, CITY));
        // The line of sight laid flat, and its right-hand side below. Copies are used, so `from`
        // and `to` stay as the camera needs them.
        const ahead = to.clone().sub(from).setY(0).normalize();
        const aside = new V(-ahead.z, 0, ahead.x);
        for (let n = 0; n < 30; n++) {
          // Distances run from 4 to 37.35, with one person at each.
          const far = 4 + n * 1.15;
          // Since 37 and 30 have no common factor, the thirty people get thirty different places
          // across the width. That width grows with distance, much as the view does: for n = 1 it
          // is about 6.8, and the person stands about 1.8 to the left.
          const side = (((n * 37) % 30) / 30 - 0.5) * (4 + far * 0.55);
          const spot = from.clone().addScaledVector(ahead, far).addScaledVector(aside, side);
          const person = world.add(spot.x, spot.z, n * 2.4, n + 3, 0);
          // Two in three move, one slowly and one at full pace, while every third stands with an
          // activity. Sprinting falls to 4 and 14; number 24 would match as well but is among
          // those standing.
          if (n % 3 > 0) world.want(person, { moveY: n % 3 === 1 ? 0.42 : 1, sprint: n % 10 === 4 });
          else person.activity = ['chat', 'look', 'phone', 'chat'][(n / 3) % 4];
        }
        // Runs once after all have been added, so everyone has moved for the same time.
        world.run(1.2);
      },
    }),
});

/** Face to face in the shade and in the sun. */
const encounter = (name: string, hour: number): View => ({
  name,
  size: [1600, 900],
  draw: (canvas) =>
    drawCity(canvas, {
      ...{ from: new V(-16, 1.62, 84), to: new V(-12, 1.5, 78), hour, fov: 55 },
      async furnish(scene, record) {
        const world = new PeopleWorld(scene, addPlaces(record, CITY));
        const places = [
          [-15.1, 81.9, 21],
          [-14, 82.2, 22],
          [-12.9, 82.6, 23],
          [-14.2, 80, 24],
          [-12.2, 80.8, 25],
          [-10.6, 81.6, 29],
        ] as const;
        for (const [x, z, variation] of places) {
          // The 16 and 84 repeat the camera's place above, so change them together. The angle
          // turns each person to the camera, and the remainder of the variation turns them off it
          // by -0.4, 0 or 0.4: 21 gives -0.4, 22 gives 0 and 23 gives 0.4.
          world.add(x, z, Math.atan2(x + 16, z - 84) + ((variation % 3) - 1) * 0.4, variation);
        }
        world.run(1.2);
      },
    }),
});

/**
 * The number after the input in each strip is the length of its stride in seconds, so it has to
 * fit the gait: a run takes 0.54 and a crawl 1.6. With a wrong one, the eight frames would show
 * less or more than one stride.
 */
const views: View[] = [
  lineUp('people-line', [0], 1),
  lineUp('people-line-turned', [0.7, -0.9, 2.4, 1.57], 10),
  lineUp('people-faces', [0, 0.5, -0.5, 1.4], 1, true),
  gear(),
  poseSheet('people-poses-front', Math.PI + 0.4),
  poseSheet('people-poses-side', -Math.PI / 2),
  strip('people-walk', { moveY: 0.5 }, 0.95),
  strip('people-jog', { moveY: 1 }, 0.7),
  strip('people-run', { moveY: 1, sprint: true }, 0.54),
  strip('people-jog-front', { moveY: 1 }, 0.7, Math.PI),
  strip('people-strafe', { moveX: 1 }, 0.7, Math.PI),
  strip('people-crouched', { moveY: 1, crouch: true }, 0.9),
  strip('people-crawl', { moveY: 1, prone: true }, 1.6),
  stairs('people-stairs', { moveY: 0.5 }),
  encounter('people-encounter', 10),
  crowd('people-square', new V(-16, 1.7, 84), new V(2, 2, 50), 10),
  crowd('people-street', new V(-150, 1.7, 33.5), new V(-100, 1.8, 32.5), 16),
];
export default views;
