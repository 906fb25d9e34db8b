export interface TextNode {
  readonly text: string;
}
export interface ElementNode {
  readonly tag: 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6' | 'p' | 'ul' | 'ol' | 'li' | InlineTag;
  readonly children: readonly DescriptionNode[];
  /** Of a link. */
  readonly href?: string;
  /** Of an image. */
  readonly src?: string;
  readonly alt?: string;
}
type InlineTag = 'strong' | 'em' | 'code' | 'a' | 'img';
export type DescriptionNode = TextNode | ElementNode;

/** The address that a link or an image may use, or none: then only its text remains. */
export type ResolveTarget = (target: string) => string | undefined;

interface Match {
  readonly node: DescriptionNode;
  /** Where the text goes on. */
  readonly end: number;
}

/** Reads images, links, strong, emphasised and code text, from left to right and without looking back. */
export function parseInline(text: string, resolve: ResolveTarget): DescriptionNode[] {
  if (!/[[*`]/.test(text)) return text === '' ? [] : [{ text }];
  const nextBracket = finder(text, ']');
  const nextParenthesis = finder(text, ')');
  const nextStar = finder(text, '*');
  const nextTick = finder(text, '`');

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

  /** "label](target)" from where the label starts. */
  function labelled(start: number) {
    const close = nextBracket(start);
    if (close === NOWHERE || text[close + 1] !== '(' || text[close + 2] === ')') return undefined;
    const end = nextParenthesis(close + 2);
    if (end === NOWHERE) return undefined;
    return { label: text.slice(start, close), address: resolve(text.slice(close + 2, end)), end: end + 1 };
  }

  function image(start: number): Match | undefined {
    const found = labelled(start);
    if (!found) return undefined;
    const { label, address, end } = found;
    return { node: address ? { tag: 'img', src: address, alt: label, children: [] } : { text: label }, end };
  }

  function link(start: number): Match | undefined {
    const found = text[start] === ']' ? undefined : labelled(start);
    if (!found) return undefined;
    const { label, address, end } = found;
    return {
      node: address ? { tag: 'a', href: address, children: [{ text: label }] } : { text: label },
      end,
    };
  }

  function strong(start: number): Match | undefined {
    const end = nextStar(start);
    const match =
      end > start && end !== NOWHERE && text[end + 1] === '*' ? span('strong', start, end) : undefined;
    return match && { ...match, end: end + 2 };
  }

  function span(tag: InlineTag, start: number, end: number): Match | undefined {
    if (end === NOWHERE) return undefined;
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

const NOWHERE = Number.POSITIVE_INFINITY;

/**
 * Finds where a character stands next. It is asked from left to right and remembers its last answer, so that a
 * text full of opening marks is searched once and not once for each of them.
 */
function finder(text: string, character: string): (from: number) => number {
  let found = -1;
  return (from) => {
    if (found < from) {
      const at = text.indexOf(character, from);
      found = at < 0 ? NOWHERE : at;
    }
    return found;
  };
}
