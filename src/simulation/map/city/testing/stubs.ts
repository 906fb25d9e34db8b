// Box stubs for the model files, so that city tests need no assets.
import { MODELS } from '#content/stock/models.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { StaticModel } from '#scene/staticModels/staticModel.ts';
import { BoxGeometry, MeshBasicMaterial } from '#scene/three.ts';
import type { CityMapDefinition } from '../../mapDefinition.ts';
import { cityModelIds } from '../cityModels.ts';

type Size = StaticModel['size'];

/** Sizes in metres; the first pattern that matches an id wins. */
const SIZES: readonly (readonly [RegExp, Size])[] = [
  [/roads\/road-/, { w: 16, d: 16, h: 0.05 }],
  [/light-curved/, { w: 0.3, d: 4, h: 6.7 }],
  [/traffic-light/, { w: 0.5, d: 0.5, h: 4 }],
  [/fence/, { w: 2, d: 0.15, h: 1.2 }],
  [/path-stones/, { w: 1.6, d: 4, h: 0.04 }],
  [/driveway/, { w: 3, d: 4, h: 0.04 }],
  [/tree|parasol/, { w: 2.4, d: 2.4, h: 4 }],
  [/planter|dumpster|cone|barrier/, { w: 1.2, d: 0.8, h: 0.9 }],
  [/container/, { w: 6, d: 2.4, h: 2.6 }],
  [/tank|tower|chimney|pole/, { w: 4, d: 4, h: 9 }],
  [/skyscraper/, { w: 12, d: 12, h: 40 }],
  [/low-detail/, { w: 10, d: 10, h: 20 }],
  [/venues|props|construction/, { w: 1, d: 1, h: 1 }],
  [/suburban/, { w: 10, d: 9, h: 7 }],
  [/industrial/, { w: 13, d: 12, h: 8 }],
  [/commercial/, { w: 9, d: 10, h: 11 }],
];

const walkThrough = /roads\/road-|path-stones|driveway/;

function stubModel(id: string, size: Size): StaticModel {
  const { w, d, h } = size;
  const geometry = new BoxGeometry(w, h, d).translate(0, h / 2, 0);
  const array = (name: string) => Float32Array.from(geometry.getAttribute(name).array);
  const part = {
    material: stubMaterial,
    position: array('position'),
    normal: array('normal'),
    uv: array('uv'),
    index: Uint32Array.from(geometry.index?.array ?? []),
  };
  const footprint: StaticModel['footprint'] = walkThrough.test(id)
    ? []
    : [{ x0: -w / 2, x1: w / 2, z0: -d / 2, z1: d / 2, ranges: [[0, h]] }];
  return { id, parts: [part], size, footprint, effect: 'stone', tris: 12 };
}

const stubMaterial = new MeshBasicMaterial();

/** A library of stubs for all city models, or for the given ids and sizes. */
export function stubLibrary(sizes?: Readonly<Record<string, Size>>): ModelLibrary {
  const library = new ModelLibrary();
  const ids = sizes ? Object.keys(sizes) : cityModelIds(MODELS);
  for (const id of ids) {
    const size = sizes?.[id] ?? SIZES.find(([pattern]) => pattern.test(id))?.[1];
    if (!size) throw new Error(`No size for ${id}`);
    library.models.set(id, stubModel(id, size));
  }
  return library;
}

/** A small town: three rows of three blocks, the last at sea. */
export const smallTown = (changes: Partial<CityMapDefinition> = {}): CityMapDefinition => ({
  id: 'town',
  label: 'Town',
  builder: 'city',
  seed: 7,
  layout: ['CSS', 'CHB', '~~~'],
  blocks: {
    C: { name: 'shops', builder: 'commercial' },
    S: { name: 'homes', builder: 'suburb', paved: false },
    H: { name: 'port', builder: 'harbor' },
    B: { name: 'shore', builder: 'beach', beach: true, docks: 1 },
  },
  tile: 16,
  blockTiles: 3,
  edgeTiles: 2,
  seaMargin: 40,
  cell: 2,
  groundHeight: 2,
  road: { ground: 0x555555 },
  edge: { ground: 0x888888 },
  terrainCell: 4,
  ...changes,
});
