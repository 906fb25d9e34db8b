// Furniture and cover of the café.
import type { DrawModel } from '../modelKit.ts';

export const CAFE: Readonly<Record<string, DrawModel>> = {};
