import { describe, expect, it } from 'vitest';
import { readPath, resolveTree, safeImage } from './uiResolution.ts';
import { type UINode, validateTree } from './uiTree.ts';

const texts = (count: number): UINode[] => Array.from({ length: count }, () => ({ type: 'text' }));
const nested = (depth: number): UINode =>
  depth === 0 ? { type: 'text' } : { type: 'panel', children: [nested(depth - 1)] };

describe('a UI tree', () => {
  it.each([
    ['nothing', undefined, 'Unknown UI component: undefined'],
    ['an unknown type', { type: 'script' }, 'Unknown UI component: script'],
    ['a foreign field', { type: 'text', style: 'x' }, 'Unsupported UI field: style'],
    ['a number for a key', { type: 'text', key: 1 }, 'UI keys must be strings'],
    ['items of a text', { type: 'text', items: 'a' }, 'Only lists accept items/template'],
    ['children of a list', { type: 'list', children: texts(1) }, 'Only panel/layout accept children'],
    ['an event handler', { type: 'text', props: { onclick: 'x' } }, 'Unsupported UI property: onclick'],
    ['no finite number', { type: 'text', props: { gap: Number.NaN } }, 'Unsupported UI property: gap'],
    ['a record', { type: 'text', props: { text: {} } }, 'Unsupported UI property: text'],
    ['a number for a path', { type: 'text', bind: { text: 3 } }, 'Invalid UI binding: text'],
    ['a binding of nothing', { type: 'text', bind: { html: 'a' } }, 'Invalid UI binding: html'],
    ['a number for items', { type: 'list', items: 3 }, 'List items must be a state path'],
    ['children that are no list', { type: 'panel', children: {} }, 'UI children must be an array'],
    ['a list of nothing', { type: 'list', items: 'a' }, 'List needs a template'],
    ['a fault deep inside', { type: 'panel', children: [{ type: 'list', template: {} }] }, 'Unknown UI'],
    ['1001 nodes', { type: 'panel', children: texts(1000) }, 'UI tree exceeds size/depth limit'],
    ['25 levels', nested(25), 'UI tree exceeds size/depth limit'],
  ])('is refused with %s', (_what, tree, problem) => {
    expect(() => validateTree(tree)).toThrow(problem);
  });

  it('is kept as an immutable copy', () => {
    const given = { type: 'panel', children: texts(999) };
    const tree = validateTree(given);
    given.children.length = 0;
    expect(tree.children).toHaveLength(999);
    expect(() => Object.assign(tree.children?.[0] ?? {}, { type: 'image' })).toThrow(TypeError);
    expect(() => validateTree(nested(24))).not.toThrow();
  });

  it('resolves bindings against the state', () => {
    const tree = validateTree({
      type: 'panel',
      children: [
        { type: 'text', props: { text: 'Shop', tone: 'gold' }, bind: { text: 'title' } },
        {
          type: 'list',
          key: 'goods',
          items: 'goods',
          template: {
            type: 'button',
            props: { action: 'buy' },
            bind: { text: 'item.name', value: 'index', alt: 'title', label: 'root.title', src: 'item.icon' },
          },
        },
      ],
    });
    const goods = [
      { name: 'Apple', icon: 'assets/apple.png' },
      { name: 'Pear', icon: 'javascript:alert(1)' },
    ];
    const good = (key: string, text: string, src: string) => ({
      type: 'button',
      key,
      props: { action: 'buy', text, value: Number(key), alt: undefined, label: 'Market', src },
      children: [],
    });
    expect(resolveTree(tree, { title: 'Market', goods })).toEqual({
      type: 'panel',
      key: '0',
      props: {},
      children: [
        { type: 'text', key: '0', props: { text: 'Market', tone: 'gold' }, children: [] },
        {
          type: 'list',
          key: 'goods',
          props: {},
          children: [good('0', 'Apple', 'assets/apple.png'), good('1', 'Pear', '')],
        },
      ],
    });
    const [title, list] = resolveTree(tree).children;
    expect([title?.props.text, list?.children]).toEqual([undefined, []]);
    expect(() => resolveTree(tree, { goods: 3 })).toThrow('UI list state must be an array');
  });

  it('limits the number of resolved nodes', () => {
    const tree = validateTree({ type: 'list', items: 'all', template: { type: 'text' } });
    expect(resolveTree(tree, { all: Array(1999).fill(0) }).children).toHaveLength(1999);
    expect(() => resolveTree(tree, { all: Array(2000).fill(0) })).toThrow('Resolved UI exceeds node limit');
  });

  it.each([
    ['list.0.name', 'a'],
    ['list.length', 1],
    ['text.length', 2],
    ['list.constructor', undefined],
    ['list.push', undefined],
    ['none.at.all', undefined],
    ['nothing', null],
    ['nothing.more', undefined],
    [7, undefined],
  ])('reads %j', (path, value) => {
    expect(readPath({ list: [{ name: 'a' }], text: 'hi', nothing: null }, path)).toBe(value);
  });

  it.each([
    ['https://example.org/a.png', true],
    ['HTTP://example.org/a.png', true],
    ['/assets/a.png', true],
    ['../a.png', true],
    ['assets/a.png', true],
    ['data:image/png;base64,AAAA', true],
    ['data:image/svg+xml;base64,AAAA', false],
    ['//example.org/a.png', false],
    ['/\\example.org/a.png', false],
    ['/\t/example.org/a.png', false],
    ['assets/a b.png', false],
    ['javascript:alert(1)', false],
    ['file:///etc/passwd', false],
    [7, false],
  ])('shows the image %j: %j', (src, isSafe) => {
    expect(safeImage(src)).toBe(isSafe ? src : '');
  });
});
