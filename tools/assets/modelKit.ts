import { MODELS, type ModelId, type ModelKitId } from '#content/stock/models.ts';
import { encodeGlb } from './glb.ts';
import type { Maker } from './maker.ts';
import { Shape } from './shape.ts';

/** Draws one model, in metres: its front faces +Z, its middle stands over the origin, its foot at height 0. */
export type DrawModel = (shape: Shape) => void;

/** Files are kept in the units that the game's table of models expects of them. */
const metresPerUnit = (id: ModelId, kit: ModelKitId): number =>
  MODELS.overrides[id]?.scale ?? MODELS.kits[kit].scale ?? 1;

/** The files of a kit's models. */
export const modelKit = (kit: ModelKitId, models: Readonly<Record<string, DrawModel>>): Maker =>
  Object.fromEntries(
    Object.entries(models).map(([name, draw]) => [
      `models/${MODELS.kits[kit].dir}/${name}.glb`,
      () => {
        const shape = new Shape();
        draw(shape);
        return encodeGlb(name, shape, metresPerUnit(`${kit}/${name}`, kit), '../palette.png');
      },
    ]),
  );
