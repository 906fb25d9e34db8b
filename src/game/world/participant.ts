import type { Character } from '#simulation/characters/character.ts';
import type { Controller } from './controller.ts';

export interface ParticipantInfo {
  readonly name?: unknown;
  /** At this machine. */
  readonly local?: boolean;
  /** What they would like: a side, a class, a model. Modes decide what they get. */
  readonly prefs?: Readonly<Record<string, unknown>>;
}

const LONGEST_NAME = 24;

/** Somebody who takes part in a session. They outlive rounds and bodies, and are known by being themselves. */
export class Participant {
  /** Never that of somebody else, as long as the world exists. */
  readonly id: number;
  /** As everybody sees it. */
  readonly name: string;
  readonly local: boolean;
  readonly prefs: Readonly<Record<string, unknown>>;
  /** The body that they control now. */
  character: Character | undefined;
  /** What drives that body. */
  controller: Controller | undefined;
  /** What the running mode keeps of them, until the round is cleared. */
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

  /** The side of their body, else the one that the mode has noted. */
  get team(): unknown {
    return this.character ? this.character.team : this.data.team;
  }
}

/** Keys may come from modes and their players, so nothing is inherited. */
export const emptyData = (): Record<string, unknown> => Object.create(null) as Record<string, unknown>;

/** A name that can be shown to everybody, whatever was sent as one. */
export function cleanName(name: unknown): string {
  const text = typeof name === 'string' || typeof name === 'number' ? String(name) : '';
  const clean = text
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must go.
    .replace(/[\u0000-\u001f\u007f-\u009f<>]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, LONGEST_NAME)
    // Half a character that was cut in two.
    .replace(/[\ud800-\udbff]$/, '');
  return clean || 'Player';
}
