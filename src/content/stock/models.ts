/** The bullet impact effect of a surface. */
export type SurfaceEffect = 'stone' | 'metal' | 'wood';

/** Outside stairs that people climb. In metres from the model's centre, [x, z]; they run along one axis. */
export interface ModelStairs {
  readonly from: readonly [x: number, z: number];
  readonly to: readonly [x: number, z: number];
  readonly width: number;
  readonly height: number;
  readonly landing: ModelArea;
  /** What people walk on from the landing, at its height. */
  readonly roofs?: readonly ModelArea[];
  /** Railings beside them, which are too thin to be found in the model. */
  readonly railings?: readonly ModelArea[];
}

/** Its low and its high corner. */
export type ModelArea = readonly [x0: number, z0: number, x1: number, z1: number];

/** Settings of one model. Fields that neither the kit nor an override sets have defaults. */
export interface ModelSettings {
  /** Metres per model unit; defaults to 1. */
  readonly scale?: number;
  /** False lets characters, bullets and sight lines pass through; defaults to true. */
  readonly collide?: boolean;
  /** Defaults to "stone". */
  readonly effect?: SurfaceEffect;
  /** Cell size of the footprint grid, in metres; defaults to 0.25. */
  readonly footprintCell?: number;
  /** Parts lower than this, in metres, are walked over; defaults to 0.35. */
  readonly minHeight?: number;
  /** Keeps the air over and between its parts free for what is thrown or dropped, as furniture needs; defaults to false. */
  readonly fineCollision?: boolean;
  /** Lets the sky's light through, where anything else is a roof that darkens what is below; defaults to false. */
  readonly foliage?: boolean;
  readonly stairs?: ModelStairs;
}

export interface ModelKit extends ModelSettings {
  /** The kit's folder, relative to `MODELS.base`. */
  readonly dir: string;
}

const kits = {
  commercial: { dir: 'commercial', scale: 10 },
  industrial: { dir: 'industrial', scale: 10, effect: 'metal' },
  suburban: { dir: 'suburban', scale: 10 },
  roads: { dir: 'roads', scale: 10, effect: 'metal' },
  props: { dir: 'props', effect: 'wood', footprintCell: 0.1, minHeight: 0.05 },
  construction: { dir: 'construction', effect: 'wood', footprintCell: 0.1, minHeight: 0.05 },
  venues: { dir: 'venues', effect: 'wood', footprintCell: 0.1, minHeight: 0.05, fineCollision: true },
} as const satisfies Record<string, ModelKit>;

export type ModelKitId = keyof typeof kits;
/** "<kit id>/<file name without extension>". */
export type ModelId = `${ModelKitId}/${string}`;

/** One model id per suffix letter. */
const lettered = (stem: ModelId, letters: string): readonly ModelId[] =>
  Array.from(letters, (letter): ModelId => `${stem}${letter}`);

/** The same settings for several models. */
const withSettings = (settings: ModelSettings, ...ids: ModelId[]): Record<ModelId, ModelSettings> =>
  Object.fromEntries(ids.map((id) => [id, settings]));

/** The city's static models: file locations, settings and the sets that the builders pick from. */
export const MODELS = {
  /** The folder of all model files, relative to the content root. */
  base: 'assets/models/',
  kits: kits as Readonly<Record<ModelKitId, ModelKit>>,
  /** Per-model overrides of the kit settings. */
  overrides: {
    ...withSettings(
      { scale: 16, collide: false },
      'roads/road-straight',
      'roads/road-crossroad',
      'roads/road-crossroad-path',
      'roads/road-intersection',
      'roads/road-intersection-path',
      'roads/road-bend',
      'roads/road-end',
      'roads/road-square',
    ),
    'roads/electricity-pole': { scale: 16 },
    'roads/construction-barrier': { fineCollision: true, footprintCell: 0.1 },
    'suburban/fence': { scale: 6, effect: 'wood' },
    'suburban/planter': { scale: 6 },
    ...withSettings(
      { collide: false },
      'suburban/path-stones-long',
      'suburban/path-long',
      'suburban/driveway-long',
    ),
    ...withSettings(
      { effect: 'wood', foliage: true },
      'suburban/tree-large',
      'suburban/tree-small',
      'suburban/tree-tall',
      'suburban/tree-slender',
    ),
    ...withSettings(
      { scale: 6, effect: 'wood' },
      'commercial/detail-parasol-a',
      'commercial/detail-parasol-b',
    ),
    ...withSettings({ scale: 9 }, ...lettered('industrial/shipping-container-', 'abc')),
    'industrial/building-d': {
      stairs: {
        from: [3.48, 2.29],
        to: [3.48, -1.56],
        width: 1.95,
        height: 2.72,
        landing: [2.5, -2.5, 4.45, -1.4],
        roofs: [
          [1.62, -2.5, 2.5, 2.29],
          [-3.63, -2.5, 1.62, -0.95],
        ],
        railings: [
          [-3.63, -2.63, 4.45, -2.5],
          [4.35, -2.5, 4.45, -1.56],
          [1.62, 2.17, 2.4, 2.3],
        ],
      },
    },
    'industrial/building-k': {
      stairs: {
        from: [2.65, 3.1],
        to: [2.65, -1.5],
        width: 1.9,
        height: 3.3,
        landing: [1.7, -3.3, 3.6, -1.3],
        railings: [
          [1.65, -3.42, 3.6, -3.28],
          [3.5, -3.28, 3.6, -1.5],
        ],
      },
    },
    'industrial/building-l': {
      stairs: {
        from: [-2.66, 2.2],
        to: [1.74, 2.2],
        width: 1.6,
        height: 3.16,
        landing: [1.74, -1.07, 4.04, 3.23],
      },
    },
  } as Readonly<Partial<Record<ModelId, ModelSettings>>>,
  /** Road tiles, with the sides that each connects to when unrotated; E is +X and S is +Z. */
  roads: {
    /** E and W. */
    straight: 'roads/road-straight',
    /** E, W and S. */
    tee: 'roads/road-intersection',
    /** All four. */
    cross: 'roads/road-crossroad',
    /** As `tee`, with crosswalks for busy districts. */
    teeWalk: 'roads/road-intersection-path',
    /** As `cross`, with crosswalks for busy districts. */
    crossWalk: 'roads/road-crossroad-path',
    /** W and S. */
    bend: 'roads/road-bend',
    /** E. */
    end: 'roads/road-end',
    /** For tiles whose neighbours match no other shape. */
    square: 'roads/road-square',
  },
  /** The sets that the builders pick from. Every model in a set is loaded with the city. */
  sets: {
    tower: [
      ...lettered('commercial/building-skyscraper-', 'abcde'),
      'commercial/building-l',
      'commercial/building-m',
    ],
    office: lettered('commercial/building-', 'ijkngf'),
    shop: lettered('commercial/building-', 'abcdefghk'),
    house: lettered('suburban/building-type-', 'abcdefghijklmnopqrstu'),
    factory: lettered('industrial/building-', 'abcefglmqrt'),
    shed: lettered('industrial/building-', 'hijkopsdn'),
    container: lettered('industrial/shipping-container-', 'abc'),
    tank: ['industrial/detail-tank-large', 'industrial/detail-tank'],
    tallProp: ['industrial/water-tower', 'industrial/chimney-large', 'industrial/chimney-medium'],
    skyline: [
      ...lettered('commercial/low-detail-building-', 'abcdefghijklm'),
      'commercial/low-detail-building-wide-a',
      'commercial/low-detail-building-wide-b',
    ],
    tree: ['suburban/tree-tall', 'suburban/tree-slender'],
    parasol: ['commercial/detail-parasol-a', 'commercial/detail-parasol-b'],
    planter: ['suburban/planter'],
    fence: ['suburban/fence'],
    streetLight: ['roads/light-curved'],
    trafficLight: ['roads/traffic-light'],
    pole: ['roads/electricity-pole'],
    dumpster: ['roads/dumpster'],
    cone: ['roads/construction-cone'],
    barrier: ['roads/construction-barrier'],
    siteFence: ['roads/construction-fence'],
    stonePath: ['suburban/path-stones-long'],
    driveway: ['suburban/driveway-long'],
  },
} as const satisfies {
  base: string;
  kits: Record<string, ModelKit>;
  overrides: Partial<Record<ModelId, ModelSettings>>;
  roads: Record<string, ModelId>;
  sets: Record<string, readonly ModelId[]>;
};

export type RoadPiece = keyof typeof MODELS.roads;
export type ModelSet = keyof typeof MODELS.sets;
