/*
 * Builds model files in memory, runs `sourceAnimations` on them and checks the clips, names,
 * warnings and skip reasons that come out. `decode` is the path that the tests share: it turns
 * fixtures into one file map, parses the target model from it and imports. `clipOf` and `storedX`
 * narrow that result to one clip and to the x values of its first track. The tests go from
 * choosing and ordering clips, through sampling and record formats, to the work limit and the
 * reasons for which a single clip is left out.
 */
import { expect, it, test } from 'vitest';
import { type AnimationFixture, animatedAxis, type BoneRecord } from '#testing/source/animationData.ts';
import { ANIMATION_SCALE, MODEL_PATH, type ModelFixture, modelFiles } from '#testing/source/modelFiles.ts';
import { modelData } from './modelData.ts';
import { sourceAnimations } from './sourceAnimations.ts';

function decode(model: ModelFixture, { libraries = [] as ModelFixture[], maxClips = 64 } = {}) {
  // Map entries that come later win, so a library fixture needs a path of its own or it would
  // replace the target's files.
  const files = new Map([model, ...libraries].flatMap((fixture) => [...modelFiles(fixture)]));
  const target = modelData(files.get(MODEL_PATH) as Uint8Array, MODEL_PATH);
  const result = sourceAnimations(files, MODEL_PATH, target, { maxClips });
  return { ...result, names: result.clips.map((clip) => clip.name) };
}

/**
 * Undefined if the clip was skipped, hence the optional chaining in the tests.
 */
const clipOf = (animation: Omit<AnimationFixture, 'name'>) =>
  decode({ animations: [{ name: 'clip', ...animation }] }).clips[0];
const named = (...names: string[]) => names.map((name) => ({ name }));
/** The stored x values of a clip's first track. */
const storedX = (clip: ReturnType<typeof clipOf>): number[] =>
  [...(clip?.tracks[0]?.positions ?? [])].filter((_, i) => i % 3 === 0).map((x) => x / ANIMATION_SCALE);
/**
 * Compares to within 0.00005, since tracks hold rounded 32-bit floats.
 */
const close = (values: number[]) => values.map((value) => expect.closeTo(value, 4));

// "soldier" ranks with the deaths because it contains "die". "crouch_idle" is excluded from the
// idles, so it shares the last rank with "wave" and keeps its place after it, as the sort is
// stable.
it('orders clips by priority, without "@", repeated names and reference poses', () => {
  const animations = named(
    ...['wave', 'crouch_idle', 'run_fast', 'walk_slow', 'idle_2', 'Jump', 'soldier'],
    ...['@run', 'walk', '@Idle', 'Idle', '@reference', 'ragdoll'],
  );
  const { names, skipped } = decode({ animations });
  expect(names.join(' ')).toBe('Idle walk run soldier Jump idle_2 walk_slow run_fast wave crouch_idle');
  expect(skipped).toEqual([]);

  const limited = decode({ animations }, { maxClips: 3 });
  expect(limited.names).toEqual(['Idle', 'walk', 'run']);
  expect(limited.skipped[0]?.reason).toMatch(/^Clip limit: .* up to 3 clips/);
  // Of the 13 animations, the second "Idle" and the two reference poses vanish silently. Ten
  // candidates remain, and three clips leave seven to report.
  expect(limited.warnings).toEqual([expect.stringMatching(/^7 source animations were omitted/)]);
});

// The columns are fps, stored frames, expected samples and the last sample's time. 61 frames at 60
// fps last one second and give 31 samples, so fast clips are thinned to 30 per second, while 24
// fps keeps its own 25.
test.each([
  [30, 1, 1, 0],
  [24, 25, 25, 1],
  [60, 61, 31, 1],
  [30, 900, 900, 899 / 30],
])('samples %i fps and %i frames %i times', (fps, frames, samples, seconds) => {
  const times = clipOf({ fps, frames })?.times;
  expect([times?.length, times?.at(-1)]).toEqual([samples, Math.fround(seconds)]);
});

// A run begins with the number of frames it covers, and its last value is held for the rest: [4,
// 1, -2] gives 1, -2, -2, -2. At 60 fps only frames 0, 2, 4 and 6 are sampled.
it('expands runs, and picks stored frames', () => {
  const chains = [[animatedAxis(0, 'position', 0, [4, 1, -2], [3, 5, 6, 7])]];
  expect(storedX(clipOf({ frames: 7, chains }))).toEqual([1, -2, -2, -2, 5, 6, 7]);
  expect(storedX(clipOf({ frames: 7, fps: 60, chains }))).toEqual([1, -2, 5, 7]);
});

// Each chain holds two frames, and the first one is empty, which gives the two zeros. The last
// frame, 5, comes from the fifth chain and not from the second value of the third. A 99 in the
// result would mean that the wrong section was read.
it('reads sections, with the bind pose where a section lacks the bone', () => {
  const section = (...values: number[]) => [animatedAxis(0, 'position', 0, [values.length, ...values])];
  const chains = [[], section(3, 4), section(5, 99), section(99), section(6)];
  expect(storedX(clipOf({ frames: 6, sectionFrames: 2, chains }))).toEqual([0, 0, 3, 4, 5, 6]);
});

/**
 * The w that gives x, y and z of 0.5, -0.5 and 0.25 unit length. Compressed rotations store only
 * its sign: the top bit of the third word is set in the 48-bit row, so w is negative there.
 */
const W = Math.sqrt(1 - 0.25 - 0.25 - 0.0625);
// In the last row, the offsets count bytes from the start of their own group of three. Both 12s
// lead to the run with 201, and the 10 leads to the run with -128. A zero offset leaves the axis
// at its bind value. Position values are added to the bind pose, so z falls from 10 to 9.
test.each<[string, Omit<BoneRecord, 'bone'>, number[], number[]]>([
  ['no flags', {}, [0, 0, 10], [0, 0, 0, 1]],
  [
    'a 48-bit rotation and half floats',
    { flags: 3, data: [49_152, 16_384, 0x8000 | 20_480, 0x3c00, 0xc100, 0x0200] },
    [1, -2.5, 2 ** -15],
    [0.5, -0.5, 0.25, -W],
  ],
  [
    'a 64-bit rotation and half floats',
    { flags: 33, data: [0, 0x0018, 0x0100, 0x5000, 0x4000, 0, 0] },
    [2, 0, 0],
    [0.5, -0.5, 0.25, W],
  ],
  [
    'animated angles and position',
    { flags: 12, data: [12, 0, 12, 0, 0, 10, 0x0101, 201, 0x0101, -128] },
    [0, 0, 9],
    [0.5, 0.4998, 0.5, 0.5002],
  ],
])('decodes a record with %s', (_, record, position, rotation) => {
  const track = clipOf({ chains: [[{ bone: 1, ...record }, { bone: 255 }]] })?.tracks[0];
  expect([...(track?.positions ?? [])]).toEqual(close(position));
  expect([...(track?.rotations ?? [])]).toEqual(close(rotation));
});

// The library's "tail" has no counterpart in the model and gets no track, while "RIG.TIP" matches
// bone 1 despite its case. The library also includes the model itself, so the search must survive
// a cycle.
it("matches a library's bones by name, and prefers the model's own clips", () => {
  const bones = ['tail', 'RIG.TIP'].map((name) => ({ name, parent: -1, position: [7, 0, 0] }));
  const chains = [[{ bone: 0 }, { bone: 1 }]];
  const animations = ['idle', 'walk'].map((name) => ({ name, chains }));
  const library = { path: 'models/shared.mdl', bones, animations, includes: [MODEL_PATH] };
  const { clips } = decode({ animations: named('idle'), includes: ['Shared.mdl'] }, { libraries: [library] });
  const tracks = clips.map((clip) => clip.tracks.map(({ bone, positions }) => [bone, ...positions]));
  expect(tracks).toEqual([[[0, 0, 0, 0]], [[1, 7, 0, 0]]]);
});

// 7000 frames at 240 fps last just over 29 seconds, so the duration limit doesn't catch this clip.
it('gives up on a small file that asks for hours of work', () => {
  const bones = Array.from({ length: 200 }, (_, n) => ({ name: `${n}`, parent: -1 }));
  // Each axis of each record has the same runs, one for each frame. They follow the last record.
  const sharing = bones.map((_, bone) => {
    // A record takes 16 bytes: a 4-byte header and six 16-bit offsets. The distance therefore
    // leads from any record's offsets to the data of the record after the last bone. The position
    // offsets start 6 bytes later, hence the `- 6`.
    const distance = (bones.length - bone) * 16;
    return { bone, flags: 12, data: [...Array(3).fill(distance), ...Array(3).fill(distance - 6)] };
  });
  const runs = { bone: 0, data: Array(7000).fill([0x0101, 1]).flat() };
  const animation = { name: 'idle', fps: 240, frames: 7000, chains: [[...sharing, runs]] };
  expect(decode({ bones, animations: [animation] }).skipped).toEqual([
    { name: 'idle', reason: 'Animation sample budget reached' },
  ]);
});

const chainOf = (...records: BoneRecord[]) => ({ chains: [records] });
// Some rows sit right at an edge: 1 / 1e-44 seconds is more than a 32-bit float can hold, 0x7c00
// is infinity as a half float, and [1, 5, 6] stores two values for a single frame.
test.each<[string, Omit<AnimationFixture, 'name'>]>([
  ['Additive animation requires Source blending', { flags: 4 }],
  ['Frame-based animation data is not supported yet', { flags: 0x40 }],
  ['Invalid animation duration', { fps: 0 }],
  ['Invalid animation duration', { fps: 1e-44, frames: 2 }],
  ['Animation exceeds the 30-second import limit', { frames: 901 }],
  ['External ANI animation blocks are not supported yet', { block: 1 }],
  ['No independent bone tracks', chainOf({ bone: 255 })],
  ['Invalid animation bone reference', chainOf({ bone: 2 })],
  ['Invalid animation bone chain', chainOf({ bone: 0 }, { bone: 0 }, { bone: 0 }, { bone: 0 })],
  ['Additive bone animation requires Source blending', chainOf({ bone: 0, flags: 16 })],
  ['Unsupported animation compression flags', chainOf({ bone: 0, flags: 64 })],
  ['Invalid compressed animation position', chainOf({ bone: 0, flags: 1, data: [0x7c00, 0, 0] })],
  ['Invalid compressed animation channel', chainOf({ bone: 0, flags: 4, data: [-2, 0, 0] })],
  ['Invalid animation run length', chainOf(animatedAxis(0, 'position', 0, [1, 5, 6]))],
])('skips only the clip: %s', (reason, animation) => {
  // "walk" follows the broken clip, which shows that a failure doesn't stop the loop.
  const { names, skipped } = decode({ animations: [{ name: 'idle', ...animation }, { name: 'walk' }] });
  expect({ names, skipped }).toEqual({ names: ['walk'], skipped: [{ name: 'idle', reason }] });
});
