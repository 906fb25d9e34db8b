import type { Character } from '#simulation/characterEntity/character.ts';
import type { Controller } from './step/controller.ts';

export interface ParticipantInfo {
  readonly name?: unknown;
  /** Plays on this machine. */
  readonly local?: boolean;
  /** Preferences such as team, class and model. The mode decides whether to honour them. */
  readonly prefs?: Readonly<Record<string, unknown>>;
}

const MAX_NAME_LENGTH = 24;

/** A player in a session. Outlives rounds and characters, and is compared by identity. */
export class Participant {
  /** Unique for the lifetime of the world. */
  readonly id: number;
  /** The sanitized display name. */
  readonly name: string;
  readonly local: boolean;
  readonly prefs: Readonly<Record<string, unknown>>;
  /** The currently controlled character. */
  character: Character | undefined;
  /** That character's controller. */
  controller: Controller | undefined;
  /** The running mode's own data; reset when the round is cleared. */
  data = emptyData();
  /** Milliseconds since the epoch. */
  readonly joinedAt = Date.now();

  constructor(id: number, { name, local = false, prefs = {} }: ParticipantInfo = {}) {
    this.id = id;
    this.name = cleanName(name);
    this.local = local;
    this.prefs = { ...prefs };
  }

  get alive(): boolean {
    return this.character?.alive === true;
  }

  /** The character's team, else the one in the mode's data. */
  get team(): unknown {
    return this.character ? this.character.team : this.data.team;
  }
}

/** A record without a prototype, since keys may come from modes and players. */
export const emptyData = (): Record<string, unknown> => Object.create(null) as Record<string, unknown>;

/** Sanitizes untrusted input into a display name. */
export function cleanName(name: unknown): string {
  const text = typeof name === 'string' || typeof name === 'number' ? String(name) : '';
  const clean = text
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must go.
    .replace(/[\u0000-\u001f\u007f-\u009f<>]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, MAX_NAME_LENGTH)
    // Drop a surrogate pair that the truncation split.
    .replace(/[\ud800-\udbff]$/, '');
  return clean || 'Player';
}
