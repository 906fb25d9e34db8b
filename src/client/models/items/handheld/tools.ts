import { BufferAttribute, Mesh, MeshBasicMaterial, type Object3D, OctahedronGeometry } from '#scene/three.ts';
import { BLACK, BRIGHT, GUNMETAL, SIGNAL_RED, STEEL, shadeHex } from '../../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../../meshBuilder/itemMeshBuilder.ts';
import { block, disc, plate, rect, strap } from '../../meshBuilder/solids.ts';

export function radio(): ItemMeshBuilder {
  const piece = new ItemMeshBuilder()
    .add(block(70, 150, 40, 6), 0x3f5549)
    .add(block(62, 66, 6, 2), 0x2c3a33, 0, -32, 19.5)
    .add(block(52, 32, 4, 1), BLACK, 0, 32, 20.5)
    .add(block(44, 24, 4, 0), 0x86d1ae, 0, 32, 21.5)
    .add(block(26, 3, 4, 0), 0x2f5a48, -5, 36, 21.8)
    .add(block(16, 3, 4, 0), 0x2f5a48, -10, 28, 21.8)
    .upright(BLACK, [70, 0, 70, 8.5, 90, 8.5, 94, 5.5, 180, 5, 190, 3.5, 190, 0], 8, -22)
    .upright(BLACK, [72, 0, 72, 9, 88, 8, 89, 0], 8, 18)
    .add(block(6, 40, 20, 2), SIGNAL_RED, -36.5, 20)
    // The belt clip.
    .strap(STEEL, 22, 3, [-19, 45, -27, 40, -27, -30]);
  for (let i = 0; i < 4; i++) piece.add(block(45, 5, 3, 0), 0x101714, 0, -13 - i * 13, 22.5);
  return piece;
}

/** A white first-aid case, marked on every side. */
export function healTool(): ItemMeshBuilder {
  const handle = strap([-55, 86, -50, 112, -40, 118, 40, 118, 50, 112, 55, 86], 9);
  const piece = new ItemMeshBuilder()
    .add(block(280, 85, 120, 10), 0xdfe2d8, 0, -46.5)
    .add(block(280, 85, 120, 10), 0xeef0e8, 0, 47.5)
    .add(block(272, 12, 112, 0), GUNMETAL, 0, 0.5)
    .add(block(80, 4, 26, 0), SIGNAL_RED, 0, 89.5)
    .add(block(26, 4, 80, 0), SIGNAL_RED, 0, 89.8)
    .add(plate(handle, 16, 2), GUNMETAL, 0, 0, 0, 0, Math.PI / 2);
  for (const side of [-1, 1]) {
    piece
      .add(block(104, 34, 6, 1), SIGNAL_RED, 0, 0, side * 62.5)
      .add(block(34, 104, 6, 1), SIGNAL_RED, 0, 0, side * 63)
      .add(block(24, 34, 8, 2), STEEL, -95, 0, side * 62)
      .add(block(24, 34, 8, 2), STEEL, 95, 0, side * 62);
  }
  return piece;
}

/** A banded, slightly uneven stack of banknotes. */
export function cash(): ItemMeshBuilder {
  const piece = new ItemMeshBuilder();
  [0.02, -0.03, 0.012, -0.015, 0.03].forEach((angle, i) => {
    piece.add(block(158, 9.8, 77, 1.2), i % 2 ? 0x6cae66 : 0x5f9e5a, 0, -20 + i * 10, 0, 0, angle);
  });
  piece.add(block(142, 1, 62, 0), 0xa9cf9c, 0, 25, 0, 0, 0.03).add(block(30, 53, 83, 1), 0xe8e0c4, 0, 0.5);
  for (const x of [-46, 46]) piece.add(disc(19, 10), 0x4d8449, x, 26, 0, Math.PI / 2);
  return piece;
}

const CASING = 0x5c6672;
const INSIDE = 0x3a434f;

/** The sandbox tool. Its accent colour and the crystal on top indicate the mode. */
export function sandboxToolModel(color: number): Object3D[] {
  const piece = new ItemMeshBuilder()
    .plate(CASING, 150, 18, [-270, -50, -250, -70, -20, -70, 20, -45, 20, 40, 0, 70, -240, 70, -270, 45])
    .plate(INSIDE, 160, 4, [-200, -45, -30, -45, -15, 0, -30, 42, -200, 42])
    .patches(80, [-170, -12, -60, -12, -52, 0, -60, 12, -170, 12], color)
    .plate(INSIDE, 70, 14, [-45, -60, 45, -60, 52, -120, 70, -200, 60, -210, 0, -210, -10, -200, -25, -120])
    .strap(CASING, 24, 10, [-150, -65, -145, -120, -130, -135, -10, -135])
    .strap(color, 18, 13, [-70, -60, -66, -90, -78, -115])
    .round(INSIDE, 0, [-470, 0, -470, 20, -462, 26, -270, 30, -260, 50, -250, 50, -250, 0], 10)
    .plates(CASING, 26, 7, [-250, -20, -300, -26, -440, -14, -460, 0, -440, 14, -300, 26, -250, 20], 98)
    .plates(color, 30, 5, rect(-462, -8, -400, 8), 98)
    .upright(INSIDE, [66, 0, 66, 50, 78, 44, 80, 0], 8, 0, -180)
    .add(disc(14, 10), color, 0, 0, -470.4)
    // The screen, facing the holder.
    .add(block(104, 62, 8, 2), INSIDE, 0, -2, 20)
    .add(block(90, 48, 6, 0), shadeHex(color, 0.3), 0, -2, 22)
    .add(block(34, 34, 6, 0), color, -22, -2, 22.6)
    .add(block(30, 5, 6, 0), color, 22, 10, 22.6)
    .add(block(30, 5, 6, 0), color, 22, -2, 22.6)
    .add(block(18, 5, 6, 0), color, 16, -14, 22.6);
  for (const z of [-450, -405, -360, -315]) {
    piece.round(color, 0, [z, 24, z + 4, 43, z + 18, 43, z + 22, 24], 10);
  }
  for (const x of [-1, 1]) {
    piece
      .add(block(50, 34, 50, 6), INSIDE, x * 80, 0, -245)
      .upright(BRIGHT, [70, 0, 70, 6, 112, 5, 112, 0], 6, x * 46, -180);
  }
  return [piece.build(), crystal(color)];
}

/** Unlit, with a different brightness on each face. */
function crystal(color: number): Object3D {
  const shape = new OctahedronGeometry(0.055);
  const glow = [1.5, 1, 0.75, 1.15, 0.7, 0.5, 0.85, 0.6];
  const colors = Array.from({ length: 24 }, (_, i) => glow[Math.floor(i / 3)] ?? 1);
  const channels = colors.flatMap((light) => [light, light, light]);
  shape.setAttribute('color', new BufferAttribute(new Float32Array(channels), 3));
  const node = new Mesh(shape, new MeshBasicMaterial({ color, vertexColors: true }));
  node.name = 'tool-crystal';
  node.position.set(0, 0.11, -0.18);
  return node;
}
