/*
 * Builds the 'suburban' kit from the houses alone.
 */
import { modelKit } from '../modelKit.ts';
import { HOUSES } from './houses.ts';

export default modelKit('suburban', { ...HOUSES });
