import { MODELS, type ModelKitId } from '#content/stock/models.ts';
import { modelSettings } from '#scene/staticModels/modelSettings.ts';
import { storeMeasures } from '#scene/staticModels/storeMeasures.ts';
import type { AssetGenerator } from './generator.ts';
import { Shape } from './geometry/shape.ts';
import { encodeGlb } from './glb.ts';

/** Builds one model, in metres: front to +Z, centred on the origin, base at height 0. */
export type DrawModel = (shape: Shape) => void;

/** Solids on the ground omit their underside. What can tip over or be seen from below is drawn just above it. */
export const withUnderside =
  (draw: DrawModel): DrawModel =>
  (shape) =>
    shape.within({ at: [0, 0.0011, 0] }, () => draw(shape));

/** A generator of a kit's model files, scaled to the game's units and with their measurements embedded. */
export const modelKit = (kit: ModelKitId, models: Readonly<Record<string, DrawModel>>): AssetGenerator =>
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
