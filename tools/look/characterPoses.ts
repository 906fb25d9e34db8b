// The poses of the character contact sheets.
import { ITEMS } from '#content/stock/items.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { sheet } from './characterSheet.ts';
import { CharacterSheetWorld } from './characterSheetWorld.ts';
import type { View } from './view.ts';

/**
 * Puts a newly added character into a pose. `poseSheet` calls it once, before the frozen wait.
 */
type Act = (character: Character, world: CharacterSheetWorld) => void;
/**
 * The item is in hand before `act` runs, so a stance that is simulated there is taken up with the
 * weapon already held.
 */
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
/**
 * Reaches the stance through real simulation, 90 steps of 1/60 second, instead of setting it
 * directly. The input stays in force afterwards.
 */
const moved =
  (input: Partial<CharacterInput>): Act =>
  (character, world) => {
    world.setInput(character, input);
    world.run(1.5);
  };
/**
 * `progress` is a share of the whole swing: 0.5 of a swing that lasts 0.6 seconds sets `t` to 0.3.
 * An item that isn't a melee weapon is merely held.
 */
const striking = (progress: number, id = 'bat') =>
  armed(id, (character) => {
    const def = ITEMS[id];
    if (def?.kind === 'melee') character.swing = { def, t: progress * def.swing, hit: true };
  });
const looking =
  (pitch: number): Act =>
  (character) => {
    character.pitch = pitch;
  };
/**
 * Counts down, so a smaller number is a later moment: the magazine is out at 1.9 and in again at
 * 0.6.
 */
const reloading = (left: number) =>
  armed('ak', (character) => {
    character.reloadT = left;
  });
/**
 * Positive speeds rise and negative ones fall.
 */
const flying =
  (speed: number): Act =>
  (character) => {
    character.setState('air');
    character.vel.y = speed;
  };
const wet =
  (state: 'swim' | 'drown' | 'dead', moving = false): Act =>
  (character, world) => {
    // Water belongs to the whole world, which is fine here because each cell has a world of its
    // own.
    world.water = 1.4;
    // Set before the state, here and in `fallen`, so that it is already known when the character
    // turns dead.
    character.diedOn = 'water';
    character.setState(state);
    character.moving = moving;
  };
const fallen: Act = (character) => {
  character.diedOn = 'ground';
  character.setState('dead');
};
/**
 * Counts down like the reload, so 0.8 is an earlier moment of the throw than 0.3.
 */
const throwing =
  (left: number): Act =>
  (character) => {
    character.throwAnim = left;
  };

/** Each pose is captured after `wait` seconds. */
type Poses = Readonly<Record<string, Act | readonly [act: Act, wait: number]>>;

/**
 * The key becomes the label of the cell, and the order of the entries is the order on the sheet. A
 * bare act is captured after 2 seconds; the swimming poses repeat one act with different waits to
 * show different moments of the stroke.
 */
const POSES: Poses = {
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
  'katana, raised': striking(0.24, 'katana'),
  'katana, landed': striking(0.5, 'katana'),
  katana: armed('katana'),
  bat: armed('bat'),
  'bat, raised': striking(0.27),
  'bat, coming down': striking(0.43),
  'bat, landed': striking(0.6),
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
  clapping: busy('clap'),
  cowering: busy('cower'),
  'hands up': busy('hands'),
  rising: flying(5),
  falling: flying(-6),
  'treading water': wet('swim'),
  'rifle, in water': armed('rifle', wet('swim')),
  'swimming 1': [wet('swim', true), 2],
  'swimming 2': [wet('swim', true), 2.5],
  'swimming 3': [wet('swim', true), 3],
  drowning: wet('drown'),
  drowned: wet('dead'),
  dead: fallen,
};

/** Everything that a prone character does. */
export const LYING: Poses = {
  'empty hands': moved({ prone: true }),
  rifle: armed('rifle', moved({ prone: true })),
  glock: armed('glock', moved({ prone: true })),
  bat: armed('bat', moved({ prone: true })),
  'bat, raised': armed('bat', (character, world) => {
    // Lying down simulates 1.5 seconds, so the swing has to be set after it to be captured at 0.4.
    moved({ prone: true })(character, world);
    striking(0.4)(character, world);
  }),
  'medical kit': armed('healTool', moved({ prone: true })),
  'tool gun': armed('spawnTool', moved({ prone: true })),
  crawling: [
    (character, world) => {
      // Lies down first and crawls afterwards, so that the crawl starts from the finished stance.
      moved({ prone: true })(character, world);
      moved({ prone: true, moveY: 1 })(character, world);
      // Shifts the character's scene back by the distance crawled, which puts it in front of the
      // fixed camera again; the ground belongs to the outer scene and stays. The wait of 0 then
      // keeps the last animated frame.
      world.scene.position.sub(character.pos);
    },
    0,
  ],
};

/** Seconds after a switch from empty hands. */
const drawn = (id: string, seconds: number): readonly [Act, number] => [
  (character, world) => {
    // A second with empty hands gives the animation a settled pose to draw the item from.
    world.run(1);
    world.hold(character, id);
  },
  seconds,
];
/**
 * Two items at five moments make ten cells, one full row at the default width. The shortest, 0.02
 * seconds, still comes to one step.
 */
export const DRAWING: Poses = Object.fromEntries(
  ['rifle', 'glock'].flatMap((id) =>
    [0.02, 0.1, 0.2, 0.4, 0.7].map((seconds) => [`${id}, ${seconds} s`, drawn(id, seconds)]),
  ),
);

interface PoseSheetOptions {
  readonly modelId?: string;
  readonly columns?: number;
  readonly cell?: [width: number, height: number];
}

/**
 * Builds a sheet with one cell per pose. Each cell gets a new world, so no pose can leak into the
 * next; the act sets the pose and the frozen wait lets the animation settle into it.
 */
export const poseSheet = (
  name: string,
  yaw: number,
  shown: Poses = POSES,
  { modelId = 'casual', columns = 10, cell = [230, 290] }: PoseSheetOptions = {},
): View => {
  const entries = Object.entries(shown);
  return sheet(name, { count: entries.length, columns, cell }, (_renderer, scene, camera, i) => {
    // `i` stays below the number of entries, so the fallback serves only the type of an indexed
    // read.
    const [label, pose] = entries[i] ?? ['', () => {}];
    const [act, wait] = typeof pose === 'function' ? [pose, 2] : pose;
    const world = new CharacterSheetWorld(scene);
    world.modelId = modelId;
    const character = world.add(0, 0, yaw);
    act(character, world);
    // Frozen, so the simulation can't run down the reload, swing or speed that the act has just
    // set.
    world.run(wait, { frozen: true });
    // With the sheet's 20 degree lens, this distance shows about 2.5 units of height.
    camera.position.set(0, 1.5, 7);
    camera.lookAt(0, 1.02, 0);
    return label;
  });
};
