import type { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import type { ModelTable } from '#scene/staticModels/modelSettings.ts';
import type { Object3D } from '#scene/three.ts';
import type { MapOutline } from './mapOutline.ts';
import type { MapRecord } from './mapRecord.ts';

export interface BuildOptions {
  /** A loaded model library to use instead of loading one. */
  library?: ModelLibrary;
  [option: string]: unknown;
}

/**
 * Builds a map. Without a scene it creates no visuals but the same collision, spots and heights. It adds to the scene
 * only at the very end, so that a failed build leaves nothing behind.
 */
export type MapBuilder<Built = MapRecord> = (
  scene: Object3D | undefined,
  definition: MapDefinition,
  models: ModelTable,
  onProgress: ((text: string) => void) | undefined,
  options: BuildOptions,
) => Built | Promise<Built>;

/** A team's home area. Its other fields belong to the modes. */
export interface MapBase {
  id?: string;
  label?: string;
  /** 0xRRGGBB. */
  color?: number;
  /** Names of districts. The base exists if the map has one of them. */
  districts: readonly string[];
  [field: string]: unknown;
}

/** An objective site, located by a city block or by a point. Its other fields belong to the modes. */
export interface MapObjective {
  id?: string;
  label?: string;
  /** Column and row of a city block. */
  block?: readonly [bi: number, bj: number];
  /** Moves to the nearest spawn point. */
  pos?: { x: number; z: number };
  [field: string]: unknown;
}

/** An item placed at a named anchor. */
interface MapPickup {
  /** The anchors' name. */
  at: string;
  item: string;
  /** The index into that name's anchors; wraps around. */
  index?: number;
}

/** A district's name and tags. */
interface MapBlock {
  name: string;
  /** Modes query these as "tag:home", "tag:work" or "tag:leisure". */
  tags?: readonly string[];
}

/** What a map package exports and every builder reads. */
export interface MapDefinition {
  /** The package's id. */
  id: string;
  label: string;
  /** The summary, unless the manifest has one. */
  about?: string;
  version?: string;
  /** The map's own builder; takes precedence over the shared one named by `builder`. */
  build?: MapBuilder<MapOutline>;
  /** "city", which reads more fields than these. */
  builder?: string;
  /** Seeds the city's and the props' random choices. */
  seed?: number;
  /** Districts, by their letter in a city's layout. */
  blocks?: Readonly<Record<string, MapBlock>>;
  /** Home areas of teams. */
  bases?: readonly MapBase[];
  /** The name of the anchor where characters first spawn. */
  start?: string;
  /** What teams fight for. */
  objectives?: readonly MapObjective[];
  /** Items that lie on the map. */
  pickups?: readonly MapPickup[];
  /** The rowboats' colours, used cyclically. */
  boatColors?: readonly { wood: number; trim: number }[];
  /** Scattered dynamic props: their count, and each type's share. */
  props?: { count: number; mix: Readonly<Record<string, number>> };
  /** Cell size of the characters' navigation grid in metres; defaults to 1. */
  navCell?: number;
  /** Fixtures that modes get a copy of. */
  freeSetup?: Readonly<Record<string, unknown>>;
  /** The places and features that the map advertises before it is built. */
  menuFeatures?: readonly string[];
  [field: string]: unknown;
}

/** A region's terrain shape and appearance. */
export interface RegionSettings {
  /** Metres above sea level; defaults to 1.5. */
  height?: number;
  /** Amplitude of the terrain noise. */
  roughness?: number;
  /** Metres from the waterline over which the land rises to its full height. */
  bank?: number;
  beach?: boolean;
  /** Keeps its height up to its borders, regardless of its neighbours. */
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
  /** The direction its door faces; 0 is +Z. */
  yaw?: number;
  /** The stripes' colour, 0xRRGGBB. */
  color: number;
}

export type BuildingStyleId = 'marketHall' | 'customsHouse' | 'cafe' | 'pavilion' | 'boathouse' | 'beachBar';

/** A small house that people can walk into and climb. */
export interface OpenBuilding {
  /** Whole metres, so that its doorways and stairs lie on the navigation grid. */
  x: number;
  z: number;
  /** The direction its front faces, in quarter turns of the compass; 0 is +Z. */
  yaw?: number;
  /** The colours of its walls and of its awning and handrail, 0xRRGGBB. */
  wall: number;
  accent: number;
  /** How it is furnished, and what cover stands around it; bare by default. */
  style?: BuildingStyleId;
}

/** What the city builder reads. */
export interface CityMapDefinition extends MapDefinition {
  seed: number;
  /** One string per row of blocks, north to south; one letter per block, west to east. "~" is sea, "#" closed land. */
  layout: readonly string[];
  blocks: Readonly<Record<string, CityBlockDefinition>>;
  /** Tile size of the city's lattice, in metres. */
  tile: number;
  /** Tiles along each side of a block. */
  blockTiles: number;
  /** Tiles across the closed ring around the city. */
  edgeTiles: number;
  /** Metres of open sea below the last row. */
  seaMargin: number;
  /** Cell size of the region grid in metres; `tile` is a whole multiple of it. */
  cell: number;
  /** Letters whose neighbouring blocks join without a road between. */
  mergeSame?: readonly string[] | string;
  /** Placed first: scattered props avoid them, but rows of buildings do not. */
  huts?: readonly BathingHut[];
  /** Placed first, as the huts are; cover stands around them. */
  openBuildings?: readonly OpenBuilding[];
  groundHeight: number;
  road: { ground: number };
  edge: { ground: number };
  /** Cell size of the terrain mesh, in metres. */
  terrainCell: number;
}
