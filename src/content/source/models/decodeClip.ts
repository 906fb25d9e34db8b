// Samples one animation of an MDL file into tracks for the imported model's skeleton.
import { assert, isWithin } from '#core/checks.ts';
import type { SourceReader } from '../sourceReader.ts';
import { type BonePose, readBoneFrame } from './boneFrame.ts';
import type { SourceBone, SourceModelData } from './modelData.ts';

/** One position (3 floats, in inches) and one quaternion (4 floats) per sample, relative to the parent. */
export interface BoneTrack {
  readonly bone: number;
  readonly positions: Float32Array;
  readonly rotations: Float32Array;
}

export interface SourceClip {
  readonly name: string;
  /** In seconds. */
  readonly times: Float32Array;
  readonly tracks: readonly BoneTrack[];
}

export interface AnimationEntry {
  readonly name: string;
  /** The file that stores the animation: the imported model or one of its libraries. */
  readonly source: SourceModelData;
  /** The offset of the animation's description. */
  readonly record: number;
}

const ADDITIVE = 0x04;
/** The data is stored frame by frame, not as a chain of bone records. */
const FRAME_BASED = 0x40;
/** The bone index of a placeholder record. */
const NO_BONE = 255;
const SAMPLES_PER_SECOND = 30;
const MAX_SAMPLES = 900;
/** What a pose costs, in the time of passing one run of compressed values. */
const STEPS_PER_POSE = 10;

/**
 * Returns the clip and how many bone poses were decoded for it, which is at most `poseBudget`. `spend` is charged for
 * the work, whether the clip decodes or not.
 */
export function decodeClip(
  { name, source, record }: AnimationEntry,
  target: readonly SourceBone[],
  poseBudget: number,
  spend: (steps: number) => void,
): { clip: SourceClip; poses: number } {
  const mdl = source.reader;
  const { frames, duration, samples } = readTiming(mdl, record);
  assert(
    samples * Math.min(source.bones.length, target.length) <= poseBudget,
    'Animation sample budget reached',
  );

  const byName = new Map(target.map((bone, index) => [bone.originalName.toLowerCase(), { bone, index }]));
  const matches = source.bones.map((bone) => byName.get(bone.originalName.toLowerCase()));
  const tracks = new Map<number, BoneTrack>();
  const intervals = Math.max(1, samples - 1);
  let poses = 0;
  for (let sample = 0; sample < samples; sample++) {
    const { chain, frame } = locateFrame(
      mdl,
      record,
      frames,
      Math.round((sample * (frames - 1)) / intervals),
    );
    const posed = new Set<number>();
    for (const boneRecord of boneChain(mdl, chain, source.bones.length)) {
      spend(STEPS_PER_POSE);
      const index = mdl.u8(boneRecord);
      const [bone, match] = [source.bones[index], matches[index]];
      assert(bone || index === NO_BONE, 'Invalid animation bone reference');
      if (!bone || !match) continue;
      let track = tracks.get(match.index);
      if (!track) {
        spend(samples * STEPS_PER_POSE);
        track = bindPoseTrack(match.index, match.bone, samples);
        tracks.set(match.index, track);
      }
      setSample(track, sample, readBoneFrame(mdl, boneRecord, bone, frame, spend));
      posed.add(match.index);
    }
    poses += posed.size;
  }
  assert(tracks.size > 0, 'No independent bone tracks');
  const times = Float32Array.from({ length: samples }, (_, i) => (i * duration) / intervals);
  return { clip: { name, times, tracks: [...tracks.values()] }, poses };
}

function readTiming(mdl: SourceReader, record: number) {
  const flags = mdl.i32(record + 12);
  assert(!(flags & ADDITIVE), 'Additive animation requires Source blending');
  assert(!(flags & FRAME_BASED), 'Frame-based animation data is not supported yet');
  const [fps, frames] = [mdl.f32(record + 8), mdl.i32(record + 16)];
  const duration = (frames - 1) / fps;
  assert(
    isWithin(frames, 1, 18_000) &&
      fps > 0 &&
      fps <= 240 &&
      mdl.i32(record + 84) >= 0 &&
      Number.isFinite(Math.fround(duration)),
    'Invalid animation duration',
  );
  const samples = Math.min(frames, Math.ceil(((frames - 1) * SAMPLES_PER_SECOND) / fps) + 1);
  assert(samples <= MAX_SAMPLES, 'Animation exceeds the 30-second import limit');
  return { frames, duration, samples };
}

/** Long animations are cut into sections. Returns the bone chain that holds a frame, and the frame within it. */
function locateFrame(mdl: SourceReader, record: number, frames: number, frame: number) {
  const sectionFrames = mdl.i32(record + 84);
  let location = record + 52;
  let local = frame;
  if (sectionFrames > 0) {
    // The last frame has a section of its own.
    const isLast = frames > sectionFrames && frame === frames - 1;
    const section = isLast ? Math.floor(frames / sectionFrames) + 1 : Math.floor(frame / sectionFrames);
    local = isLast ? 0 : frame - section * sectionFrames;
    location = record + mdl.i32(record + 80) + section * 8;
  }
  assert(mdl.i32(location) === 0, 'External ANI animation blocks are not supported yet');
  const offset = mdl.i32(location + 4);
  return { chain: offset === 0 ? undefined : record + offset, frame: local };
}

/** Yields the offsets of a linked list of bone records. */
function* boneChain(mdl: SourceReader, first: number | undefined, boneCount: number): Generator<number> {
  for (let record = first, n = 0; record !== undefined; n++) {
    yield record;
    const next = mdl.i16(record + 2);
    assert(next === 0 || (next >= 4 && n < boneCount), 'Invalid animation bone chain');
    record = next === 0 ? undefined : record + next;
  }
}

function bindPoseTrack(bone: number, bind: SourceBone, samples: number): BoneTrack {
  const track = { bone, positions: new Float32Array(samples * 3), rotations: new Float32Array(samples * 4) };
  const pose = { position: bind.position, rotation: bind.quaternion };
  for (let sample = 0; sample < samples; sample++) setSample(track, sample, pose);
  return track;
}

function setSample(track: BoneTrack, sample: number, pose: BonePose): void {
  track.positions.set(pose.position, sample * 3);
  track.rotations.set(pose.rotation, sample * 4);
}
