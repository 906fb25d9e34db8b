import { describe, expect, test } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { parsePackageDescription } from './parseDescription.ts';
import { type DescriptionNode, parseInline } from './parseInline.ts';

const record = { directory: 'addons', folder: 'my npc' };
/** The tree as readable markup, with text in quotes. */
const show = (nodes: readonly DescriptionNode[]): string =>
  nodes
    .map((node) => {
      if ('text' in node) return `'${node.text}'`;
      const attributes = [node.href, node.src, node.alt].filter((value) => value !== undefined);
      return `${[node.tag, ...attributes].join(' ')}(${show(node.children)})`;
    })
    .join(' ');
const parse = (text: unknown) => show(parsePackageDescription(text, record, 'http://game.test/index.html'));

describe('blocks', () => {
  test.each([
    ['# One\r\n###### Six', "h1('One') h6('Six')"],
    ['####### Seven\n #Two\n#Three', "p('####### Seven  #Two #Three')"],
    ['one\ntwo\n\n \nthree', "p('one two') p('three')"],
    ['1. a\n  2. b\n- c\n* d', "ol(li('a') li('b')) ul(li('c') li('d'))"],
    ['- a\n\n- b\ntext\n- c', "ul(li('a')) ul(li('b')) p('text') ul(li('c'))"],
    ['-a\n1.b\n- ', "p('-a 1.b - ')"],
    ['<script>alert(1)</script>', "p('<script>alert(1)</script>')"],
    ['', ''],
  ])('%j', (text, tree) => expect(parse(text)).toBe(tree));
});

describe('inline text', () => {
  test.each([
    ['a **b** c *d* `e`', "'a ' strong('b') ' c ' em('d') ' ' code('e')"],
    ['**a*b**', "'*' em('a') 'b**'"],
    ['***a***', "'*' strong('a') '*'"],
    ['`**x**` **`y`**', "code(strong('x')) ' ' strong(code('y'))"],
    ['** * `` ` *', "'*' em(' ') ' `' code(' ') ' *'"],
    ['[a](https://Example.com/x?y#z)', "a https://example.com/x?y#z('a')"],
    ['[a](docs/a b.html)', "a http://game.test/addons/my%20npc/docs/a%20b.html('a')"],
    ['![](pic.png)![alt](../pic.png)', "img http://game.test/addons/my%20npc/pic.png () 'alt'"],
    ['[[a](b.md)', "a http://game.test/addons/my%20npc/b.md('[a')"],
    ['[](b.md) [a]() [a] (b) ![a', "'[](b.md) [a]() [a] (b) ![a'"],
  ])('%j', (text, tree) => expect(parse(text)).toBe(`p(${tree})`));

  test.each([
    'http://example.com',
    '//example.com',
    'javascript:alert(1',
    'https://user:secret@example.com',
    'https://',
    'a.png?x',
    'a.png#x',
    '%2e%2e/a.png',
    '/etc/passwd',
    'a/../../b',
    'java\tscript',
    '.',
  ])('a link to %j is only its label', (target) => expect(parse(`[label](${target})`)).toBe("p('label')"));
});

test('the leftmost match wins, as with a single regular expression', () => {
  const pattern = /!\[([^\]]*)\]\([^)]+\)|\[([^\]]+)\]\([^)]+\)|\*\*([^*]+)\*\*|\*([^*]+)\*|`([^`]+)`/g;
  // Every target is rejected here, so images and links reduce to their text.
  const expected = (text: string): DescriptionNode[] => {
    const nodes: DescriptionNode[] = [];
    let from = 0;
    for (const match of text.matchAll(pattern)) {
      if (match.index > from) nodes.push({ text: text.slice(from, match.index) });
      const [, alt, label, strong, em, code] = match;
      const inner = strong ?? em ?? code;
      const tag = strong !== undefined ? 'strong' : em !== undefined ? 'em' : 'code';
      nodes.push(inner === undefined ? { text: alt ?? label ?? '' } : { tag, children: expected(inner) });
      from = match.index + match[0].length;
    }
    return from < text.length ? [...nodes, { text: text.slice(from) }] : nodes;
  };
  const random = mulberry32(1);
  for (let run = 0; run < 5000; run++) {
    const text = Array.from({ length: 14 }, () => '!![[]]()()***``ab'[Math.floor(random() * 17)]).join('');
    expect(
      parseInline(text, () => undefined),
      text,
    ).toEqual(expected(text));
  }
});

test('a description has a maximum length', () => {
  expect(parse('x'.repeat(262_144))).toHaveLength(262_144 + 5);
  for (const text of ['x'.repeat(262_145), undefined, 7]) {
    expect(() => parse(text)).toThrow('Description must be text of at most 256 KiB');
  }
});

// Quadratic rescanning from every delimiter would run into the test's timeout.
test.each(['[', '![', '[a](', '*', '**a', '*a', '`a', '[a]', '#', ' ', '1', '[](', '- \n', '**a*'])(
  'parses a description full of %j',
  (mark) => {
    const text = mark.repeat(262_144 / mark.length);
    expect(parsePackageDescription(text, record, 'http://game.test/').length > 0).toBe(mark !== ' ');
  },
);
