export interface SoundRow {
  /** The recording, from the content root. */
  readonly file: string;
  /** 0 to 1; 1 when absent. */
  readonly volume?: number;
  /** Metres up to which the sound is at its full volume; 3 when absent. */
  readonly refDistance?: number;
  /** Metres beyond which it is not played; 100 when absent. */
  readonly maxDistance?: number;
}

/** One recording, played in a loop for everyone who walks. */
export interface FootstepRow extends SoundRow {
  readonly walkVolume: number;
  readonly runVolume: number;
  /** Of the recording's own speed. */
  readonly walkRate: number;
  readonly runRate: number;
}

export interface SoundTable {
  /** The volume of everything, before the player's own setting. */
  readonly master: number;
  readonly gunshot: SoundRow;
  readonly explosion: SoundRow;
  readonly grunt: SoundRow;
  readonly footsteps: FootstepRow;
}

export type SoundId = Exclude<keyof SoundTable, 'master'>;

export const SOUNDS: SoundTable = {
  master: 0.8,
  gunshot: { file: 'assets/sounds/gunfire.wav', volume: 0.5, refDistance: 6, maxDistance: 220 },
  // The same recording, played slowly.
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
