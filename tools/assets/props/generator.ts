import { type DrawModel, modelKit } from '../modelKit.ts';
import { CARGO } from './cargo.ts';
import { DOOR_LEAVES } from './doorLeaves.ts';
import { FITTINGS } from './fittings.ts';
import { NATURE } from './nature.ts';

/** Solids on the ground omit their underside. Props can tip over, so they are drawn just above it. */
const withUnderside =
  (draw: DrawModel): DrawModel =>
  (shape) =>
    shape.within({ at: [0, 0.0011, 0] }, () => draw(shape));

const props = Object.entries({ ...CARGO, ...DOOR_LEAVES, ...FITTINGS, ...NATURE });

export default modelKit(
  'props',
  Object.fromEntries(props.map(([name, draw]) => [name, withUnderside(draw)])),
);
