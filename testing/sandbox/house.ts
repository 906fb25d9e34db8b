// A house of two storeys, built as the playing guide says, from the ground around it.
import { QUARTER_TURN } from '#core/math.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Mesh } from '#scene/three.ts';
import { PIECES } from '../../tools/assets/construction/pieces.ts';
import { quarterTurns, type SandboxPlayer } from './builds.ts';

/** A piece, where the player stands, and what each click aims at. */
type Step = readonly [piece: string, from: readonly [x: number, z: number], ...aims: Vector3Tuple[]];

const SOUTH = [0.4, 13] as const;
const NORTH = [0.3, -10] as const;
const EAST = [9, 1.2] as const;
const WEST = [-9, 1.9] as const;

/** The side faces of a storey's walls, a little below their tops. */
const east = (y: number): Vector3Tuple[] => [
  [1.6, y, 0.3],
  [1.6, y, 2.8],
];
const west = (y: number): Vector3Tuple[] => [
  [-1.6, y, 0.2],
  [-1.6, y, 2.6],
];

/** The entrance faces +Z. No click needs better aim than half a metre. */
const STEPS: readonly Step[] = [
  ['floor', SOUTH, [0.4, 0, 3.3], [0.2, 0.2, 1.8]],
  ['stairs', SOUTH, [-0.6, 0.2, 0.9]],
  ['wall-door', SOUTH, [0.5, 0.2, 4.3]],
  ['wall', EAST, [1.3, 0.2, 0.6], [1.3, 0.2, 2.5]],
  ['wall-window', NORTH, [-0.3, 0.2, -1.3]],
  ['wall', WEST, [-1.3, 0.2, 0.5], [-1.3, 0.2, 3.6]],

  ['floor-narrow', EAST, ...east(2.8)],
  ['floor-small', WEST, [-1.6, 2.8, 3.8]],
  ['wall-window', SOUTH, [-0.4, 2.8, 4.6]],
  ['wall', EAST, ...east(2.8)],
  ['wall', NORTH, [0.4, 2.8, -1.6]],
  ['wall', WEST, ...west(2.8)],

  ['gable', EAST, ...east(5.8)],
  ['gable', WEST, ...west(5.8)],
  ['roof', SOUTH, [0.4, 5.8, 4.6]],
  ['roof', NORTH, [-0.4, 5.8, -1.6]],
  ['lamp-wall', SOUTH, [1.1, 1.9, 4.6]],
];

interface Placed {
  readonly position: Vector3Tuple;
  readonly yaw: number;
}

/** A placed piece: the middle of its box, its quarter turns, and whether its preview stood there. */
type BuiltPiece = readonly [
  label: string,
  x: number,
  y: number,
  z: number,
  turns: number,
  isAsShown: boolean,
];

const built = (label: string, x: number, y: number, z: number, turns: number): BuiltPiece => [
  label,
  x,
  y,
  z,
  turns,
  true,
];

/** What `buildHouse` returns. */
export const HOUSE: readonly BuiltPiece[] = [
  built('Floor', 0, 0.1, 3, 2),
  built('Floor', 0, 0.1, 0, 2),
  built('Stairs', -0.75, 1.7, 0.75, 2),
  built('Wall with doorway', 0, 1.6, 4.5, 2),
  built('Wall', 1.5, 1.6, 0, 3),
  built('Wall', 1.5, 1.6, 3, 3),
  built('Wall with window', 0, 1.6, -1.5, 0),
  built('Wall', -1.5, 1.6, 0, 1),
  built('Wall', -1.5, 1.6, 3, 1),

  built('Narrow floor', 0.75, 3.1, 0, 3),
  built('Narrow floor', 0.75, 3.1, 3, 3),
  built('Small floor', -0.75, 3.1, 3.75, 1),
  built('Wall with window', 0, 4.6, 4.5, 2),
  built('Wall', 1.5, 4.6, 0, 3),
  built('Wall', 1.5, 4.6, 3, 3),
  built('Wall', 0, 4.6, -1.5, 0),
  built('Wall', -1.5, 4.6, 0, 1),
  built('Wall', -1.5, 4.6, 3, 1),

  built('Gable wall', 1.5, 6.75, 0, 1),
  built('Gable wall', 1.5, 6.75, 3, 3),
  built('Gable wall', -1.5, 6.75, 0, 1),
  built('Gable wall', -1.5, 6.75, 3, 3),
  built('Roof', 0, 6.75, 3, 2),
  built('Roof', 0, 6.75, 0, 0),
  built('Wall lamp', 1.1, 1.9, 4.75, 2),
];

/** The pose of the tool gun's preview. Also runs in a page, so it uses no imported value. */
export function previewOf({ world }: { readonly world: World }): Placed | undefined {
  const box = world.scene.children.find((node) => node.name === 'toolPreview' && 'isMesh' in node) as Mesh;
  const { y, w } = box.quaternion;
  return box.visible ? { position: box.position.toArray(), yaw: 2 * Math.atan2(y, w) } : undefined;
}

type Previewer = SandboxPlayer & { preview(): Placed | undefined | Promise<Placed | undefined> };

/** Builds the house after this many quarter turns to the left. The result is turned back. */
export async function buildHouse(player: Previewer, turns = 0): Promise<BuiltPiece[]> {
  const [turn, turnBack] = [quarterTurns(turns), quarterTurns(-turns)];
  const previews: (Placed | undefined)[] = [];
  for (const [piece, [fromX, fromZ], ...aims] of STEPS) {
    const [x, , z] = turn([fromX, 0, fromZ]);
    await player.standAt(x, z);
    await player.select(`object:fixtures.${piece}`, PIECES[piece]?.label);
    for (const aim of aims) {
      await player.aim(turn(aim));
      previews.push(await player.preview());
      await player.click();
    }
  }
  const { objects } = await player.survey();
  return objects.map(({ label, position, yaw }, n) => {
    const quarters = Math.round(yaw / QUARTER_TURN) - turns;
    const [x, y, z] = turnBack(position).map(rounded) as [number, number, number];
    return [label, x, y, z, ((quarters % 4) + 4) % 4, isSamePlace({ position, yaw }, previews[n])];
  });
}

function isSamePlace({ position: [x, y, z], yaw }: Placed, other: Placed | undefined): boolean {
  if (!other) return false;
  const [otherX, otherY, otherZ] = other.position;
  return Math.hypot(x - otherX, y - otherY, z - otherZ) < 0.02 && Math.cos(yaw - other.yaw) > 0.999;
}

/** To 5 cm, since pixels of the mouse decide where the lamp hangs. Without negative zeros. */
const rounded = (metres: number): number => Math.round(20 * metres) / 20 + 0;
