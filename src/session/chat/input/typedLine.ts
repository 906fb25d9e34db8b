// Parses a typed chat line into plain text or a slash command.

export type ChatInput =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'command'; readonly name: string; readonly rest: string };

export function parseChatInput(line: unknown): ChatInput {
  const text = typeof line === 'string' ? line.trim() : '';
  // "//" escapes a leading slash.
  if (text.startsWith('//')) return { kind: 'text', text: text.slice(1) };
  const [, name, rest] = /^\/(\S*)\s*(.*)$/s.exec(text) ?? [];
  if (name === undefined || rest === undefined) return { kind: 'text', text };
  return { kind: 'command', name: name.toLowerCase(), rest };
}

/** Splits on whitespace. Double quotes group words; an unmatched quote is a literal character. */
export const tokenize = (text: string): string[] =>
  Array.from(text.matchAll(/"([^"]*)"|\S+/g), ([token, inQuotes]) => inQuotes ?? token);
