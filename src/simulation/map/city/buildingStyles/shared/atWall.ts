import type { ModelId } from '#content/stock/models.ts';
import { HALF } from '../../openBuilding/dimensions.ts';
import type { HouseFrame } from '../../openBuilding/houseFrame.ts';
import { INNER, type WallSide, wallSide } from './wallSides.ts';

/** Places a model with its back to a wall, outside unless `inside`, and `gap` metres away from it. */
export function modelAtWall(
  frame: HouseFrame,
  id: ModelId,
  side: WallSide,
  u: number,
  base: number,
  { inside = false, gap = 0, collide = true }: { inside?: boolean; gap?: number; collide?: boolean } = {},
): void {
  const { turn, place } = wallSide(side);
  const away = frame.kit.size(id).d / 2 + gap;
  const [across, along] = place(u, inside ? INNER - away : HALF + away);
  frame.model(id, across, base, along, { turn: inside ? turn + Math.PI : turn, collide });
}
