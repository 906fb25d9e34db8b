// Furniture and cover of the beach bar.
import type { DrawModel } from '../modelKit.ts';

export const BEACH_BAR: Readonly<Record<string, DrawModel>> = {};
