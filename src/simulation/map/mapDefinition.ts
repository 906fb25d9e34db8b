import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { ModelTable } from '#scene/staticModels/modelSettings.ts';
import type { Object3D } from '#scene/three.ts';
import type { MapRecord } from './mapRecord.ts';

export interface BuildOptions {
  /** A loaded model library to use instead of loading one. */
  library?: ModelLibrary;
  [option: string]: unknown;
}

/**
 * Makes a map. Without a scene it draws nothing and records the same collision, spots and heights. What it
 * adds to the scene it adds at the very end, so that a failed build leaves nothing behind.
 */
export type MapBuilder = (
  scene: Object3D | undefined,
  definition: MapDefinition,
  models: ModelTable,
  onProgress: ((text: string) => void) | undefined,
  options: BuildOptions,
) => MapRecord | Promise<MapRecord>;

/** A team's home area. Its other fields belong to the modes. */
export interface MapBase {
  districts: readonly string[];
  [field: string]: unknown;
}

/** An objective site, located by a city block or by a point. Its other fields belong to the modes. */
export interface MapObjective {
  /** Column and row of a city block. */
  block?: readonly [bi: number, bj: number];
  pos?: { x: number; z: number };
  [field: string]: unknown;
}

/** An item that lies at a named place. */
export interface MapPickup {
  at: string;
  item: string;
  /** Which spot of the place, counted round. */
  index?: number;
}

/** What a district of the map is called and what it is good for. */
export interface MapBlock {
  name: string;
  /** What modes ask for as "tag:home", "tag:work" or "tag:leisure". */
  tags?: readonly string[];
}

/** What a map package exports and every builder reads. */
export interface MapDefinition {
  id: string;
  label: string;
  about?: string;
  version?: string;
  /** The map's own builder, which goes before the shared one that `builder` names. */
  build?: MapBuilder;
  builder?: string;
  seed?: number;
  /** Districts, by the letter that stands for them in a city's layout. */
  blocks: Readonly<Record<string, MapBlock>>;
  bases?: readonly MapBase[];
  /** The place where people are first put down. */
  start?: string;
  objectives?: readonly MapObjective[];
  pickups?: readonly MapPickup[];
  /** The rowboats' colours, in turn. */
  boatColors?: readonly { wood: number; trim: number }[];
  /** Loose things scattered about: how many, and the share of each type. */
  props?: { count: number; mix: Readonly<Record<string, number>> };
  /** Metres a cell of the people's navigation grid, 1 when missing. */
  navCell?: number;
  /** Fixtures that modes get a copy of. */
  freeSetup?: Readonly<Record<string, unknown>>;
  /** The places and features that the map promises before it is built. */
  menuFeatures?: readonly string[];
  [field: string]: unknown;
}

/** How the ground of a region lies and looks. */
export interface RegionSettings {
  /** Metres above the sea; 1.5 when missing. */
  height?: number;
  /** How much the ground rolls, as a factor of the terrain's noise. */
  roughness?: number;
  /** Metres from the waterline over which the land rises to its full height. */
  bank?: number;
  beach?: boolean;
  /** Keeps its height up to its borders, whatever lies beyond them. */
  level?: boolean;
  paved?: boolean;
  /** 0xRRGGBB. */
  ground?: number;
}

export interface CityBlockDefinition extends MapBlock, RegionSettings {
  /** The district builder. */
  builder: string;
  /** Jetties on a coast block. */
  docks?: number;
}

export interface BathingHut {
  x: number;
  z: number;
  /** Where its door faces; 0 is +Z. */
  yaw?: number;
  /** Of its stripes, 0xRRGGBB. */
  color: number;
}

/** What the city builder reads. */
export interface CityMapDefinition extends MapDefinition {
  seed: number;
  /** A row of blocks a text, north to south; a letter a block, west to east; "~" is sea, "#" closed land. */
  layout: readonly string[];
  blocks: Readonly<Record<string, CityBlockDefinition>>;
  /** Metres a tile of the city's lattice. */
  tile: number;
  /** Tiles along each side of a block. */
  blockTiles: number;
  /** Tiles across the closed ring around the city. */
  edgeTiles: number;
  /** Metres of open sea below the last row. */
  seaMargin: number;
  /** Metres a cell of the region grid; the tile is a whole multiple of it. */
  cell: number;
  /** Letters whose neighbouring blocks join without a road between. */
  mergeSame?: readonly string[] | string;
  /** Their places have to be free: everything else is put down first. */
  huts?: readonly BathingHut[];
  groundHeight: number;
  road: { ground: number };
  edge: { ground: number };
  /** Metres a cell of the drawn terrain. */
  terrainCell: number;
}
