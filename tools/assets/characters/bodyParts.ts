// The meshes of the stock characters, one for each material.
import { addBareArms, addHands, addNeck } from '#client/models/characters/figure/bareBody.ts';
import { TRUNK } from '#client/models/characters/figure/chains.ts';
import {
  addLongSleeves,
  addShirt,
  addShoes,
  addShortSleeves,
  addTrousers,
} from '#client/models/characters/figure/clothes.ts';
import { darker } from '#client/models/characters/figure/colors.ts';
import { addHeadAndHair } from '#client/models/characters/figure/dress.ts';
import { panel } from '#client/models/characters/figure/shape.ts';
import { SkinBuilder, type SkinGeometry } from '#client/models/characters/figure/skinBuilder.ts';
import { traitsOf } from '#client/models/characters/figure/traits.ts';
import { collar, jacket } from '#client/models/characters/gear/tops.ts';
import type { STOCK_CHARACTERS } from '#content/characters/characterModels.ts';

export type StockId = keyof typeof STOCK_CHARACTERS;

export interface BodyPart extends SkinGeometry {
  /** The game tints "Shirt…", "Pants" and "Shoes", and replaces others by name. */
  readonly material: string;
  /** 0xRRGGBB; it multiplies the vertex colours. */
  readonly color: number;
}

/** Tinted parts are built in white, so that their vertex colours hold only the shading of seams and soles. */
const WHITE = 0xffffff;

const OUTFITS = {
  casual: { shirt: 0x4f6d8a, pants: 0x3a4a66, shoes: 0x2a2a2a },
  shirt: { shirt: 0xb5533c, pants: 0x8a7a52, shoes: 0x4a3422 },
  longSleeve: { shirt: 0x5a6b45, pants: 0x3a3e49, shoes: 0x2a2a2a },
  suit: { shirt: 0x2f3648, pants: 0x2f3648, shoes: 0x1c1a19 },
} as const satisfies Record<StockId, object>;

function part(material: string, color: number, draw: (body: SkinBuilder) => unknown): BodyPart {
  const body = new SkinBuilder();
  draw(body);
  return { material, color, ...body.build() };
}

/** The shirt front and tie in a jacket's neckline. */
function addTie(body: SkinBuilder): void {
  const front = panel([
    [1.3, 0.034, -0.006, 0.006],
    [1.4, 0.032, -0.034, 0.034],
    [1.5, 0.03, -0.058, 0.058],
  ]);
  const tie = panel([
    [1.3, 0.038, -0.004, 0.004],
    [1.37, 0.037, -0.018, 0.018],
    [1.5, 0.034, -0.01, 0.01],
  ]);
  body.follow(TRUNK).add(front, 0xe6e2d8).add(tie, 0x7a2430);
}

export function bodyParts(id: StockId): BodyPart[] {
  const { shirt, pants, shoes } = OUTFITS[id];
  const traits = traitsOf(id);
  const hasShortSleeves = id === 'casual' || id === 'shirt';
  const parts = [
    part('Face', WHITE, (body) => addHeadAndHair(body, {}, traits)),
    part('Skin', traits.skin, (body) => {
      addNeck(body, WHITE);
      if (hasShortSleeves) addBareArms(body, WHITE);
    }),
    part('Hands', traits.skin, (body) => addHands(body, WHITE)),
    part('Shirt', shirt, (body) => addShirt(body, WHITE)),
    part('ShirtSleeves', shirt, (body) => (hasShortSleeves ? addShortSleeves : addLongSleeves)(body, WHITE)),
    part('Pants', pants, (body) => addTrousers(body, WHITE)),
    part('Shoes', shoes, (body) => addShoes(body, WHITE, darker(WHITE, 0.45))),
  ];
  if (id === 'shirt') parts.push(part('ShirtTrim', shirt, (body) => collar(body, WHITE)));
  if (id === 'suit')
    parts.push(
      part('ShirtTrim', shirt, (body) => jacket(body, WHITE)),
      part('Tie', WHITE, addTie),
    );
  return parts;
}
