// Furniture and cover of the boathouse in the park.
import type { DrawModel } from '../modelKit.ts';

export const BOATHOUSE: Readonly<Record<string, DrawModel>> = {};
