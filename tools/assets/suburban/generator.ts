/*
 * Combines the houses, trees and garden pieces into the 'suburban' kit; for a name found twice,
 * the later spread wins.
 */
import { modelKit } from '../modelKit.ts';
import { GARDEN } from './garden.ts';
import { HOUSES } from './houses.ts';
import { TREES } from './trees.ts';

export default modelKit('suburban', { ...HOUSES, ...TREES, ...GARDEN });
