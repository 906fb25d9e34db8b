import { reasonOf } from '#core/reasonOf.ts';

/** What the codes of the operating system mean to the person who chose the file. */
const SENTENCES: Readonly<Record<string, string>> = {
  EACCES: 'You have no permission for this file or folder.',
  EPERM: 'You have no permission for this file or folder.',
  EBUSY: 'Another program is using this file or folder.',
  EROFS: 'This disk is write-protected.',
  ENOSPC: 'The disk is full.',
  ENAMETOOLONG: 'This file name is too long.',
  ENOENT: 'This file or folder does not exist.',
};

/** The message of a failed file operation: our sentence, if there is one, then the platform's message. */
export function fileErrorMessage(error: unknown): string {
  const message = reasonOf(error);
  // An error that comes from a worker thread has kept its message only.
  const code = /^E[A-Z]+(?=: )/.exec(message)?.[0] ?? '';
  return Object.hasOwn(SENTENCES, code) ? `${SENTENCES[code]} ${message}` : message;
}
