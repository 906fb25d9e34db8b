// What a player means by a typed line: words for others, or a command with its values.

export type ChatInput =
  | { readonly kind: 'text'; readonly text: string }
  | { readonly kind: 'command'; readonly name: string; readonly rest: string };

export function parseChatInput(line: unknown): ChatInput {
  const text = typeof line === 'string' ? line.trim() : '';
  // Two slashes: the text itself begins with one.
  if (text.startsWith('//')) return { kind: 'text', text: text.slice(1) };
  const [, name, rest] = /^\/(\S*)\s*(.*)$/s.exec(text) ?? [];
  if (name === undefined || rest === undefined) return { kind: 'text', text };
  return { kind: 'command', name: name.toLowerCase(), rest };
}

/** The words of a text. Quotes hold several together; a quote without a partner is a character like any other. */
export const tokenize = (text: string): string[] =>
  Array.from(text.matchAll(/"([^"]*)"|\S+/g), ([token, inQuotes]) => inQuotes ?? token);
