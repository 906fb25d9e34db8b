/** What a bullet hit on a surface shows. */
export type SurfaceEffect = 'stone' | 'metal' | 'wood';

/** The settings of one model; what a kit and an override leave out has a default. */
export interface ModelSettings {
  /** Metres a unit of the model's file; 1 when absent. */
  readonly scale?: number;
  /** False: people walk through the model, and bullets and sight lines pass it; true when absent. */
  readonly collide?: boolean;
  /** "stone" when absent. */
  readonly effect?: SurfaceEffect;
  /** Metres: the side of the cells in which the footprint is computed; 0.25 when absent. */
  readonly footprintCell?: number;
  /** Metres: what stays lower is walked over; 0.35 when absent. */
  readonly minHeight?: number;
}

export interface ModelKit extends ModelSettings {
  /** The folder of the kit's files under the table's `base`. */
  readonly dir: string;
}

const kits = {
  commercial: { dir: 'commercial', scale: 10 },
  industrial: { dir: 'industrial', scale: 10, effect: 'metal' },
  suburban: { dir: 'suburban', scale: 10 },
  roads: { dir: 'roads', scale: 10, effect: 'metal' },
} as const satisfies Record<string, ModelKit>;

export type ModelKitId = keyof typeof kits;
/** A kit's id, a slash and the name of the file without its extension. */
export type ModelId = `${ModelKitId}/${string}`;

/** One model for each letter, in the order of the letters. */
const lettered = (stem: ModelId, letters: string): readonly ModelId[] =>
  Array.from(letters, (letter): ModelId => `${stem}${letter}`);

/** The same settings for several models. */
const alike = (settings: ModelSettings, ...ids: ModelId[]): Record<ModelId, ModelSettings> =>
  Object.fromEntries(ids.map((id) => [id, settings]));

/** The static models that the city is built from: where their files lie and what the builders pick from. */
export const MODELS = {
  /** The folder of all model files, from the content root. */
  base: 'assets/models/',
  kits: kits as Readonly<Record<ModelKitId, ModelKit>>,
  /** Settings of single models, laid over those of their kit. */
  overrides: {
    ...alike(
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
    'suburban/fence': { scale: 6, effect: 'wood' },
    'suburban/planter': { scale: 6 },
    ...alike({ collide: false }, 'suburban/path-stones-long', 'suburban/path-long', 'suburban/driveway-long'),
    ...alike({ effect: 'wood' }, 'suburban/tree-large', 'suburban/tree-small'),
    ...alike({ scale: 6, effect: 'wood' }, 'commercial/detail-parasol-a', 'commercial/detail-parasol-b'),
    ...alike({ scale: 9 }, ...lettered('industrial/shipping-container-', 'abc')),
  } as Readonly<Partial<Record<ModelId, ModelSettings>>>,
  /** The road tiles. In its file a tile connects to the sides named here; E is +X and S is +Z. */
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
  /** What the builders pick from. A model that stands in a set is loaded with the city. */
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
    tree: ['suburban/tree-large', 'suburban/tree-small'],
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
