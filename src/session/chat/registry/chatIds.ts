// Validation and namespacing of chat registry ids.
import { quoted } from '../message/plainText.ts';

/** Owner of the built-in entries. Its ids are unprefixed; all others are prefixed with their owner's id. */
export const ENGINE = 'engine';

const LOCAL_ID = /^[a-z][a-z0-9-]{0,47}$/;
const FULL_ID = /^[a-z][a-z0-9-]{0,47}(\.[a-z][a-z0-9-]{0,47})*$/;
const COMMAND_WORD = /^[a-z][a-z0-9-]{0,23}$/;

export const isLocalId = (id: unknown): id is string => typeof id === 'string' && LOCAL_ID.test(id);

export function checkOwner(owner: unknown): asserts owner is string {
  if (typeof owner !== 'string' || !FULL_ID.test(owner)) {
    throw new Error(`Chat owner ${quoted(owner)} must be a package ID`);
  }
}

/** Returns the fully qualified id of an owner's entry. */
export function qualify(id: unknown, owner: string): string {
  if (typeof id === 'string' && id.includes('.') && FULL_ID.test(id)) {
    if (owner === ENGINE || id.startsWith(`${owner}.`)) return id;
    throw new Error(`${quoted(id)} is outside ${owner}'s namespace`);
  }
  if (!isLocalId(id)) {
    throw new Error(`Chat ID ${quoted(id)} must be short lowercase letters, digits or dashes`);
  }
  return owner === ENGINE ? id : `${owner}.${id}`;
}

/** Validates and normalises a slash command name. */
export function commandWord(command: unknown): string {
  const word = typeof command === 'string' ? command.replace(/^\//, '').toLowerCase() : '';
  if (COMMAND_WORD.test(word)) return word;
  throw new Error(`Command ${quoted(command)} must look like /word`);
}
