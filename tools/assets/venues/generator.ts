/*
 * Merges seven tables of named models into one kit called `venues`; where two tables share a key,
 * the later spread silently wins.
 */
import { modelKit } from '../modelKit.ts';
import { BEACH_BAR } from './beachBar.ts';
import { BOATHOUSE } from './boathouse.ts';
import { CAFE } from './cafe.ts';
import { CUSTOMS_HOUSE } from './customsHouse.ts';
import { FIXTURES } from './fixtures.ts';
import { MARKET } from './market.ts';
import { PAVILION } from './pavilion.ts';

export default modelKit('venues', {
  ...BEACH_BAR,
  ...BOATHOUSE,
  ...CAFE,
  ...CUSTOMS_HOUSE,
  ...FIXTURES,
  ...MARKET,
  ...PAVILION,
});
