// The viewmodels of all items.
import { itemMesh } from '#client/models/items/itemMesh.ts';
import { buildItemModel, ITEM_MODELS } from '#client/models/items/itemModels.ts';
import { TOOL_MODELS } from '#content/documents/creatorTool.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { recordKeys } from '#core/plainData.ts';
import { PartBuilder } from '#scene/partBuilder.ts';
import { Group, IcosahedronGeometry, type Object3D } from '#scene/three.ts';
import type { HeldItem } from '#simulation/characters/characterState.ts';
import { type BladeHold, bladeInHand } from './bladeInHand.ts';
import { gunInHand } from './gunInHand.ts';
import type { Hold } from './hands/hand.ts';
import type { HeldView } from './heldView.ts';
import { itemInHand } from './itemInHand.ts';

type Point = Hold['at'];

/** Hand scale that matches the oversized one-handed items. */
const LARGE_HAND_SCALE = 1.7;
const around = (bar: Hold['bar'], at: Point = [0, 0, 0]): Hold => ({
  side: 'right',
  at,
  bar,
  scale: LARGE_HAND_SCALE,
  thumb: [-0.2, 1, -0.1],
  wrist: [0.45, 0, 0.9],
  elbow: [0.3, -0.45, 0.55],
});
const onTool: Hold = {
  side: 'right',
  at: [0, -0.135, 0.015],
  bar: [0.035, 0.04],
  trigger: 0.04,
  scale: LARGE_HAND_SCALE,
  thumb: [0, 0.966, -0.26],
  wrist: [0, 0, 1],
  elbow: [0.22, -0.5, 0.55],
};
/** Flat in the palm, facing the camera. */
const onRadio: Hold = {
  side: 'right',
  at: [0, -0.03, 0],
  bar: [0.02, 0.035],
  thumb: [0, 1, 0],
  wrist: [1, 0, 0.2],
  elbow: [0.12, -0.28, 0.22],
};
const onHandle: Hold = {
  side: 'right',
  at: [0, 0.116, 0],
  bar: [0.008, 0.008],
  scale: 1.2,
  thumb: [-1, 0, 0],
  wrist: [0, 0.4, 0.9],
  elbow: [0.5, -0.05, 0.4],
};

const stone = (): Object3D =>
  new PartBuilder().add(new IcosahedronGeometry(0.11).scale(1.1, 0.88, 1), 0x7d7a73).build();

const larger = (model: Object3D, scale: number): Object3D => {
  model.scale.multiplyScalar(scale);
  return model;
};

const tool = (model: string) => (): HeldView =>
  itemInHand(buildItemModel(model), [0.25, -0.24, -0.6], onTool);

const MELEE = {
  knife: {
    scale: 1.6,
    hold: [0.24, -0.2, -0.42],
    tilt: [-0.3, 0.2, -0.3],
    hand: {
      side: 'right',
      at: [0, 0, 0.062],
      bar: [0.021, 0.022],
      scale: 1.3,
      thumb: [0, 0, -1],
      wrist: [0.9, -0.45, 0],
      elbow: [0.14, -0.2, 0.35],
    },
  },
  bat: {
    scale: 1,
    hold: [0.26, -0.26, -0.36],
    tilt: [0.9, 0.35, -0.5],
    hand: {
      side: 'right',
      at: [0, 0, 0.03],
      bar: [0.018, 0.018],
      thumb: [0, 0, -1],
      wrist: [0, 1, 0],
      elbow: [0.1, 0.1, 0.35],
    },
  },
  katana: {
    scale: 1,
    hold: [0.24, -0.26, -0.36],
    tilt: [0.85, 0.3, -0.45],
    hand: {
      side: 'right',
      at: [0, 0, 0.03],
      bar: [0.018, 0.014],
      thumb: [0, 0, -1],
      wrist: [0, 1, 0],
      elbow: [0.1, 0.1, 0.35],
    },
  },
} as const satisfies Record<string, BladeHold>;

/** Viewmodel factories, keyed by an item definition's `view`. */
const VIEWS: ReadonlyMap<string, (item: HeldItem) => HeldView> = new Map<
  string,
  (item: HeldItem) => HeldView
>([
  ...recordKeys(WEAPON_MUZZLES).map(
    (id) => [id, ({ def }: HeldItem) => gunInHand(id, def as GunDefinition)] as const,
  ),
  ...Object.entries(MELEE).map(([id, hold]) => [id, () => bladeInHand(buildItemModel(id), hold)] as const),
  ...['creatorTool', ...Object.values(TOOL_MODELS)].map((id) => [id, tool(id)] as const),
  ['radio', () => itemInHand(buildItemModel('radio'), [0.23, -0.2, -0.45], onRadio)],
  ['rock', () => itemInHand(stone(), [0.31, -0.25, -0.76], around([0.1, 0.1]))],
  [
    'grenade',
    () => itemInHand(larger(buildItemModel('grenade'), 1.6), [0.31, -0.24, -0.74], around([0.065, 0.065])),
  ],
  [
    'smokeGrenade',
    () => itemInHand(buildItemModel('smokeGrenade'), [0.31, -0.24, -0.74], around([0.055, 0.055])),
  ],
  [
    'healTool',
    () => itemInHand(buildItemModel('healTool'), [0.26, -0.25, -0.65], onHandle, [0.8, -0.42, -0.2]),
  ],
]);

export const emptyHands = (): HeldView => ({ group: new Group(), update: () => {} });

export const hasView = (id: string | undefined): id is string => id !== undefined && VIEWS.has(id);

export function namedView(id: string, item: HeldItem): HeldView {
  const build = VIEWS.get(id);
  if (!build) throw new Error(`Unknown held view: ${id}`);
  return build(item);
}

/** The fallback for an item without a known `view`: its own mesh, in the default grip for its kind. */
export function fallbackView(item: HeldItem): HeldView {
  const { def, id } = item;
  if (def.kind === 'gun' && ITEM_MODELS.get(def.model)) return gunInHand(def.model ?? '', def);
  // A body's natural attack has no item to show.
  if ('id' in def) return emptyHands();
  const mesh = itemMesh({ id, def });
  if (def.kind === 'melee') return bladeInHand(mesh, MELEE.bat);
  return itemInHand(mesh, [0.31, -0.25, -0.76], around([0.07, 0.07]));
}
