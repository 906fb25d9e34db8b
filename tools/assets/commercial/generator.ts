/*
 * Gathers the commercial drawing functions into one kit by pairing model names with the functions
 * that draw them. The geometry itself is left to the imported modules.
 */
import { modelKit } from '../modelKit.ts';
import { apartments } from './apartments.ts';
import { bakery } from './bakery.ts';
import { bistro } from './bistro.ts';
import { bookshop } from './bookshop.ts';
import { cafe } from './cafe.ts';
import { cinema } from './cinema.ts';
import { departmentStore } from './departmentStore.ts';
import { hotel } from './hotel.ts';
import { market } from './market.ts';
import { bandedOffice, bank, loft } from './offices.ts';
import { roundParasol, squareParasol } from './parasols.ts';
import { SKYLINE } from './skyline.ts';
import { bracedTower, needleTower, roundTower, slantedTower, twinTower } from './skyscrapers.ts';
import { flats, steppedTower } from './towers.ts';

/**
 * Skyline entries are renamed as they are spread in: a key x becomes low-detail-building-x. The
 * prefix keeps them apart from the names above, which matters because a later duplicate key would
 * silently replace an earlier one. A new model needs an import and an entry here.
 */
export default modelKit('commercial', {
  'building-a': bakery,
  'building-b': cafe,
  'building-c': market,
  'building-d': bookshop,
  'building-e': cinema,
  'building-f': apartments,
  'building-g': departmentStore,
  'building-h': bistro,
  'building-i': bandedOffice,
  'building-j': bank,
  'building-k': hotel,
  'building-l': flats,
  'building-m': steppedTower,
  'building-n': loft,
  'building-skyscraper-a': slantedTower,
  'building-skyscraper-b': needleTower,
  'building-skyscraper-c': twinTower,
  'building-skyscraper-d': roundTower,
  'building-skyscraper-e': bracedTower,
  'detail-parasol-a': roundParasol,
  'detail-parasol-b': squareParasol,
  ...Object.fromEntries(Object.entries(SKYLINE).map(([name, draw]) => [`low-detail-building-${name}`, draw])),
});
