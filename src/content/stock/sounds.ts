export interface SoundRow {
  /** Audio file, relative to the content root. */
  readonly file: string;
  /** 0 to 1; defaults to 1. */
  readonly volume?: number;
  /** Distance in metres up to which the volume is full; defaults to 3. */
  readonly refDistance?: number;
  /** Distance in metres beyond which it isn't played; defaults to 100. */
  readonly maxDistance?: number;
}

/** One sample, looped for every walking character. */
interface FootstepRow extends SoundRow {
  readonly walkVolume: number;
  readonly runVolume: number;
  /** Playback rate. */
  readonly walkRate: number;
  readonly runRate: number;
}

interface SoundTable {
  /** Master volume, before the player's own setting. */
  readonly master: number;
  readonly gunshot: SoundRow;
  readonly explosion: SoundRow;
  readonly grunt: SoundRow;
  readonly footsteps: FootstepRow;
}

export type SoundId = Exclude<keyof SoundTable, 'master'>;

/** Packages' guns may name a sound that doesn't exist. */
export const isSound = (id: unknown): id is SoundId =>
  typeof id === 'string' && id !== 'master' && Object.hasOwn(SOUNDS, id);

export const SOUNDS: SoundTable = {
  master: 0.8,
  gunshot: { file: 'assets/sounds/gunfire.wav', volume: 0.5, refDistance: 6, maxDistance: 220 },
  // The gunshot sample at a low playback rate.
  explosion: { file: 'assets/sounds/gunfire.wav', volume: 0.9, refDistance: 18, maxDistance: 600 },
  grunt: { file: 'assets/sounds/grunt.mp3', volume: 0.7, refDistance: 4, maxDistance: 70 },
  footsteps: {
    file: 'assets/sounds/walkrunsound.mp3',
    refDistance: 2,
    maxDistance: 30,
    walkVolume: 0.55,
    runVolume: 0.8,
    walkRate: 0.8,
    runRate: 1.15,
  },
};
