// Furniture and cover of the market.
import type { DrawModel } from '../modelKit.ts';

export const MARKET: Readonly<Record<string, DrawModel>> = {};
