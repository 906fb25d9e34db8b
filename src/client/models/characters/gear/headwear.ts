// Headwear; heights are relative to the centre of the head.
import { CylinderGeometry, TorusGeometry } from '#scene/three.ts';
import { MANE, SKULL } from '../figure/chains.ts';
import { darker } from '../figure/colors.ts';
import { ellipsoid, HEAD_Y } from '../figure/head.ts';
import { loft } from '../figure/loft.ts';
import type { Piece } from './piece.ts';
import { block, dome, faceted, peak } from './solids.ts';

/**
 * Trim colours that an item's own colour does not change: black for the helmet's strap, gold for
 * the badges of the uniform caps.
 */
const BLACK = 0x15171c;
const GOLD = 0xd0a648;

/**
 * The item's colour tints the dome; the peak and the button on top are derived from it at 0.7, so
 * they stay matched when the cap is recoloured.
 */
export const cap: Piece = (body, color = 0x3d5a80) =>
  body
    .follow(SKULL)
    .add(dome(0.012, 0.062), color, 0, HEAD_Y)
    .add(peak(0.088, 0.1), darker(color, 0.7), 0, HEAD_Y + 0.07, 0.112, 0.2)
    .add(ellipsoid(0.011, 0.007, 0.011, 6), darker(color, 0.7), 0, HEAD_Y + 0.178);

/**
 * The second shape is the turned-up cuff. Its rings are written around zero and moved up by
 * `HEAD_Y` when added, so it spans 0.035 to 0.095 above the centre of the head.
 */
export const beanie: Piece = (body, color = 0x3b3f46) =>
  body
    .follow(SKULL)
    .add(dome(0.02, 0.07, 0.03, { sides: 12 }), color, 0, HEAD_Y)
    .add(
      loft(
        [
          [0.035, 0.116, 0.122, 0.146, 0, 0.035],
          [0.04, 0.137, 0.144, 0.167, 0, 0.035],
          [0.085, 0.139, 0.146, 0.169, 0, 0.03],
          [0.095, 0.128, 0.134, 0.157, 0, 0.03],
        ],
        { sides: 16, square: 2.2, open: 'both' },
      ),
      darker(color, 0.82),
      0,
      HEAD_Y,
    );

/**
 * The rings run out along the underside and back along the top. With a drop of 0.028 the outer
 * edge lies between -0.028 and -0.019, while the inner edge runs from 0 to 0.012, so the brim
 * slopes down and is slightly thicker at the head.
 */
const brim = (wide: number, long: number, drop: number) =>
  loft(
    [
      [0, 0.11, 0.117, 0.14],
      [-drop, wide, long, long],
      [-drop, wide, long, long],
      [0.009 - drop, wide, long, long],
      [0.009 - drop, wide, long, long],
      [0.012, 0.12, 0.127, 0.15],
    ],
    { sides: 18, open: 'both' },
  );

/**
 * The heights of brim and band depend on each other: the brim sits at 0.05 and its inner top edge
 * is 0.012 higher, at 0.062, which is where the dark band starts. Move one and the other has to
 * follow.
 */
export const boonie: Piece = (body, color = 0x8a7a52) =>
  body
    .follow(SKULL)
    .add(dome(0.014, 0.05), color, 0, HEAD_Y)
    .add(brim(0.195, 0.21, 0.028), color, 0, HEAD_Y + 0.05)
    .add(
      loft(
        [
          [0.062, 0.133, 0.14, 0.163],
          [0.085, 0.131, 0.138, 0.161],
        ],
        { sides: 16, square: 2.2, open: 'both' },
      ),
      darker(color, 0.65),
      0,
      HEAD_Y,
    );

/**
 * The darker loft is a rim that bulges out around the shell's lower edge. The strap is half a
 * torus, which three.js builds as an upper arc; the final turn by `Math.PI` makes it hang under
 * the chin, down to about 0.148 below the centre of the head.
 */
export const helmet: Piece = (body, color = 0x4d5536) =>
  body
    .follow(SKULL)
    .add(dome(0.03, 0.01, 0.09), color, 0, HEAD_Y)
    .add(
      loft(
        [
          [0.012, 0.142, 0.149, 0.172, 0, 0.09],
          [0.002, 0.151, 0.16, 0.182, 0, 0.09],
          [0.014, 0.151, 0.16, 0.182, 0, 0.09],
          [0.03, 0.144, 0.151, 0.174, 0, 0.085],
        ],
        { sides: 16, square: 2.2, open: 'both' },
      ),
      darker(color, 0.75),
      0,
      HEAD_Y,
    )
    .add(new TorusGeometry(0.128, 0.006, 4, 16, Math.PI), BLACK, 0, HEAD_Y - 0.02, 0.01, 0, 0, Math.PI);

/** A peaked uniform cap. */
const uniformCap =
  (top: number, band: number, front: number, badge: number): Piece =>
  (body, color = top) => {
    // An item's colour replaces `top` alone; band, peak and badge keep the colours given to
    // `uniformCap`. The crown starts at 0.09, under the band's upper edge at 0.095, and this
    // overlap leaves no gap between them. The badge is a short cylinder, tipped by 1.2 radians so
    // that its flat end faces mostly forwards.
    body
      .follow(SKULL)
      .add(
        loft(
          [
            [0.055, 0.122, 0.128, 0.15],
            [0.095, 0.126, 0.132, 0.154],
          ],
          { sides: 16, square: 2.2, open: 'both' },
        ),
        band,
        0,
        HEAD_Y,
      )
      .add(
        loft(
          [
            [0.09, 0.124, 0.13, 0.152, 0, 0.01],
            [0.135, 0.165, 0.178, 0.186, 0, 0.035],
            [0.15, 0.166, 0.18, 0.188, 0, 0.045],
            [0.15, 0.166, 0.18, 0.188, 0, 0.045],
            [0.168, 0.1, 0.11, 0.12, 0, 0.03],
          ],
          { sides: 18, square: 2.1 },
        ),
        color,
        0,
        HEAD_Y,
      )
      .add(peak(0.095, 0.075), front, 0, HEAD_Y + 0.058, 0.112, 0.5)
      .add(faceted(new CylinderGeometry(0.02, 0.016, 0.012, 6)), badge, 0, HEAD_Y + 0.105, 0.147, 1.2);
  };
/**
 * Both caps share one shape and differ in colours, given in the order crown, band, peak, badge.
 */
export const officerCap = uniformCap(0x262b38, 0xb08a3a, 0x111214, GOLD);
export const policeCap = uniformCap(0x1a2238, 0x10141f, 0x0b0d12, GOLD);

/** Covers everything but the eyes. */
export const balaclava: Piece = (body, color = 0x24262a) =>
  body
    .follow(MANE)
    .add(
      loft(
        [
          [-0.25, 0.078, 0.066, 0.082, -0.014],
          [-0.19, 0.076, 0.075, 0.08, -0.008],
          [-0.176, 0.068, 0.116, 0.06],
          [-0.125, 0.092, 0.126, 0.094],
          [-0.085, 0.105, 0.13, 0.12],
          [-0.04, 0.114, 0.148, 0.138],
          [-0.03, 0.112, 0.13, 0.138],
        ],
        { sides: 16, square: 2.2, open: 'both' },
      ),
      color,
      0,
      HEAD_Y,
    )
    .follow(SKULL)
    .add(
      loft(
        [
          [-0.045, 0.117, 0.005, 0.2, 0.06],
          [0.04, 0.123, 0.005, 0.21, 0.06],
        ],
        { sides: 16, square: 2.3, open: 'both' },
      ),
      color,
      0,
      HEAD_Y,
    )
    .add(dome(0.007, 0.03), color, 0, HEAD_Y);

/** Over mouth and nose, knotted behind. */
export const bandana: Piece = (body, color = 0x8a2a2a) =>
  body
    .follow(SKULL)
    .add(
      faceted(
        loft(
          [
            [-0.215, 0.018, 0.105, -0.06],
            [-0.165, 0.072, 0.128, 0.05, 0, 0.02],
            [-0.1, 0.109, 0.142, 0.118, 0, -0.01],
            [-0.045, 0.12, 0.158, 0.146, 0, -0.03],
            [-0.04, 0.112, 0.13, 0.138, 0, -0.03],
          ],
          { sides: 14, square: 2.2, open: 'top' },
        ),
      ),
      color,
      0,
      HEAD_Y,
    )
    .add(block(0.035, 0.03, 0.03), darker(color, 0.8), 0, HEAD_Y - 0.035, -0.152)
    .add(block(0.022, 0.075, 0.012), darker(color, 0.8), 0.018, HEAD_Y - 0.08, -0.156, 0.15, 0, 0.25);

/**
 * The first loft is the shell, open at the bottom for the neck, and the second is the visor, whose
 * colour is fixed. The visor's negative fourth value puts its rear edge in front of the head's
 * centre, so it covers the face side alone. It reaches 0.184 forwards where the shell reaches
 * about 0.17, and so stands out by some 0.014; a shell made deeper than that would swallow it.
 */
export const heavyHelmet: Piece = (body, color = 0x3a3e44) =>
  body
    .follow(SKULL)
    .add(
      loft(
        [
          [-0.2, 0.105, 0.115, 0.11],
          [-0.195, 0.12, 0.14, 0.12],
          [-0.15, 0.146, 0.168, 0.16],
          [-0.03, 0.156, 0.17, 0.184],
          [0.08, 0.155, 0.168, 0.184],
          [0.145, 0.128, 0.138, 0.152],
          [0.185, 0.08, 0.085, 0.095],
          [0.197, 0.02, 0.02, 0.02],
        ],
        { sides: 18, square: 2.4, open: 'bottom' },
      ),
      color,
      0,
      HEAD_Y,
    )
    .add(
      loft(
        [
          [-0.025, 0.12, 0.18, -0.05],
          [-0.02, 0.13, 0.184, -0.05],
          [0.028, 0.13, 0.183, -0.05],
          [0.034, 0.12, 0.178, -0.05],
        ],
        { sides: 18, square: 3 },
      ),
      0x1d3a4a,
      0,
      HEAD_Y,
    );
