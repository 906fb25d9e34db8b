/** Every role follows the one that it extends. */
export const ROLE_IDS = [
  'civilian',
  'hostage',
  'vendor',
  'soldier',
  'protector',
  'follower',
  'hostile',
  'terrorist',
];

/** The roles that modes and other addons build on. The order of behaviours breaks ties between equal scores. */
export const baseRoles = (outfits) => ({
  civilian: {
    label: 'Civilian',
    reaction: 'flee',
    behaviors: ['npc.flee', 'npc.cower', 'npc.wander'],
    profile: { sight: 60, fleeDistance: [35, 70] },
    look: { model: ['casual', 'shirt', 'longSleeve', 'suit'], outfit: outfits.get('civilian') },
  },
  hostage: {
    extends: 'civilian',
    label: 'Hostage',
    reaction: 'surrender',
    remove: ['npc.flee', 'npc.cower'],
    behaviors: ['npc.surrender'],
  },
  vendor: {
    extends: 'civilian',
    label: 'Gun Vendor',
    remove: ['npc.wander'],
    behaviors: ['npc.hold-post'],
    abilities: { shop: { stock: 'guns' } },
    look: { model: ['suit'], outfit: outfits.get('vendor') },
  },
  soldier: {
    label: 'Soldier',
    reaction: 'defend',
    behaviors: [
      'npc.use-grenade',
      'npc.take-cover',
      'npc.await-medic',
      'npc.treat-wounded',
      'npc.engage-visible',
      'npc.investigate',
      'npc.patrol',
    ],
    look: {
      model: ['longSleeve', 'shirt'],
      outfit: ['helmet', { id: 'tshirt', color: 'team' }, 'plateCarrier', 'cargoPants', 'boots'],
    },
    loadout: ['rifle', 'glock'],
  },
  protector: {
    extends: 'soldier',
    label: 'Guard',
    reaction: 'protect',
    remove: ['npc.use-grenade', 'npc.engage-visible'],
    behaviors: ['npc.charge'],
    look: {
      model: ['longSleeve'],
      outfit: ['cap', { id: 'workShirt', color: 0x2f3a4a }, 'chestRig', 'cargoPants', 'boots'],
    },
    loadout: ['glock'],
  },
  follower: {
    extends: 'soldier',
    label: 'Follower',
    behaviors: ['npc.follow'],
    profile: { followDistance: [3, 6] },
  },
  hostile: {
    label: 'Hostile',
    reaction: 'attack',
    behaviors: ['npc.take-cover', 'npc.charge', 'npc.investigate', 'npc.hunt', 'npc.patrol'],
    profile: { huntRadius: 45, viewCos: -0.5 },
    look: {
      model: ['casual', 'shirt'],
      outfit: ['bandana', { id: 'hoodie', color: 0x3a3030 }, 'jeans', 'boots'],
    },
    loadout: ['bat'],
  },
  terrorist: {
    extends: 'hostile',
    label: 'Terrorist',
    behaviors: ['npc.use-grenade'],
    look: { outfit: ['balaclava', { id: 'tshirt', color: 0x2a2c30 }, 'chestRig', 'cargoPants', 'boots'] },
    loadout: ['rifle', 'glock'],
    supplies: [{ id: 'grenade', count: 1 }],
  },
});
