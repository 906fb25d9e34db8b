// An island town, seen from above: north is up, a letter is a block and "~" is the sea. Streets run between the blocks;
// adjacent blocks of the same letter merge if `mergeSame` lists it. The letters D, C and Q have the busy streets.
const layout = [
  'SSSSPVVVV', // suburbs
  'SSSCDCVVV',
  'IICDDCPPV', // industry, downtown and the great park
  'ILCDDDPPV',
  'IICGQCCCL', // the square that opens to the bay
  'HHH~~GBBB', // harbour, bay and beach
  '~~~~~~~~~',
];

const blocks = {
  D: { name: 'downtown', builder: 'downtown', tags: ['work'], ground: 0xb9b3a7 },
  C: { name: 'market', builder: 'commercial', tags: ['work', 'leisure'], ground: 0xb5aa98 },
  Q: { name: 'plaza', builder: 'plaza', tags: ['leisure'], ground: 0xc9bfab },
  S: { name: 'hillside', builder: 'suburb', tags: ['home'], paved: false, height: 3, ground: 0x6a9a48 },
  V: { name: 'gardens', builder: 'suburb', tags: ['home'], paved: false, height: 3, ground: 0x74a14a },
  P: { name: 'park', builder: 'park', tags: ['leisure'], paved: false, ground: 0x5f9346 },
  G: { name: 'seafront', builder: 'park', tags: ['leisure'], paved: false, ground: 0x6b9a4c },
  I: { name: 'industry', builder: 'industrial', tags: ['work'], ground: 0x9a958b },
  L: { name: 'lots', builder: 'lot', tags: ['work'], ground: 0xa79577 },
  H: { name: 'harbor', builder: 'harbor', tags: ['work'], docks: 2, bank: 3, ground: 0x9d9a92 },
  B: { name: 'beach', builder: 'beach', tags: ['leisure'], beach: true, docks: 1, ground: 0xdcc78f },
};

export default {
  id: 'city',
  label: 'Port Ember',
  builder: 'city',
  seed: 1874,

  layout,
  blocks,
  mergeSame: ['P', 'B'],
  tile: 16,
  blockTiles: 3,
  edgeTiles: 2,
  seaMargin: 96,
  cell: 4,
  terrainCell: 2,
  groundHeight: 2,
  road: { ground: 0x6d6f73 },
  edge: { ground: 0x9b968a },

  start: 'plaza',
  bases: [
    { id: 'hillside', label: 'Hillside', color: 0x3d6fb3, districts: ['hillside'] },
    { id: 'gardens', label: 'Gardens', color: 0xc8553d, districts: ['gardens'] },
  ],
  objectives: [
    { id: 'harbor', label: 'Harbour', block: [2, 5] },
    { id: 'downtown', label: 'Downtown', block: [4, 2] },
    { id: 'plaza', label: 'Fountain Square', block: [4, 4] },
    { id: 'market', label: 'Market', block: [2, 2] },
    { id: 'park', label: 'Park', block: [6, 2] },
    { id: 'beach', label: 'Beach', block: [7, 5] },
  ],
  pickups: [
    { at: 'market', item: 'healTool', index: 9 },
    { at: 'downtown', item: 'rifle' },
    { at: 'downtown', item: 'dmr', index: 12 },
    { at: 'downtown', item: 'grenade', index: 25 },
    { at: 'market', item: 'smg' },
    { at: 'market', item: 'shotgun', index: 20 },
    { at: 'market', item: 'smokeGrenade', index: 37 },
    { at: 'hillside', item: 'bat', index: 4 },
    { at: 'hillside', item: 'revolver', index: 21 },
    { at: 'gardens', item: 'bat', index: 9 },
    { at: 'gardens', item: 'revolver', index: 30 },
    { at: 'park', item: 'knife', index: 2 },
    { at: 'seafront', item: 'healTool' },
    { at: 'industry', item: 'shotgun', index: 3 },
    { at: 'industry', item: 'lmg', index: 14 },
    { at: 'lots', item: 'rpg' },
    { at: 'harbor', item: 'rifle', index: 6 },
    { at: 'beach', item: 'glock', index: 5 },
    { at: 'pier', item: 'sniper50', index: 1 },
    { at: 'pier', item: 'healTool', index: 7 },
  ],
  // On the plaza, by the bay.
  huts: [0xc8553d, 0x2f7f86, 0xf2c14e, 0x3d6fb3].map((color, n) => ({
    x: 7.5 + n * 2.9,
    z: 95.6,
    yaw: Math.PI,
    color,
  })),
  // One in each place that is fought for.
  openBuildings: [
    { x: -1, z: -64, yaw: 0, wall: 0xc9bfab, accent: 0x2f7f86, style: 'cafe' },
    { x: -129, z: -64, yaw: 0, wall: 0xb5654a, accent: 0xf2c14e, style: 'marketHall' },
    { x: -129, z: 136, yaw: 0, wall: 0x8fa3ad, accent: 0xc8553d, style: 'customsHouse' },
    { x: 14, z: 82, yaw: 0, wall: 0xd9c9a3, accent: 0xc8553d, style: 'pavilion' },
    { x: 141, z: -50, yaw: 0, wall: 0xe0d6c0, accent: 0x5b8a3c, style: 'boathouse' },
    { x: 205, z: 126, yaw: 0, wall: 0xe8e4da, accent: 0x3d6fb3, style: 'beachBar' },
  ],
  boatColors: [
    { wood: 0x8a5a2b, trim: 0xe8e4da },
    { wood: 0x3d6fb3, trim: 0xe8e4da },
    { wood: 0xc8553d, trim: 0xf2e6c8 },
    { wood: 0x4f7f6a, trim: 0xf2c14e },
    { wood: 0xe8e4da, trim: 0x2f4858 },
  ],
  props: {
    count: 160,
    mix: { crate: 4, pallet: 2, bin: 3, barrel: 2, tire: 2, cone: 2, trashBag: 4 },
  },
  menuFeatures: [
    'bases',
    'objectiveSites',
    'spawnPoints',
    'interest',
    'benches',
    'lamps',
    'boatSpots',
    'tag:home',
    'tag:work',
    'tag:leisure',
    ...new Set(Object.values(blocks).map(({ name }) => name)),
    'helipad',
    'tankPark',
    'runway',
    'pier',
  ],
};
