import { describe, expect, it } from 'vitest';
import { COMMUNICATION_DEFAULTS, communicationSettings } from './communicationSettings.ts';
import { ChannelSelection, cycleChannel } from './input/channelSelection.ts';
import { arrowCyclesText, wheelOwner } from './input/wheelOwner.ts';

const channels = ['a', 'b', 'c'].map((id) => ({ id, label: id.toUpperCase() }));

describe('settings', () => {
  it('let later sources override earlier ones', () => {
    expect(communicationSettings(undefined)).toEqual(COMMUNICATION_DEFAULTS);
    const sources = [
      { textDefault: 'law.Police_1', radioAccess: 'carried' },
      { radioAccess: 'always' },
    ] as const;
    expect(communicationSettings(...sources)).toEqual({ textDefault: 'law.Police_1', radioAccess: 'always' });
  });

  it.each([
    [{ textDefault: 'Public' }, 'communication.textDefault must be "public", "proximity" or a channel ID'],
    [{ textDefault: '1st' }, 'communication.textDefault'],
    [{ radioAccess: 'sometimes' }, 'communication.radioAccess must be "equipped", "carried" or "always"'],
  ])('refuse %j', (source, message) => {
    expect(() => communicationSettings(source as never, {})).toThrow(message);
  });
});

describe('channel selection', () => {
  it.each([
    ['c', 1, 'a'],
    ['a', -1, 'c'],
    ['a', 5, 'b'],
    ['b', 0, 'b'],
    ['gone', -1, 'a'],
  ])('from %s by %i is %s', (current, delta, next) => {
    expect(cycleChannel(channels, current, delta)).toBe(next);
  });

  it('is the chosen one as long as it is there', () => {
    const selection = new ChannelSelection({ textDefault: 'b' });
    expect(selection.resolve('text', channels)).toEqual({ id: 'b', label: 'B', reason: '' });
    expect(selection.cycle('text', channels, 1)).toBe('c');
    const fewer = channels.slice(0, 2);
    expect(selection.resolve('text', fewer).reason).toBe('c is no longer available; using B');
    expect(selection.resolve('text', channels).id).toBe('c');
    expect(selection.resolve('voice', channels)).toEqual({ id: 'a', label: 'A', reason: '' });
    expect(selection.resolve('voice', [])).toEqual({
      id: undefined,
      label: '',
      reason: 'No radio channel is available',
    });
    expect(selection.cycle('voice', [], 1)).toBeUndefined();
    expect(() => selection.choose('constructor' as never, 'a')).toThrow(
      'Channel medium is "text" or "voice"',
    );
    selection.reset();
    expect(selection.resolve('text', channels).id).toBe('b');
  });
});

it('routes the wheel and the arrow keys by focus and hover', () => {
  const all = { overHistory: true, textFocused: true, radio: true };
  expect(wheelOwner(all)).toBe('history');
  expect(wheelOwner({ ...all, overHistory: false })).toBe('text');
  expect([wheelOwner({ radio: true }), wheelOwner({})]).toEqual(['radio', 'equipment']);
  expect([arrowCyclesText(), arrowCyclesText(''), arrowCyclesText('x')]).toEqual([true, true, false]);
});
