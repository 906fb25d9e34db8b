import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import { CORPSE_POINTS, mapPoints, type PointName, type Points } from '#simulation/corpses/body/skeleton.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';

/** Each point's node, and its height in that node in metres. */
const PIVOTS: Readonly<Record<PointName, readonly ['group' | 'armL' | 'armR' | 'legL' | 'legR', number]>> = {
  head: ['group', 1.72],
  neck: ['group', 1.48],
  pelvis: ['group', 0.82],
  shL: ['armL', 0],
  shR: ['armR', 0],
  handL: ['armL', -0.66],
  handR: ['armR', -0.66],
  hipL: ['legL', 0],
  hipR: ['legR', 0],
  footL: ['legL', -0.8],
  footR: ['legR', -0.8],
};

/** The ragdoll points of a model without a skeleton, read from its limb pivots, in the space of `parent`. */
export const pivotPoints = (model: CharacterModel, parent: Object3D): Points =>
  mapPoints((name) => {
    const [key, height] = PIVOTS[name];
    const pivot = model[key];
    const [x, y] = CORPSE_POINTS[name].offset;
    // A model faces +Z, so its left is +X.
    const point = pivot ? pivot.localToWorld(new V(0, height, 0)) : model.group.localToWorld(new V(-x, y, 0));
    return parent.worldToLocal(point);
  });
