import { describe, expect, it } from 'vitest';
import { hudColor, hudImagePath, normalizeHudDocument } from './hudDocument.ts';
import { hudAnchorFractions, hudUnit } from './hudGeometry.ts';

const texts = (count: number, first = 0) =>
  Array.from({ length: count }, (_, index) => ({ id: `t${first + index}`, kind: 'text' }));

/** Nested panels; the innermost is at `depth` and holds the children. */
const nested = (depth: number, children: object[]): object =>
  depth === 0
    ? { id: 'p0', kind: 'panel', children }
    : { id: `p${depth}`, kind: 'panel', children: [nested(depth - 1, children)] };

describe('a HUD document', () => {
  it('gets defaults for missing and invalid fields', () => {
    const document = normalizeHudDocument({
      children: [
        { id: 'a', kind: 'bar' },
        {
          id: 'b',
          kind: 'panel',
          label: '',
          anchor: 'bottom-right',
          x: -5000,
          y: 1.5,
          z: '3',
          width: 3.7,
          height: '200',
          color: '#abcd',
          align: 'middle',
          flow: 'row',
          gap: Number.NaN,
          source: ' addons/Law/Étoile 2.PNG ',
          children: [{ id: 'c', kind: 'text', children: [{}] }],
        },
      ],
    });
    const usual = { anchor: 'top-left', x: 0, y: 0, z: 0, align: 'center', flow: 'free', gap: 6 };
    expect(document).toEqual({
      name: 'HUD',
      children: [
        {
          ...usual,
          id: 'a',
          kind: 'bar',
          label: 'bar',
          width: 160,
          height: 24,
          color: '#ff825d',
          source: '',
          children: [],
        },
        {
          id: 'b',
          kind: 'panel',
          label: '',
          anchor: 'bottom-right',
          x: -1280,
          y: 1.5,
          z: 0,
          width: 12,
          height: 94,
          color: '#abcd',
          align: 'center',
          flow: 'row',
          gap: 6,
          source: 'addons/Law/Étoile 2.PNG',
          children: [
            {
              ...usual,
              id: 'c',
              kind: 'text',
              label: 'text',
              width: 150,
              height: 30,
              color: '#f5f5ef',
              source: '',
              children: [],
            },
          ],
        },
      ],
    });
  });

  it.each([
    [undefined, 'HUD'],
    [0, 'HUD'],
    ['', 'HUD'],
    [7, '7'],
    ['x'.repeat(90), 'x'.repeat(80)],
  ])('named %j is called %j', (name, called) => {
    expect(normalizeHudDocument({ name, children: [] }).name).toBe(called);
  });

  const noTree = 'A HUD needs an element tree.';
  const badId = 'A HUD element has an invalid or duplicate ID.';
  const tooLarge = 'A HUD supports up to 96 elements and 12 levels of panels.';
  it.each([
    ['nothing', undefined, noTree],
    ['children that are no list', { children: {} }, noTree],
    ['the same in a panel', { children: [{ id: 'p', kind: 'panel', children: 'x' }] }, noTree],
    ['an element that is none', { children: [null] }, badId],
    ['no id', { children: [{ id: '', kind: 'text' }] }, badId],
    ['a long id', { children: [{ id: 'x'.repeat(129), kind: 'text' }] }, badId],
    ['an id that is no key', { children: [{ id: '__proto__', kind: 'text' }] }, badId],
    ['an unknown kind', { children: [{ id: 'a', kind: 'video' }] }, badId],
    ['an id twice', { children: [...texts(1), nested(0, texts(1))] }, badId],
    ['a 97th in a panel', { children: [...texts(95), nested(0, [{}])] }, tooLarge],
    ['a 97th element of any kind', { children: [...texts(96), null] }, tooLarge],
    ['panels too deep', { children: [nested(12, texts(1))] }, tooLarge],
  ])('is refused with %s', (_what, document, problem) => {
    expect(() => normalizeHudDocument(document)).toThrow(problem);
  });

  it('may reach the size and depth limits', () => {
    expect(normalizeHudDocument({ children: texts(96) }).children).toHaveLength(96);
    expect(() => normalizeHudDocument({ children: [nested(11, texts(1))] })).not.toThrow();
  });

  it.each(['red', '#12345', '#12', 7])('rejects the colour %j', (color) => {
    expect(hudColor(color, '#000')).toBe('#000');
  });

  it.each([
    'assets/../secret.png',
    'assets//a.png',
    './assets/a.png',
    'assets/a.exe',
    'https://example.org/a.png',
    'assets/a.png?x=1',
    7,
  ])('rejects the image path %j', (path) => {
    expect(hudImagePath(path)).toBe('');
  });

  it('is measured on its surface', () => {
    const surfaces = [
      [1920, 1080],
      [1920, 720],
      [1280, 1024],
      [1080, 1920],
      [0, 0],
    ] as const;
    expect(surfaces.map(([width, height]) => hudUnit(width, height))).toEqual([1.5, 1, 1, 1.5, 0.1]);
    expect(hudAnchorFractions('middle-left')).toEqual([0, 0.5]);
    expect(hudAnchorFractions('bottom-center')).toEqual([0.5, 1]);
  });
});
