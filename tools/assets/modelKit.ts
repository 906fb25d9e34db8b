import { MODELS, type ModelKitId } from '#content/stock/models.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import { storeMeasures } from '#scene/staticModels/storeMeasures.ts';
import { encodeGlb } from './glb.ts';
import type { Maker } from './maker.ts';
import { Shape } from './shape.ts';

/** Draws one model, in metres: its front faces +Z, its middle stands over the origin, its foot at height 0. */
export type DrawModel = (shape: Shape) => void;

/** The files of a kit's models, in the units that the game expects of them and with their measures in them. */
export const modelKit = (kit: ModelKitId, models: Readonly<Record<string, DrawModel>>): Maker =>
  Object.fromEntries(
    Object.entries(models).map(([name, draw]) => [
      `models/${MODELS.kits[kit].dir}/${name}.glb`,
      () => {
        const shape = new Shape();
        draw(shape);
        const settings = modelSettings(MODELS, `${kit}/${name}`);
        return storeMeasures(encodeGlb(name, shape, settings.scale, '../palette.png'), settings);
      },
    ]),
  );
