const uniform = (...worn) => [{ id: 'workShirt', color: 'team' }, 'cargoPants', 'boots', 'daypack', ...worn];

/** The playable classes. Each has a long-range and a close-range weapon. */
export const SOLDIERS = {
  rifleman: {
    label: 'Rifleman',
    short: 'RIF',
    about: 'A rifle for every distance, and grenades',
    outfit: uniform('helmet', 'plateCarrier'),
    loadout: ['rifle', 'glock', 'knife'],
    supplies: [
      { id: 'grenade', count: 2 },
      { id: 'smokeGrenade', count: 1 },
    ],
    class: {},
  },
  medic: {
    label: 'Medic',
    short: 'MED',
    about: 'Brings others back to their feet',
    outfit: uniform('cap', 'chestRig'),
    loadout: ['smg', 'glock', 'healTool'],
    supplies: [{ id: 'smokeGrenade', count: 2 }],
    class: {},
  },
  engineer: {
    label: 'Engineer',
    short: 'RPG',
    about: 'Rockets against vehicles',
    outfit: uniform('helmet', 'chestRig'),
    loadout: ['smg', 'rpg', 'glock'],
    class: {},
  },
  marksman: {
    label: 'Marksman',
    short: 'DMR',
    about: 'Slow and exact, from far away',
    outfit: uniform('boonie', 'chestRig'),
    loadout: ['dmr', 'revolver', 'knife'],
    class: {},
  },
  gunner: {
    label: 'Gunner',
    short: 'LMG',
    about: 'Keeps heads down',
    outfit: uniform('helmet', 'kevlarVest'),
    loadout: ['lmg', 'glock'],
    speed: 0.93,
    class: {},
  },
};

export const DEFAULT_SOLDIER = 'rifleman';
