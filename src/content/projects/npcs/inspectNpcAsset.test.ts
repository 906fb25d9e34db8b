/*
 * Checks the measuring, clip guessing and error reporting behind an NPC import, on models built in
 * memory. `humanoid` makes a skinned box with a bone for each joint, and `inspect` runs
 * `inspectNpcAsset` on a fresh one, with clips that have names but no tracks. A fit aims at a
 * height of 1.95, so an expected scale is 1.95 divided by the span of the posed vertices.
 */
import {
  AnimationClip,
  Bone,
  Box3,
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Group,
  InterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  Skeleton,
  SkinnedMesh,
  VectorKeyframeTrack,
} from 'three';
import { expect, it } from 'vitest';
import { HUMANOID_JOINTS } from '#content/characters/humanoidBones.ts';
import { authoredRotation, fitNpcAsset } from './fitNpcAsset.ts';
import { inspectNpcAsset } from './inspectNpcAsset.ts';
import { type NpcEntry, newNpc } from './npcProject.ts';

/** A box from 1 to 5 units above the floor, whose top half follows the head. */
function humanoid() {
  const bones = HUMANOID_JOINTS.map((name) => Object.assign(new Bone(), { name }));
  const geometry = new BoxGeometry(1, 4, 2).translate(0, 3, 0);
  const heights = Array.from({ length: 24 }, (_, i) => geometry.getAttribute('position').getY(i));
  const perVertex = (values: number[][]) => new BufferAttribute(Float32Array.from(values.flat()), 4);
  // Index 4 must stay the head's place in `HUMANOID_JOINTS`, and match the bone returned below.
  // The vertices at 5 are shared equally by bones 0 and 4, so lowering the head by 4 lowers them
  // by 2.
  geometry.setAttribute('skinIndex', perVertex(heights.map(() => [0, 4, 0, 0])));
  geometry.setAttribute(
    'skinWeight',
    perVertex(heights.map((y) => (y > 3 ? [0.5, 0.5, 0, 0] : [1, 0, 0, 0]))),
  );
  const mesh = new SkinnedMesh(geometry);
  const scene = new Group().add(mesh, ...bones);
  mesh.bind(new Skeleton(bones));
  return { scene, head: bones[4] as Bone };
}

const clips = (...names: string[]) => names.map((name) => new AnimationClip(name, 1, []));
const inspect = (fields: Partial<NpcEntry>, ...names: string[]) =>
  inspectNpcAsset(humanoid().scene, clips(...names), { ...newNpc(), ...fields });

it('measures interleaved, quantised and morphed vertices', () => {
  // A vertex takes 4 bytes, and offset 1 skips the 9. Normalised, the heights are 51/255 = 0.2 and
  // 255/255 = 1, a span of 0.8. The absolute morph positions below widen it to 2 at full
  // influence.
  const points = new InterleavedBuffer(Uint8Array.of(9, 0, 51, 0, 9, 0, 255, 0), 4);
  const geometry = new BufferGeometry().setAttribute(
    'position',
    new InterleavedBufferAttribute(points, 3, 1, true),
  );
  geometry.morphAttributes.position = [new BufferAttribute(Float32Array.of(0, 0.2, 0, 0, 2.2, 0), 3)];
  const mesh = new Mesh(geometry);
  expect(fitNpcAsset(mesh).scale).toBeCloseTo(1.95 / 0.8);
  mesh.morphTargetInfluences = [1];
  expect(fitNpcAsset(mesh).scale).toBeCloseTo(1.95 / 2);
});

it('stands a posed and turned model on the floor at the player’s height, whatever its holder does', () => {
  const { scene, head } = humanoid();
  head.position.set(1, 2, 3);
  head.rotation.z = 0.4;
  scene.scale.set(1, 2, 3);
  const angles = { yaw: 30, pitch: -70, roll: 15 };
  const fit = fitNpcAsset(scene, angles);
  const holder = new Group().add(scene);
  holder.scale.setScalar(fit.scale);
  holder.position.y = fit.floorOffset;
  holder.rotation.copy(authoredRotation(angles));
  // Skinning reads the bones' world matrices, so they must be current before the box is taken. The
  // box goes vertex by vertex, because a rotated bounding box would be too large.
  holder.updateMatrixWorld(true);
  const { min, max } = new Box3().setFromObject(holder, true);
  expect([min.y, max.y]).toEqual([expect.closeTo(0, 5), expect.closeTo(1.95, 5)]);
  // The scene now sits in a scaled, turned and raised holder, which must not change the fit.
  expect(fitNpcAsset(scene, angles)).toEqual({
    scale: expect.closeTo(fit.scale, 6),
    floorOffset: expect.closeTo(fit.floorOffset, 6),
  });
});

it('measures with morph targets applied', () => {
  const geometry = new BoxGeometry();
  geometry.morphAttributes.position = [new BoxGeometry(1, 3, 1).getAttribute('position')];
  expect(fitNpcAsset(Object.assign(new Mesh(geometry), { morphTargetInfluences: [0.5] })).scale).toBe(0.975);
});

it('measures in the idle pose, and restores the rest pose', () => {
  const { scene, head } = humanoid();
  // The pose lowers the top from 5 to 3, so the box spans 1 to 3: the scale is 1.95 / 2 = 0.975
  // and the offset -0.975. The head bone at -4 ends at -4 × 0.975 - 0.975 = -4.875.
  const idle = new AnimationClip('Rig|Idle', 1, [new VectorKeyframeTrack('Head.position', [0], [0, -4, 0])]);
  expect(inspectNpcAsset(scene, [idle])).toMatchObject({
    ok: true,
    // The clip moves the head's bone to 5 units below the mesh.
    fit: { scale: 0.975, floorOffset: -0.975, headHeight: -4.875 },
  });
  expect(head.position.y).toBe(0);
});

it('guesses clips from whole words, under the entry’s own choices', () => {
  const { animations, errors } = inspect(
    { behavior: 'soldier', animations: { idle: '', punch: 'gone' } },
    ...['Idle', 'walk01', 'Run_Jump', 'Man_Run', 'Die_01', 'Chair_Sit', 'Sitting', 'Man_SwordSlash'],
  );
  // `walk01` is one word, so it does not match walk. `Run_Jump` and `Man_Run` both have one other
  // word beside run, and the stable sort keeps the earlier. The empty idle hides its guess, and is
  // an error only because a soldier requires idle.
  expect(animations).toEqual({
    idle: '',
    run: 'Run_Jump',
    jump: 'Run_Jump',
    death: 'Die_01',
    sit: 'Sitting',
    punch: 'gone',
    // As the supplied characters call it.
    slash: 'Man_SwordSlash',
  });
  expect(errors).toEqual([
    'Assign a idle animation for this behavior.',
    'Assign a walk animation for this behavior.',
    'The punch animation "gone" is missing.',
  ]);
  const sitting = ['Sit_Chair_Down', 'Sit_Chair_Idle'];
  const pack = ['2H_Idle', 'Idle', 'Walking_A', 'Running', 'air_jump_start', 'air_jump', ...sitting];
  expect(inspect({}, ...pack).animations).toEqual({
    idle: 'Idle',
    walk: 'Walking_A',
    run: 'Running',
    jump: 'air_jump',
    // Seated characters repeat it.
    sit: 'Sit_Chair_Idle',
  });
  const parts = [
    'Jump_Full_Long',
    'Jump_Idle',
    'Jump_Land',
    'Jump_Start',
    'Sitting_Enter',
    'Sitting_Idle_Loop',
  ];
  // Full, long, idle and loop do not count as other words here, so the longer names win with a
  // count of 0. The match is partial because idle also gets a guess, `Jump_Idle`.
  expect(inspect({}, ...parts).animations).toMatchObject({
    jump: 'Jump_Full_Long',
    sit: 'Sitting_Idle_Loop',
  });
});

it('reports problems of the skeleton', () => {
  expect(inspect({})).toMatchObject({
    errors: [],
    warnings: [expect.stringMatching(/^No animations included/)],
  });
  expect(inspect({ bones: { Head: 'Neck' }, animationSource: 'engine' }).errors).toEqual([
    'Choose a distinct skeleton bone for Head.',
    expect.stringMatching(/^Engine default animations require/),
  ]);
});

it('fits up to 300,000 vertices that have a height', () => {
  const cloud = (count: number, top: number) => {
    // Only the first vertex is at `top` and the rest stay at the origin, so `top` is the height.
    const positions = new BufferAttribute(new Float32Array(count * 3).fill(top, 0, 3), 3);
    return inspectNpcAsset(new Mesh(new BufferGeometry().setAttribute('position', positions)));
  };
  expect(cloud(300_000, 1)).toMatchObject({ fit: { scale: 1.95 }, warnings: { length: 2 } });
  // The fit is tried last and its failure is appended, after the errors for the bones that this
  // mesh lacks.
  expect(cloud(300_001, 1).errors.at(-1)).toBe('Character exceeds the 300,000 vertex import limit');
  expect(cloud(3, 0)).toMatchObject({
    fit: null,
    errors: expect.arrayContaining(['The model has no measurable standing height']),
  });
});
