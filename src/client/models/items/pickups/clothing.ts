// Clothing pickups reuse the worn meshes, without the body.
import type { ClothingDefinition } from '#content/stock/items/itemDefinition.ts';
import { shade, vertexColorMat } from '#scene/materials.ts';
import {
  type BufferGeometry,
  DoubleSide,
  Mesh,
  type MeshStandardMaterial,
  type Vector3,
} from '#scene/three.ts';
import { addHands } from '../../characters/figure/bareBody.ts';
import {
  addLongSleeves,
  addShirt,
  addShoes,
  addShortSleeves,
  addShorts,
  addTrousers,
} from '../../characters/figure/clothes.ts';
import { SkinBuilder } from '../../characters/figure/skinBuilder.ts';
import type { Chain } from '../../characters/figure/skinWeights.ts';
import { GEAR } from '../../characters/gear/gear.ts';
import { shadeHex } from '../../meshBuilder/colors.ts';

type Worn = Pick<ClothingDefinition, 'equip' | 'look'>;
type Piece = Mesh<BufferGeometry, MeshStandardMaterial>;

/** Double-sided, because the inside of a sleeve is visible. */
export const CLOTH = vertexColorMat.clone();
CLOTH.side = DoubleSide;

/** Fallback colours: for items without one, and for uniforms, whose colour is assigned when they are issued. */
const DEFAULT_COLOR = 0x8a8478;
const UNIFORM = 0x262b38;

/** How a garment lies on the ground: its longest side in metres, and the scale of its thickness. */
interface Rest {
  readonly size: number;
  /** Absent for items that stay upright. */
  readonly flat?: number;
}

const RESTS: ReadonlyMap<string | undefined, Rest> = new Map([
  ['head', { size: 0.3 }],
  ['shoes', { size: 0.32 }],
  ['backpack', { size: 0.44 }],
  ['mask', { size: 0.24, flat: 0.5 }],
  ['gloves', { size: 0.26, flat: 0.8 }],
  ['vest', { size: 0.4, flat: 0.6 }],
]);
const GARMENT: Rest = { size: 0.46, flat: 0.35 };

/** Pivots (x, y in metres) about which sleeves and trouser legs are spread. */
const SHOULDER = [0.17, 1.47] as const;
const HIP = [0.08, 0.98] as const;

/** Spreads sleeves and legs a little, like clothes laid out flat. */
function spread(point: Vector3, { of }: Pick<Chain, 'of'>): void {
  const joint = of === 'arm' || of === 'hand' ? SHOULDER : of === 'leg' ? HIP : undefined;
  if (!joint) return;
  const [x, y] = [point.x - joint[0], point.y - joint[1]];
  const angle = of === 'leg' ? 0.07 : 0.5;
  point.x = joint[0] + x * Math.cos(angle) - y * Math.sin(angle);
  point.y = joint[1] + x * Math.sin(angle) + y * Math.cos(angle);
}

/** Puts a pair of gloves side by side. */
function together(point: Vector3): void {
  point.x -= 0.13;
}

/** Default gear piece per slot, for items that name none. */
const DEFAULT_PIECES: ReadonlyMap<string | undefined, string> = new Map([
  ['head', 'cap'],
  ['mask', 'bandana'],
  ['backpack', 'daypack'],
  ['vest', 'lightVest'],
]);

/** Adds the base garment under the gear pieces: all of a shirt, nothing for a hat. */
function addBaseGarment(body: SkinBuilder, { equip, look }: Worn, color: number, isPlain: boolean): void {
  if (equip === 'pants' && look?.short) addShorts(body, color);
  else if (equip === 'pants') addTrousers(body, color);
  else if (equip === 'shoes') addShoes(body, color, shadeHex(color, 0.45));
  else if (equip === 'gloves') addHands(body, color);
  else if (equip === 'jacket' && !isPlain) addLongSleeves(body, color, 0.007);
  else if (!DEFAULT_PIECES.has(equip)) {
    addShirt(body, color);
    if (isPlain) addShortSleeves(body, color);
    else addLongSleeves(body, color);
  }
}

export function clothing(worn: Worn, color: number | undefined): Piece {
  const { equip, look } = worn;
  const pieces = (look?.pieces ?? []).flatMap((name) => GEAR.get(name) ?? []);
  const defaultPiece = GEAR.get(DEFAULT_PIECES.get(equip) ?? '');
  const body = new SkinBuilder(equip === 'gloves' ? together : spread);
  addBaseGarment(
    body,
    worn,
    color ?? (look?.color === undefined ? DEFAULT_COLOR : UNIFORM),
    pieces.length === 0,
  );
  if (pieces.length === 0 && defaultPiece) defaultPiece(body, color ?? DEFAULT_COLOR);
  for (const piece of pieces) piece(body, color);
  const { near: skin } = body.build();
  skin.deleteAttribute('skinIndex').deleteAttribute('skinWeight');
  layDown(skin, equip);
  skin.computeVertexNormals();
  return shade(new Mesh(skin, CLOTH));
}

function layDown(geometry: BufferGeometry, equip: string | undefined): void {
  const { size, flat } = RESTS.get(equip) ?? GARMENT;
  // Flat items lie front up. Backpacks turn to show their pockets.
  if (flat !== undefined) geometry.rotateX(-Math.PI / 2).scale(1, flat, 1);
  else if (equip === 'backpack') geometry.rotateY(Math.PI);
  geometry.computeBoundingBox();
  const { min, max } = geometry.boundingBox ?? {};
  if (!min || !max) return;
  const scale = size / Math.max(max.x - min.x, max.y - min.y, max.z - min.z, 0.01);
  geometry.center().scale(scale, scale, scale);
}
