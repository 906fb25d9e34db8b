import type { PlainValue } from '#core/plainData.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { ContentEnvelope } from './mapDocument.ts';

/** Parses a saved document; throws the JSON parse error or the first validation error. */
export function parseDocument(text: string): ContentEnvelope {
  return validateEnvelope(JSON.parse(text));
}

/** Validates and serializes a document. The output is deterministic. */
export function serializeDocument(document: ContentEnvelope): string {
  return documentText(validateEnvelope(document));
}

/**
 * JSON with two-space indentation and a trailing newline. Number arrays stay on one line, which keeps height and
 * triangle data small and diffs readable.
 */
export function documentText(document: unknown): string {
  const parts: string[] = [];
  write(document as PlainValue, '\n', parts);
  parts.push('\n');
  return parts.join('');
}

function write(value: PlainValue, lineStart: string, parts: string[]): void {
  if (value === null || typeof value !== 'object') {
    parts.push(JSON.stringify(value));
    return;
  }
  const inner = `${lineStart}  `;
  if (Array.isArray(value)) {
    if (value.every((entry) => typeof entry === 'number')) {
      parts.push(JSON.stringify(value));
      return;
    }
    value.forEach((entry, index) => {
      parts.push(index === 0 ? '[' : ',', inner);
      write(entry, inner, parts);
    });
    parts.push(lineStart, ']');
    return;
  }
  const keys = Object.keys(value);
  if (keys.length === 0) {
    parts.push('{}');
    return;
  }
  keys.forEach((key, index) => {
    parts.push(index === 0 ? '{' : ',', inner, JSON.stringify(key), ': ');
    write(value[key] as PlainValue, inner, parts);
  });
  parts.push(lineStart, '}');
}
