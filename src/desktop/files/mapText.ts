import { assert } from '#core/checks.ts';
import { checkText, MIB, type SizeLimit } from './sizeLimit.ts';

export const MAP_LIMIT: SizeLimit = { bytes: 64 * MIB, message: 'Map exceeds the Studio 64 MiB limit' };

/** Returns the text if it is a valid map document. */
export async function validate(text: unknown): Promise<string> {
  checkText(text, MAP_LIMIT);
  // Loaded on first use, which keeps the shell's start-up short.
  const { parseDocument } = await import('#content/documents/documentText.ts');
  assert(
    parseDocument(text).kind === 'map',
    'Open a map (.zbm); setup and bundle editing is not available yet',
  );
  return text;
}
