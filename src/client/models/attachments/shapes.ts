// Attachment models, each with its mount point at the origin and its front to −z.
import { BLACK, BRASS, BRIGHT, GLASS, GUNMETAL, HOLE, SIGNAL_RED, shadeHex } from '../meshBuilder/colors.ts';
import { ItemMeshBuilder } from '../meshBuilder/itemMeshBuilder.ts';
import { block, disc, rect } from '../meshBuilder/solids.ts';

/** Some shapes vary with the mount type. */
type Shape = (color: number, mount?: string) => ItemMeshBuilder;

/** A see-through reflex sight, its red dot 20 mm above the mount. */
const optic: Shape = (color, mount) => (mount === 'pistol' ? smallOptic(color) : largeOptic(color));

/** For pistols: little more than the lens frame. */
const smallOptic: Shape = (color) =>
  new ItemMeshBuilder()
    .plate(color, 26, 3, [-20, -12, 22, -12, 24, -2, 18, 8, -18, 8, -22, 0])
    .plates(color, 3.5, 1, [-17, 6, -6, 6, -8, 32, -16, 32], 12)
    .plate(color, 27.5, 1.5, [-17, 31, -7, 31, -8, 35, -16, 35])
    .plate(GLASS, 21, 0, [-14, 7, -12.5, 7, -12, 10, -13.5, 10])
    .add(block(10, 3, 10, 1), BRIGHT, 0, 8, 6)
    .plate(SIGNAL_RED, 1.6, 0, rect(-10, 19.2, -9, 20.8));

const largeOptic: Shape = (color) =>
  new ItemMeshBuilder()
    .plate(color, 30, 3, [-24, -14, 24, -14, 30, -2, 24, 5, -22, 5, -28, -2])
    .plates(color, 4, 1.2, [-20, 3, 14, 3, 8, 20, 2, 34, -16, 34, -22, 20], 15)
    .plate(color, 34, 1.5, [-18, 33, 3, 33, 1, 38, -15, 38])
    .plate(GLASS, 27, 0, [-17, 4, -15.5, 4, -14.5, 7, -16, 7])
    .add(block(6, 8, 12, 1), BRIGHT, 17, -2, 4)
    .add(block(12, 3, 18, 1), GUNMETAL, 0, 5.5, 14)
    .plate(SIGNAL_RED, 1.6, 0, rect(-10, 19.2, -9, 20.8));

const scope: Shape = (color) =>
  new ItemMeshBuilder()
    .round(
      color,
      30,
      [...[-110, 0, -110, 20, -108, 22, -72, 22, -56, 15, 60, 15], ...[72, 19, 106, 19, 108, 17, 108, 0]],
      10,
    )
    .add(disc(18, 10), GLASS, 0, 30, -110.4)
    .add(disc(15, 10), GLASS, 0, 30, 108.4, 0, Math.PI)
    .upright(color, [40, 0, 40, 9, 56, 9, 57, 0], 8)
    .across(color, 0, 30, [10, 0, 10, 9, 26, 9, 27, 0], 8)
    .plate(BLACK, 26, 3, [-42, -12, 42, -12, 36, 16, 22, 16, 16, 2, -16, 2, -22, 16, -36, 16]);

const can: Shape = (color, mount) => {
  if (mount === 'pistol9') {
    return new ItemMeshBuilder()
      .round(color, 0, [-135, 0, -135, 13, -132, 15.5, -3, 15.5, 0, 13, 0, 0], 10)
      .round(BRIGHT, 0, [-12, 15, -11, 16.2, -6, 16.2, -5, 15], 10)
      .bore(0, -135, 5.5);
  }
  if (mount === 'bmg50') {
    const heavy = new ItemMeshBuilder()
      .round(color, 0, [-270, 0, -270, 28, -264, 35, -6, 35, 0, 30, 0, 0], 10)
      .bore(0, -270, 10);
    for (const z of [-235, -205, -175])
      heavy.round(GUNMETAL, 0, [z, 34, z + 3, 37, z + 13, 37, z + 16, 34], 10);
    return heavy;
  }
  return new ItemMeshBuilder()
    .round(
      color,
      0,
      [
        ...[-170, 0, -170, 16, -167, 19, -120, 19, -118, 17.5, -112, 17.5, -110, 19],
        ...[-30, 19, -27, 17.5, -24, 17.5, -21, 19, -3, 19, 0, 16, 0, 0],
      ],
      10,
    )
    .bore(0, -170, 7);
};

const brake: Shape = (color) =>
  new ItemMeshBuilder()
    .round(color, 0, [-50, 0, -50, 14, -47, 16.5, -10, 16.5, -4, 15, 0, 15, 0, 0])
    .patches(15.4, rect(-42, -5, -35, 5))
    .patches(15.4, rect(-28, -5, -21, 5))
    .bore(0, -50, 7);

const grip: Shape = (color) =>
  new ItemMeshBuilder()
    .add(block(30, 10, 46, 2), BLACK, 0, -2)
    .upright(color, [-72, 0, -72, 11, -68, 14, -54, 13.5, -40, 12, -20, 13, -4, 15, -4, 0]);

const laser: Shape = (color) =>
  new ItemMeshBuilder()
    .add(block(26, 24, 60, 4), color, 0, -12)
    .add(block(29, 6, 34, 1), BLACK, 0, -4, 4)
    .add(disc(6), HOLE, -5, -13, -30.4)
    .add(disc(3.6, 6), SIGNAL_RED, -5, -13, -30.8)
    .add(disc(5), 0xf4efd8, 6, -11, -30.4);

/** An extended magazine: the top round and the part that protrudes below the gun. */
const mag: Shape = (color, mount) => {
  const next = [-18, 0, -9, 4, -6, 5.5, 16, 5.5, 16, 0];
  if (mount === 'glock') {
    return new ItemMeshBuilder()
      .plate(color, 25, 3, [-18, -84, 18, -84, 18, 0, -18, 0])
      .patches(12.5, [-6, -74, -2, -74, -2, -12, -6, -12], BRASS)
      .plate(GUNMETAL, 30, 3, [-22, -96, 21, -96, 21, -82, -22, -82])
      .round(BRASS, 2, next, 6);
  }
  if (mount === 'smg9') {
    const straight = new ItemMeshBuilder()
      .plate(color, 31, 3, [-22, -104, 22, -104, 22, 0, -22, 0])
      .plate(BLACK, 35, 3, [-25, -111, 25, -111, 25, -101, -25, -101])
      .round(BRASS, 2, next, 6);
    for (const y of [-30, -52, -74]) straight.patches(15.5, rect(-8, y, 4, y + 8), BRASS);
    return straight;
  }
  return new ItemMeshBuilder()
    .strap(color, 37, 56, [0, 0, -2, -45, -8, -90, -15, -122])
    .patches(18.5, [-10, -14, 12, -14, 4, -84, -2, -108, -24, -104, -16, -80], shadeHex(color, 1.6))
    .plate(BLACK, 41, 3, [-45, -112, 15, -124, 13, -134, -47, -122])
    .round(BRASS, 2, [-24, 0, -10, 3, -7, 5.5, 22, 5.5, 22, 0], 6);
};

/** Keyed by an attachment's `look.shape`. */
export const SHAPES: ReadonlyMap<string, Shape> = new Map(
  Object.entries({ optic, scope, can, brake, grip, laser, mag }),
);
