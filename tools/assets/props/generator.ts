/*
 * Merges four collections of models into the kit `props`; if two share a name, the later one
 * replaces the earlier.
 */
import { modelKit, withUnderside } from '../modelKit.ts';
import { CARGO } from './cargo.ts';
import { DOOR_LEAVES } from './doorLeaves.ts';
import { FITTINGS } from './fittings.ts';
import { NATURE } from './nature.ts';

const props = Object.entries({ ...CARGO, ...DOOR_LEAVES, ...FITTINGS, ...NATURE });

export default modelKit(
  'props',
  Object.fromEntries(props.map(([name, draw]) => [name, withUnderside(draw)])),
);
