// Furniture and cover of the market.
import type { DrawModel } from '../modelKit.ts';
import { crateStack, handcart, sacksAndBarrels } from './market/goods.ts';
import { roof } from './market/roof.ts';
import { shop } from './market/shop.ts';
import { awningStall, fishCounter, fruitBench } from './market/stalls.ts';

/**
 * The values are functions, so nothing is drawn until a caller passes in a `shape`. The keys share
 * one namespace with the other venues, hence the `market-` prefix.
 */
export const MARKET: Readonly<Record<string, DrawModel>> = {
  'market-shop': shop,
  'market-fish': fishCounter,
  'market-fruit': fruitBench,
  'market-stall': awningStall,
  'market-cart': handcart,
  'market-crates': crateStack,
  'market-sacks': sacksAndBarrels,
  'market-roof': roof,
};
