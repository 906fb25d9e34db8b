/** No clothes that protect: the HUD would add up points that hardly any bullet takes. A class's `armor` meets every hit. */
const uniform = (hat) => [
  { id: 'workShirt', color: 'team' },
  'cargoPants',
  'boots',
  'daypack',
  'chestRig',
  hat,
];

/** The playable classes. Each has a long-range and a close-range weapon. */
export const SOLDIERS = {
  rifleman: {
    label: 'Rifleman',
    short: 'RIF',
    about: 'A rifle for every distance, and grenades',
    outfit: uniform('helmet'),
    loadout: ['rifle', 'glock', 'knife'],
    supplies: [
      { id: 'grenade', count: 2 },
      { id: 'smokeGrenade', count: 1 },
    ],
    armor: 150,
    class: {},
  },
  medic: {
    label: 'Medic',
    short: 'MED',
    about: 'Brings others back to their feet',
    outfit: uniform('cap'),
    loadout: ['smg', 'glock', 'healTool'],
    supplies: [{ id: 'smokeGrenade', count: 2 }],
    armor: 150,
    class: {},
  },
  engineer: {
    label: 'Engineer',
    short: 'RPG',
    about: 'Rockets against vehicles',
    outfit: uniform('helmet'),
    loadout: ['smg', 'rpg', 'glock'],
    armor: 150,
    class: {},
  },
  marksman: {
    label: 'Marksman',
    short: 'DMR',
    about: 'Slow and exact, from far away',
    outfit: uniform('boonie'),
    loadout: ['dmr', 'revolver', 'knife'],
    armor: 100,
    class: {},
  },
  gunner: {
    label: 'Gunner',
    short: 'LMG',
    about: 'Keeps heads down',
    outfit: uniform('helmet'),
    loadout: ['lmg', 'glock'],
    speed: 0.93,
    armor: 200,
    class: {},
  },
};

export const DEFAULT_SOLDIER = 'rifleman';
