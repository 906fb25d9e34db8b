// Writes animations into an MDL fixture.
import type { ByteWriter } from './byteWriter.ts';

export interface BoneRecord {
  readonly bone: number;
  readonly flags?: number;
  /** 16-bit words. */
  readonly data?: readonly number[];
}

export interface AnimationFixture {
  readonly name: string;
  readonly fps?: number;
  readonly frames?: number;
  readonly flags?: number;
  /** Non-zero for data in an external file. */
  readonly block?: number;
  readonly sectionFrames?: number;
  /** One chain of bone records, or one per section. By default, bone 0 keeps its bind pose. */
  readonly chains?: readonly (readonly BoneRecord[])[];
}

/** A record that animates one axis of a bone. A run is its number of frames followed by its stored values. */
export function animatedAxis(
  bone: number,
  channel: 'position' | 'rotation',
  axis: 0 | 1 | 2,
  ...runs: (readonly [number, ...number[]])[]
): BoneRecord {
  const offsets = [0, 0, 0].with(axis, 6);
  const values = runs.flatMap(([frames, ...stored]) => [stored.length | (frames << 8), ...stored]);
  return { bone, flags: channel === 'position' ? 4 : 8, data: [...offsets, ...values] };
}

export function writeAnimations(mdl: ByteWriter, animations: readonly AnimationFixture[]): void {
  const table = mdl.reserve(animations.length * 100);
  mdl.i32(180, animations.length, table);
  for (const [i, animation] of animations.entries()) {
    const {
      fps = 30,
      frames = 1,
      flags = 0,
      block = 0,
      sectionFrames = 0,
      chains = [[{ bone: 0 }]],
    } = animation;
    const at = table + i * 100;
    mdl
      .i32(at + 4, mdl.append(animation.name) - at)
      .f32(at + 8, fps)
      .i32(at + 12, flags, frames);
    const sections = mdl.reserve(chains.length * 8);
    mdl.i32(at + 80, sections - at, sectionFrames);
    for (const [section, chain] of chains.entries()) {
      mdl.i32(sectionFrames ? sections + section * 8 : at + 52, block, chain.length && mdl.length - at);
      writeChain(mdl, chain);
    }
  }
}

function writeChain(mdl: ByteWriter, chain: readonly BoneRecord[]): void {
  for (const [i, { bone, flags = 0, data = [] }] of chain.entries()) {
    const size = 4 + data.length * 2;
    const at = mdl.reserve(size);
    mdl.u8(at, bone, flags).i16(at + 2, i < chain.length - 1 ? size : 0, ...data);
  }
}
