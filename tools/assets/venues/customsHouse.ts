// Furniture and cover of the customs house.
import type { DrawModel } from '../modelKit.ts';

export const CUSTOMS_HOUSE: Readonly<Record<string, DrawModel>> = {};
