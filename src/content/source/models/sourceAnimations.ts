// Chooses which animations of a model and its libraries become clips, locomotion first.
import { workLimit } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { SourceFiles } from '../sourceGma.ts';
import { animationLibraries } from './animationLibraries.ts';
import { type AnimationEntry, decodeClip, type SourceClip } from './decodeClip.ts';
import { headerTable, recordString, type SourceModelData } from './modelData.ts';

export interface AnimationOptions {
  /** 1 to 128; 64 by default. */
  readonly maxClips?: number;
}

export interface SkippedAnimation {
  readonly name: string;
  readonly reason: string;
}

const DEFAULT_MAX_CLIPS = 64;
const MAX_POSES = 1_000_000;
/** Records can share their data, so a small file could ask for hours of work. `MAX_POSES` poses need a fifth of this. */
const MAX_STEPS = 100_000_000;
/** Single poses that the model compiler needs; they are neither imported nor reported. */
const REFERENCE_POSE = /^(reference|ragdoll)/i;

/** From the most wanted to the least. A name takes the first rank that it matches. */
const PRIORITIES: readonly { readonly match: RegExp; readonly unless?: RegExp }[] = [
  { match: /^(rifle_idle|idle|idle_all|a_stand_rifle_idle)$/i },
  { match: /^(walk|walk_all|a_walk_n)$/i },
  { match: /^(run|run_all|a_run_n|sprint)$/i },
  { match: /death|die/i },
  { match: /jump/i },
  { match: /idle/i, unless: /crouch|swim|aim|layer/i },
  { match: /walk/i, unless: /crouch|cwalk|back|left|right/i },
  { match: /run|sprint/i, unless: /crouch|back|left|right/i },
];

function animationPriority(name: string): number {
  const rank = PRIORITIES.findIndex(({ match, unless }) => match.test(name) && !unless?.test(name));
  return rank < 0 ? PRIORITIES.length : rank;
}

/** A clip that fails to decode is listed in `skipped` and leaves the others untouched. */
export function sourceAnimations(
  files: SourceFiles,
  path: string,
  target: SourceModelData,
  { maxClips = DEFAULT_MAX_CLIPS }: AnimationOptions = {},
): { clips: SourceClip[]; warnings: string[]; skipped: SkippedAnimation[] } {
  const limit = Number.isNaN(maxClips) ? DEFAULT_MAX_CLIPS : clamp(Math.floor(maxClips), 1, 128);
  const libraries = animationLibraries(files, path, target).flatMap(({ model }) => model ?? []);
  const clips: SourceClip[] = [];
  const skipped: SkippedAnimation[] = [];
  const spend = workLimit(MAX_STEPS, 'Animation sample budget reached');
  let poseBudget = MAX_POSES;

  for (const entry of candidates([target, ...libraries])) {
    if (clips.length >= limit) {
      const reason = `Clip limit: this foundational importer retains up to ${limit} clips, prioritizing locomotion.`;
      skipped.push({ name: entry.name, reason });
      continue;
    }
    try {
      const { clip, poses } = decodeClip(entry, target.bones, poseBudget, spend);
      clips.push(clip);
      poseBudget -= poses;
    } catch (error) {
      skipped.push({ name: entry.name, reason: reasonOf(error) });
    }
  }
  const notice = `${skipped.length} source animations were omitted; see animation details. Source blend trees, additive layers and scripted events are not imported.`;
  return { clips, warnings: skipped.length > 0 ? [notice] : [], skipped };
}

/** The first animation of each name, in priority order. */
function candidates(sources: readonly SourceModelData[]): AnimationEntry[] {
  const entries = new Map<string, AnimationEntry & { rank: number }>();
  for (const source of sources) {
    for (const record of headerTable(source.reader, 'animations')) {
      // The model compiler puts "@" before the name of an animation that a sequence declares inline.
      const name = recordString(source.reader, record, 4).replace(/^@/, '');
      if (entries.has(name) || REFERENCE_POSE.test(name)) continue;
      entries.set(name, { name, source, record, rank: animationPriority(name) });
    }
  }
  return [...entries.values()].sort((a, b) => a.rank - b.rank);
}
