import { visibleText } from '#core/visibleText.ts';
import type { Participant } from '#game/world/participant.ts';

/** Returns the line with its local time, and always as one line. */
export const logLine = (line: string): string =>
  `${new Date().toLocaleString('sv')} ${visibleText(line.replace(/\s+/g, ' '))}`;

/** Quoted, so that no name reads like a part of the log. */
export const nameInLog = ({ id, name }: Pick<Participant, 'id' | 'name'>): string =>
  `${JSON.stringify(name)} (player ${id})`;
