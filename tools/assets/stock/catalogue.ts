/*
 * Builds the flat list of placeable models from two sources. Construction pieces come from PIECES
 * with their own snap step and box; the other kits are listed here by category, where group joins
 * a path stem to each suffix. lettered derives suffixes from the order of its labels: 'Boiler
 * house' is third, so it becomes industrial/building-c, and a label inserted before it would shift
 * the later letters onto other models. writeStockAssets then turns the entries into files and
 * records.
 */
import type { CreatorPlacement, ModelBox } from '#content/packages/assetTable.ts';
import type { ModelId } from '#content/stock/models.ts';
import { boxOf } from '../construction/piece.ts';
import { PIECES } from '../construction/pieces.ts';

/**
 * One entry of the list, from which stockAsset makes a placement record. Label, category and snap
 * are copied as they are, while the optional fields decide whether the box has to be measured and
 * which extra keys the record gets.
 */
export interface StockModel {
  /**
   * Kit folder and file name, such as props/crate. The asset id has a colon for the slash,
   * props:crate, and the same path names the GLB, so two entries with one model would overwrite
   * each other's file and record.
   */
  readonly model: ModelId;
  readonly label: string;
  /**
   * Several groups may share a category. Street is put together from three stems, because one call
   * to group takes a single stem and snap step.
   */
  readonly category: string;
  /** Recommended placement step in metres. */
  readonly snap: number;
  /** By default, the model's measures. */
  readonly box?: ModelBox;
  /**
   * Pieces without a collision of their own get 'footprint'. Grouped models leave the field out,
   * and stockAsset then writes no collision key at all.
   */
  readonly collision?: CreatorPlacement['collision'];
  /**
   * True for pieces of the Structure category. Other construction pieces have false and grouped
   * models nothing, which comes out the same, as stockAsset writes the key just for a true value.
   */
  readonly piece?: boolean;
}

/** Models of one category by file name suffix. */
const group = (category: string, snap: number, stem: ModelId, labels: Readonly<Record<string, string>>) =>
  Object.entries(labels).map(
    ([name, label]): StockModel => ({ model: `${stem}${name}`, label, category, snap }),
  );

/** Labels for the suffixes a, b, c… */
const lettered = (...labels: string[]) =>
  Object.fromEntries(labels.map((label, i) => [String.fromCharCode(97 + i), label]));

/**
 * The models that authors can place. Saved maps refer to them as `<kit>:<file name>` and store their sizes, so never
 * rename or resize one.
 */
export const STOCK_MODELS: readonly StockModel[] = [
  ...Object.entries(PIECES).map(
    ([name, piece]): StockModel => ({
      model: `construction/${name}`,
      label: piece.label,
      category: piece.category,
      snap: piece.snap,
      box: boxOf(piece),
      collision: piece.collision ?? 'footprint',
      piece: piece.category === 'Structure',
    }),
  ),
  ...group('Props', 0.1, 'props/', {
    crate: 'Crate',
    'crate-broken': 'Broken crate',
    barrel: 'Wooden barrel',
    drum: 'Steel drum',
    'drum-fuel': 'Red drum',
    pallet: 'Pallet',
    switch: 'Lever box',
    lamp: 'Lamp stand',
  }),
  ...group('Doors', 0.05, 'props/', {
    'door-wood': 'Wooden door leaf',
    'door-wood-broken': 'Broken door leaf',
    'door-glazed': 'Glazed door leaf',
    'door-steel': 'Steel door leaf',
    gate: 'Gate leaf',
  }),
  ...group('Street', 0.1, 'props/', { bench: 'Bench', hydrant: 'Fire hydrant', 'litter-bin': 'Litter bin' }),
  ...group('Street', 0.1, 'roads/', {
    'light-curved': 'Street light',
    'traffic-light': 'Traffic light',
    'electricity-pole': 'Power pole',
    dumpster: 'Dumpster',
    'construction-cone': 'Traffic cone',
    'construction-barrier': 'Road barrier',
    'construction-fence': 'Site fence',
  }),
  ...group('Street', 0.1, 'commercial/detail-parasol-', lettered('Round parasol', 'Square parasol')),
  ...group('Nature', 0.1, 'suburban/', {
    'tree-large': 'Large tree',
    'tree-small': 'Small tree',
    'tree-tall': 'Tall tree',
    'tree-slender': 'Slender tree',
    planter: 'Planter',
  }),
  ...group('Nature', 0.1, 'props/', { pine: 'Pine', bush: 'Bush', boulder: 'Boulder' }),
  ...group('Garden', 0.1, 'suburban/', {
    fence: 'Garden fence',
    'path-stones-long': 'Stepping stones',
    'path-long': 'Slab path',
    'driveway-long': 'Driveway',
  }),
  ...group('Roads', 1, 'roads/road-', {
    straight: 'Straight road',
    bend: 'Road bend',
    intersection: 'T-junction',
    'intersection-path': 'T-junction with crosswalks',
    crossroad: 'Crossroads',
    'crossroad-path': 'Crossroads with crosswalks',
    end: 'Dead end',
    square: 'Paved square',
  }),
  ...group(
    'Houses',
    0.5,
    'suburban/building-type-',
    lettered(
      'Cottage',
      'Gable-front house',
      'Corner house',
      'Manor',
      'Cube house',
      'Dormer house',
      'Barn house',
      'Ranch house',
      'Tower house',
      'Saltbox house',
      'Twin houses',
      'Split-roof house',
      'Step-gable house',
      'Villa',
      'Chalet',
      'Craftsman house',
      'Mansard house',
      'Farmhouse',
      'A-frame house',
      'Terrace house',
      'Double-gable house',
    ),
  ),
  ...group(
    'Downtown',
    0.5,
    'commercial/building-',
    lettered(
      'Bakery',
      'Café',
      'Market',
      'Bookshop',
      'Cinema',
      'Apartments',
      'Department store',
      'Bistro',
      'Office block',
      'Bank',
      'Hotel',
      'High-rise flats',
      'Stepped tower',
      'Loft building',
    ),
  ),
  ...group(
    'Downtown',
    0.5,
    'commercial/building-skyscraper-',
    lettered('Slanted tower', 'Needle tower', 'Twin tower', 'Round tower', 'Braced tower'),
  ),
  ...group(
    'Industry',
    0.5,
    'industrial/building-',
    lettered(
      'Weaving mill',
      'Brewery',
      'Boiler house',
      'Site office',
      'Parcel hall',
      'Foundry',
      'Cannery',
      'Rope store',
      'Warehouse',
      'Boathouse',
      'Harbour office',
      'Refinery',
      'Sawmill',
      'Timber store',
      'Arched hut',
      'Fish hall',
      'Tool works',
      'Grain silos',
      'Cold store',
      'Bus depot',
    ),
  ),
  ...group(
    'Industry',
    0.1,
    'industrial/shipping-container-',
    lettered('Red container', 'Blue container', 'Refrigerated container'),
  ),
  ...group('Industry', 0.5, 'industrial/', {
    'detail-tank-large': 'Storage tank',
    'detail-tank': 'Horizontal tank',
    'water-tower': 'Water tower',
    'chimney-large': 'Brick chimney',
    'chimney-medium': 'Steel chimney',
  }),
];
