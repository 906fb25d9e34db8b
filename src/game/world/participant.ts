import type { ScriptData } from '#core/scriptValue.ts';
import { caselessText, visibleText } from '#core/visibleText.ts';
import { truncateText } from '#session/chat/message/plainText.ts';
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
  /** The sanitized display name. Players who come back may have changed it, and their preferences. */
  name: string;
  readonly local: boolean;
  prefs: Readonly<Record<string, unknown>>;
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
export const emptyData = (): ScriptData => Object.create(null) as ScriptData;

/** Sanitizes untrusted input into a display name. */
export function cleanName(name: unknown): string {
  const text = typeof name === 'string' || typeof name === 'number' ? String(name) : '';
  const line = visibleText(text).replace(/[<>]/g, '').replace(/\s+/g, ' ').trim();
  return truncateText(line, MAX_NAME_LENGTH) || 'Player';
}

/** Numbers a name that another has already: "Ann (2)". */
export function uniqueName(name: string, others: readonly string[]): string {
  const taken = new Set(others.map(caselessText));
  let unique = name;
  for (let number = 2; taken.has(caselessText(unique)); number++) {
    const suffix = ` (${number})`;
    unique = truncateText(name, MAX_NAME_LENGTH - suffix.length).trimEnd() + suffix;
  }
  return unique;
}
