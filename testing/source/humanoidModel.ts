/*
 * Turns a small table of bones into a rigged figure and hands it to `modelFiles`. Offsets are
 * summed from parent to child, which places a tetrahedron at each bone, and its corners follow
 * that bone alone. The three clips share one movement of the left thigh and differ only in name.
 */
import { animatedAxis } from './animationData.ts';
import { type BoneFixture, type ModelFixture, modelFiles } from './modelFiles.ts';

/** Name, parent, and offset from it in inches: +Z is up, +X forward and +Y to the left. */
const SKELETON: readonly (readonly [string, string, number, number, number])[] = [
  ['Pelvis', '', 0, 0, 38],
  ['Spine', 'Pelvis', 0, 0, 4],
  ['Spine2', 'Spine', 0, 0, 8],
  ['Neck1', 'Spine2', 0, 0, 10],
  ['Head1', 'Neck1', 0, 0, 4],
  ...(['L', 'R'] as const).flatMap((side) => {
    const left = side === 'L' ? 1 : -1;
    return [
      [`${side}_UpperArm`, 'Spine2', 0, 8 * left, 8],
      [`${side}_Forearm`, `${side}_UpperArm`, 0, left, -12],
      [`${side}_Hand`, `${side}_Forearm`, 1, 0, -11],
      [`${side}_Thigh`, 'Pelvis', 0, 4 * left, 0],
      [`${side}_Calf`, `${side}_Thigh`, 1, 0, -18],
      [`${side}_Foot`, `${side}_Calf`, -1, 0, -17],
    ] as const;
  }),
];

/**
 * An index into `SKELETON`: five trunk bones, then the left upper arm, forearm and hand, so 5 + 3
 * = 8. It must change with the order of the bones.
 */
const LEFT_THIGH = 8;
/** A tetrahedron. */
const CORNERS = [
  [3, 3, 3],
  [3, -3, -3],
  [-3, 3, -3],
  [-3, -3, 3],
] as const;
const FACES = [0, 2, 1, 0, 1, 3, 0, 3, 2, 1, 2, 3];

/** The files of a Source character with the usual bone names, a marker on each bone, and idle, walk and run clips. */
export function humanoidModelFiles(path: string, extraVertices = 0): Map<string, Uint8Array> {
  const origins: number[][] = [];
  const bones = SKELETON.map(([name, parentName, ...position]): BoneFixture => {
    // The root's empty parent name matches no bone, which gives -1 and an origin of zero. A parent
    // must stand before its children, since its origin is looked up here: Spine2 ends up at 38 + 4
    // + 8 = 50.
    const parent = SKELETON.findIndex(([other]) => other === parentName);
    origins.push(position.map((value, axis) => value + (origins[parent]?.[axis] ?? 0)));
    return { name: `ValveBiped.Bip01_${name}`, parent, position };
  });
  const markers: NonNullable<ModelFixture['vertices']> = origins.flatMap((origin, bone) =>
    CORNERS.map((corner) => ({
      position: corner.map((value, axis) => value + (origin[axis] ?? 0)),
      normal: corner,
      influences: [[bone, 1]],
    })),
  );
  // Filler goes after the markers and no triangle uses it, so `bone * 4 + corner` still finds a
  // marker's corner.
  const filler = {
    position: [0, 0, 40],
    influences: [
      [0, 0.5],
      [1, 0.25],
      [2, 0.25],
    ],
  } as const;
  const swing = { frames: 3, chains: [[animatedAxis(LEFT_THIGH, 'rotation', 1, [3, 0, 64, 0])]] };
  return modelFiles({
    path,
    bones,
    vertices: [...markers, ...Array(extraVertices).fill(filler)],
    meshes: [
      { groups: [[{ indices: origins.flatMap((_, bone) => FACES.map((corner) => bone * 4 + corner)) }]] },
    ],
    animations: ['@idle', '@walk', '@run'].map((name) => ({ name, ...swing })),
  });
}
