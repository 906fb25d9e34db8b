const uniform = (hat, vest = 'chestRig') => [
  { id: 'workShirt', color: 'team' },
  'cargoPants',
  'boots',
  'daypack',
  hat,
  vest,
];

/** In Free Mode, NPCs of these classes do what soldiers do. Players who choose one keep their own body. */
const CLASS = { extends: 'soldier', look: { model: [] }, class: {} };

/**
 * The playable classes. Each has a long-range and a close-range weapon. Their clothes don't protect: the HUD would add up
 * points that hardly any bullet takes, while `armor` meets every hit.
 */
export const SOLDIERS = {
  rifleman: {
    ...CLASS,
    label: 'Rifleman',
    short: 'RIF',
    about: 'A rifle for every distance, and grenades',
    outfit: uniform('helmet'),
    loadout: ['rifle', 'glock', 'knife', 'radio'],
    supplies: [
      { id: 'grenade', count: 2 },
      { id: 'smokeGrenade', count: 1 },
    ],
    armor: 150,
  },
  medic: {
    ...CLASS,
    label: 'Medic',
    short: 'MED',
    about: 'Heals wounded teammates',
    outfit: uniform('cap'),
    loadout: ['smg', 'glock', 'healTool', 'radio'],
    supplies: [{ id: 'smokeGrenade', count: 2 }],
    armor: 150,
  },
  engineer: {
    ...CLASS,
    label: 'Engineer',
    short: 'RPG',
    about: 'Rockets against vehicles',
    outfit: uniform('helmet'),
    loadout: ['smg', 'rpg', 'glock', 'radio'],
    // With the launcher's own four, these are enough for a tank.
    supplies: [{ id: 'rocket', count: 4 }],
    armor: 150,
  },
  marksman: {
    ...CLASS,
    label: 'Marksman',
    short: 'DMR',
    about: 'Slow and exact, from far away',
    outfit: uniform('boonie'),
    loadout: ['dmr', 'revolver', 'knife', 'radio'],
    armor: 100,
  },
  gunner: {
    ...CLASS,
    label: 'Gunner',
    short: 'LMG',
    about: 'Keeps heads down',
    outfit: uniform('helmet'),
    loadout: ['lmg', 'glock', 'radio'],
    speed: 0.93,
    armor: 200,
  },
};

export const DEFAULT_SOLDIER = 'rifleman';

/** The same classes for NPCs. People who don't know the town need more time under fire than NPCs do. */
export const NPC_SOLDIERS = {
  npcRifleman: {
    extends: 'rifleman',
    label: 'Light rifleman',
    outfit: uniform('helmet', 'plateCarrier'),
    armor: 0,
  },
  npcMedic: { extends: 'medic', label: 'Light medic', armor: 0 },
  npcEngineer: { extends: 'engineer', label: 'Light engineer', armor: 0, supplies: [] },
  npcMarksman: { extends: 'marksman', label: 'Light marksman', armor: 0 },
  npcGunner: {
    extends: 'gunner',
    label: 'Light gunner',
    outfit: uniform('helmet', 'kevlarVest'),
    armor: 0,
  },
};
