interface TextNode {
  readonly text: string;
}
export interface ElementNode {
  readonly tag: 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6' | 'p' | 'ul' | 'ol' | 'li' | InlineTag;
  readonly children: readonly DescriptionNode[];
  /** Links only. */
  readonly href?: string;
  /** Images only. */
  readonly src?: string;
  readonly alt?: string;
}
type InlineTag = 'strong' | 'em' | 'code' | 'a' | 'img';
export type DescriptionNode = TextNode | ElementNode;

/** Returns the URL for a link or image target, or undefined to keep only its text. */
type ResolveTarget = (target: string) => string | undefined;

interface Match {
  readonly node: DescriptionNode;
  /** Index just after the match. */
  readonly end: number;
}

/** Parses images, links, strong, emphasis and code spans in one pass, without backtracking. */
export function parseInline(text: string, resolve: ResolveTarget): DescriptionNode[] {
  if (!/[[*`]/.test(text)) return text === '' ? [] : [{ text }];
  const nextBracket = memoizedIndexOf(text, ']');
  const nextParenthesis = memoizedIndexOf(text, ')');
  const nextStar = memoizedIndexOf(text, '*');
  const nextTick = memoizedIndexOf(text, '`');

  function matchAt(at: number): Match | undefined {
    switch (text[at]) {
      case '!':
        return text[at + 1] === '[' ? image(at + 2) : undefined;
      case '[':
        return link(at + 1);
      case '*':
        return text[at + 1] === '*' ? strong(at + 2) : span('em', at + 1, nextStar(at + 2));
      case '`':
        return text[at + 1] === '`' ? undefined : span('code', at + 1, nextTick(at + 2));
    }
    return undefined;
  }

  /** Parses "label](target)" from the start of the label. */
  function labelled(start: number) {
    const close = nextBracket(start);
    if (close === NOT_FOUND || text[close + 1] !== '(' || text[close + 2] === ')') return undefined;
    const end = nextParenthesis(close + 2);
    if (end === NOT_FOUND) return undefined;
    return { label: text.slice(start, close), url: resolve(text.slice(close + 2, end)), end: end + 1 };
  }

  function image(start: number): Match | undefined {
    const found = labelled(start);
    if (!found) return undefined;
    const { label, url, end } = found;
    return { node: url ? { tag: 'img', src: url, alt: label, children: [] } : { text: label }, end };
  }

  function link(start: number): Match | undefined {
    const found = text[start] === ']' ? undefined : labelled(start);
    if (!found) return undefined;
    const { label, url, end } = found;
    return {
      node: url ? { tag: 'a', href: url, children: [{ text: label }] } : { text: label },
      end,
    };
  }

  function strong(start: number): Match | undefined {
    const end = nextStar(start);
    const match =
      end > start && end !== NOT_FOUND && text[end + 1] === '*' ? span('strong', start, end) : undefined;
    return match && { ...match, end: end + 2 };
  }

  function span(tag: InlineTag, start: number, end: number): Match | undefined {
    if (end === NOT_FOUND) return undefined;
    return { node: { tag, children: parseInline(text.slice(start, end), resolve) }, end: end + 1 };
  }

  const nodes: DescriptionNode[] = [];
  let plainFrom = 0;
  for (let at = 0; at < text.length; ) {
    const match = matchAt(at);
    if (match) {
      if (at > plainFrom) nodes.push({ text: text.slice(plainFrom, at) });
      nodes.push(match.node);
      plainFrom = match.end;
    }
    at = match?.end ?? at + 1;
  }
  if (plainFrom < text.length) nodes.push({ text: text.slice(plainFrom) });
  return nodes;
}

const NOT_FOUND = Number.POSITIVE_INFINITY;

/**
 * A memoized `indexOf` for non-decreasing start positions, which keeps parsing linear on text full of unclosed
 * delimiters.
 */
function memoizedIndexOf(text: string, character: string): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) {
      const at = text.indexOf(character, from);
      found = at < 0 ? NOT_FOUND : at;
    }
    return found;
  };
}
