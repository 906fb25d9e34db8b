// Handheld items other than guns: melee weapons, throwables and tools.
import { mapRows } from '../rows.ts';
import type { MeleeDefinition, ThrowableDefinition, ToolDefinition } from './itemDefinition.ts';

export const ROCK: ThrowableDefinition = {
  kind: 'throwable',
  name: 'Rocks',
  infinite: true,
  cooldown: 0.55,
  damage: 34,
  speed: 27,
  lift: 3,
  view: 'rock',
};

export const GRENADES = mapRows(
  {
    grenade: { name: 'Grenade', fuse: 3, bounce: 0.35, splash: { damage: 165, radius: 7 } },
    smokeGrenade: {
      name: 'Smoke Grenade',
      fuse: 2,
      bounce: 0.3,
      smoke: { radius: 8, duration: 25, grow: 2, fade: 5 },
    },
  } satisfies Record<string, Partial<ThrowableDefinition> & { name: string }>,
  (row, id): ThrowableDefinition => ({
    kind: 'throwable',
    equip: 'throwable',
    size: [1, 1],
    stack: 3,
    cooldown: 0.9,
    damage: 0,
    speed: 19,
    lift: 3.5,
    view: id,
    model: id,
    pickupScale: 1.6,
    ...row,
  }),
);

export const MELEE_WEAPONS = mapRows(
  {
    knife: {
      name: 'Knife',
      size: [1, 2],
      damage: 45,
      range: 1.7,
      arc: 1.2,
      swing: 0.42,
      hitAt: 0.14,
      knockback: 2,
      pickupScale: 2.2,
    },
    bat: {
      name: 'Baseball Bat',
      size: [1, 4],
      damage: 40,
      range: 2.2,
      arc: 1.6,
      swing: 0.8,
      hitAt: 0.3,
      knockback: 9,
      pickupScale: 1.4,
    },
    katana: {
      name: 'Katana',
      size: [1, 5],
      damage: 70,
      range: 2.5,
      arc: 1.8,
      swing: 0.7,
      hitAt: 0.22,
      knockback: 4,
      pickupScale: 1.3,
    },
  } satisfies Record<string, Omit<MeleeDefinition, 'kind'>>,
  (row, id): MeleeDefinition => ({ kind: 'melee', equip: 'melee', view: id, model: id, ...row }),
);

const SPAWN_MENU = { menu: 'spawnMenu' };

export const TOOLS = mapRows(
  {
    healTool: { name: 'Medical Kit', tool: 'heal', size: [2, 2], reach: 2.6, rate: 15 },
    creatorTool: { name: 'Tool Gun', tool: 'creator', size: [3, 2], interfaceActions: SPAWN_MENU },
    radio: {
      name: 'Handheld Radio',
      tool: 'radio',
      equip: 'radio',
      size: [1, 2],
      interfaceActions: { menu: 'radioMenu' },
      useHint: 'Hold to transmit',
    },
    spawnTool: {
      name: 'Spawn Gun',
      tool: 'spawn',
      size: [3, 2],
      interfaceActions: SPAWN_MENU,
      legacy: 'creatorTool',
    },
    gravityTool: {
      name: 'Gravity Gun',
      tool: 'gravity',
      size: [3, 2],
      interfaceActions: SPAWN_MENU,
      legacy: 'creatorTool',
    },
  } satisfies Record<string, Omit<ToolDefinition, 'kind'>>,
  (row, id): ToolDefinition => ({ kind: 'tool', equip: 'tool', view: id, model: id, ...row }),
);
