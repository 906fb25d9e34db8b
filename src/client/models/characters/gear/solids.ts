// Primitive shapes for gear.
import { type BufferGeometry, TorusGeometry } from '#scene/three.ts';
import { type LoftOptions, loft, type Ring } from '../figure/loft.ts';

/** Converts to non-indexed geometry, for flat shading. */
export function faceted(shape: BufferGeometry): BufferGeometry {
  if (!shape.index) return shape;
  const cut = shape.toNonIndexed();
  shape.dispose();
  return cut;
}

/** A bevelled box. */
export function block(width: number, height: number, depth: number, edge = 0.01): BufferGeometry {
  const [w, h, d] = [width / 2, height / 2, depth / 2];
  const e = Math.min(edge, w, h, d);
  return faceted(
    loft(
      [
        [-h, w - e, d - e],
        [-h + e, w, d],
        [h - e, w, d],
        [h, w - e, d - e],
      ],
      { sides: 8, square: 9 },
    ),
  );
}

/** A shell over the top of the head, from `low` up; `off` is its offset from the skull. */
export function dome(off: number, low: number, rise = 0, options: LoftOptions = {}): BufferGeometry {
  const rings: Ring[] = [
    [low, 0.109, 0.117, 0.139, 0, rise],
    [low, 0.115 + off, 0.122 + off, 0.145 + off, 0, rise],
    [low, 0.115 + off, 0.122 + off, 0.145 + off, 0, rise],
    [0.085 + off * 0.4, 0.111 + off, 0.117 + off, 0.14 + off, 0, rise * 0.3],
    [0.126 + off * 0.8, 0.094 + off, 0.098 + off, 0.12 + off],
    [0.152 + off, 0.064 + off * 0.8, 0.068 + off * 0.8, 0.084 + off * 0.8],
    [0.165 + off, 0.02, 0.02, 0.025],
  ];
  return loft(rings, { sides: 16, square: 2.2, open: 'bottom', ...options });
}

/** A cap's visor: a thin plate with a rounded front. */
export function peak(width: number, length: number): BufferGeometry {
  return loft(
    [
      [-0.004, width, length, 0.02],
      [-0.004, width, length, 0.02],
      [0.004, width, length, 0.02],
      [0.004, width, length, 0.02],
    ],
    { sides: 16, square: 2.3 },
  );
}

/** A flat strap around a shoulder; the rest of the loop is hidden inside the body. */
export const strap = (high: number, deep: number, width: number): BufferGeometry =>
  new TorusGeometry(1, 0.045, 4, 20).rotateY(Math.PI / 2).scale(width / 0.09, high, deep);
