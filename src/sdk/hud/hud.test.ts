import { expect, it, test } from 'vitest';
import { createChangeTracker } from './changeTracker.ts';
import { esc, hex } from './markup.ts';
import { keyIndex, keyLabel } from './numberKeys.ts';
import { forget, setHidden, setStyle, setText } from './pageWrites.ts';

test('escapes names and formats colours for markup', () => {
  expect(esc(`<b title="it's">&</b>`)).toBe('&lt;b title=&quot;it&#39;s&quot;&gt;&amp;&lt;/b&gt;');
  expect([esc(undefined), esc(0), hex(255)]).toEqual(['', '0', '#0000ff']);
});

test('maps the number keys to ten list indices', () => {
  expect([0, 8, 9, 10].map(keyLabel)).toEqual(['1', '9', '0', '']);
  expect(['Digit1', 'Digit9', 'Digit0', 'Numpad1'].map(keyIndex)).toEqual([0, 8, 9, -1]);
});

it('skips unchanged DOM writes', () => {
  const element = { textContent: 'old', hidden: false, style: {} as CSSStyleDeclaration };
  expect([setText(element, null), setText(element, ''), setText(undefined, 'x')]).toEqual([
    true,
    false,
    false,
  ]);
  expect([setStyle(element, 'opacity', 0.5), setStyle(element, 'opacity', '0.5')]).toEqual([true, false]);
  expect([setHidden(element, 'yes'), setHidden(element, true)]).toEqual([true, false]);
  expect(element).toEqual({ textContent: '', hidden: true, style: { opacity: '0.5' } });
  element.textContent = 'by somebody else';
  expect(setText(element, '')).toBe(false);
  forget(element);
  expect([setText(element, ''), element.textContent]).toEqual([true, '']);
});

it('detects changes since the last check', () => {
  const changed = createChangeTracker();
  const status = { places: [{ owner: 'north' }] };
  expect([changed('status', status), changed('status', status)]).toEqual([true, false]);
  status.places[0]!.owner = 'south';
  expect([changed('status', status), changed('status', status)]).toEqual([true, false]);
  changed.reset('status');
  expect(changed('status', status)).toBe(true);
});
