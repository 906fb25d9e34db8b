// 128 × 128 m of level ground at y = 0. Players spawn at the origin; the bases "north" (z = -40) and "south" (z = 40)
// and the objective "centre" let team modes run too.
import { documentMapDefinition, newMap } from '../../js/sdk/creator.js';
import overrides from './overrides.js';

const BASES = [
  { id: 'north', label: 'North', color: 0x3d6fb3, z: -40, tags: ['home'] },
  { id: 'south', label: 'South', color: 0xc8553d, z: 40, tags: ['work', 'leisure'] },
];

const document = newMap({ id: 'flat', label: 'Flat' });
const APIS = [
  'world',
  'mapPlaces',
  'creatorProps',
  'staticMeshes',
  'texturedMeshes',
  'meshDoors',
  'modelDoors',
];
document.compatibility = { apis: Object.fromEntries(APIS.map((api) => [api, 1])) };
const objects = [
  ...BASES.map(({ id, z }) => ({ id, type: 'point', position: [0, 0, z], properties: { name: id } })),
  ...(overrides.objects ?? []),
].map((object, index) => ({ id: `object-${index}`, size: [1, 1, 1], yaw: 0, color: 0xd8ccb4, ...object }));
Object.assign(document.data, { ocean: false }, overrides, { objects });
const definition = documentMapDefinition(document);

export default {
  ...definition,
  blocks: {
    ...definition.blocks,
    ...Object.fromEntries(BASES.map(({ id, tags }) => [id, { name: id, tags }])),
  },
  bases: BASES.map(({ id, label, color }) => ({ id, label, color, districts: [id] })),
  objectives: [{ id: 'centre', label: 'Centre', pos: { x: 0, z: 0 } }],
  async build(...args) {
    const map = await definition.build(...args);
    // A document has one district, and every base needs its own.
    map.layout = {
      blocks: [...map.layout.blocks, ...BASES.map(({ id, z }) => ({ name: id, cx: 0, cz: z }))],
    };
    return map;
  },
};
