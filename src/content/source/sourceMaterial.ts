// Parser for VMT material files: a shader name followed by nested key-value blocks.
import { assert } from '#core/checks.ts';
import { MIB } from './sourceReader.ts';

/** Keys are in lower case. Tables have a null prototype. */
export interface MaterialProperties {
  [key: string]: string | MaterialProperties;
}

export interface SourceMaterial {
  /** In lower case. */
  readonly shader: string;
  readonly properties: MaterialProperties;
}

const MAX_DEPTH = 8;
const UNSAFE_KEYS = ['__proto__', 'constructor', 'prototype'];

export function parseSourceMaterial(text: unknown): SourceMaterial {
  assert(typeof text === 'string' && text.length <= MIB, 'VMT exceeds 1 MiB');
  const tokens = tokenize(text);
  let next = 0;

  function word(): string {
    const token = tokens[next++];
    assert(token !== undefined && token !== '{' && token !== '}', 'Malformed VMT');
    return token.startsWith('"') ? token.slice(1, -1) : token;
  }

  function block(depth: number): MaterialProperties {
    assert(tokens[next++] === '{' && depth <= MAX_DEPTH, 'Malformed/deep VMT');
    const properties: MaterialProperties = Object.create(null);
    while (tokens[next] !== '}') {
      const key = word().toLowerCase();
      assert(!UNSAFE_KEYS.includes(key), 'Unsafe VMT key');
      properties[key] = tokens[next] === '{' ? block(depth + 1) : word();
    }
    next++;
    return properties;
  }

  return { shader: word().toLowerCase(), properties: block(0) };
}

/** Returns braces, bare words and quoted strings (with their quotes), without comments. Runs in linear time. */
function tokenize(text: string): string[] {
  const tokens: string[] = [];
  const pattern = /\/\/.*|[{}"]|[^\s{}"]+/g;
  // Once one quote has no partner, no later one has.
  let quotesClose = true;
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    const [token] = match;
    if (token !== '"') {
      if (!token.startsWith('//')) tokens.push(token);
    } else if (quotesClose) {
      const end = closingQuote(text, match.index);
      quotesClose = end >= 0;
      if (!quotesClose) continue;
      tokens.push(text.slice(match.index, end + 1));
      pattern.lastIndex = end + 1;
    }
  }
  return tokens;
}

function closingQuote(text: string, opening: number): number {
  for (let i = opening + 1; i < text.length; i += text[i] === '\\' ? 2 : 1) {
    if (text[i] === '"') return i;
  }
  return -1;
}
