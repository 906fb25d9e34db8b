import { describe, expect, it } from 'vitest';
import { ChatRegistry } from '../registry/chatRegistry.ts';
import type { ArgumentSettings } from '../registry/messageArguments.ts';
import { parseArgs, usage } from './argumentValues.ts';
import { parseChatInput } from './typedLine.ts';

it.each([
  ['  hello  ', { kind: 'text', text: 'hello' }],
  ['//hello', { kind: 'text', text: '/hello' }],
  ['//', { kind: 'text', text: '/' }],
  [undefined, { kind: 'text', text: '' }],
  ['/', { kind: 'command', name: '', rest: '' }],
  ['/ x', { kind: 'command', name: '', rest: 'x' }],
  ['/HELP', { kind: 'command', name: 'help', rest: '' }],
  ['/say  one\ntwo', { kind: 'command', name: 'say', rest: 'one\ntwo' }],
])('parses %j', (line, input) => {
  expect(parseChatInput(line)).toEqual(input);
});

describe('command arguments', () => {
  const resolveEntity = (id: string): unknown => (id === 'car:7' ? 'the car' : undefined);
  const read = (rest: string, ...args: ArgumentSettings[]): unknown => {
    const type = new ChatRegistry().defineType('x', { args, command: 'x' });
    const parsed = parseArgs(type, rest, { resolveEntity });
    return parsed.ok ? parsed.args : parsed.error;
  };
  const text = { name: 'note', type: 'text' } as const;
  const count = { name: 'count', type: 'integer', min: 1, label: 'Count' } as const;
  const optional = { ...text, required: false };
  const flag = { name: 'on', type: 'boolean' } as const;
  const side = { name: 'side', type: 'choice', choices: ['North', 'South'] } as const;
  const place = { name: 'at', type: 'position' } as const;
  const who = { name: 'who', type: 'entity' } as const;

  it.each<[string, ArgumentSettings[], unknown]>([
    ['hello   "big world"', [text], { note: 'hello big world' }],
    ['say "it', [text], { note: 'say "it' }],
    ['', [text], 'note is required'],
    ['"  "', [text], 'note: enter some text'],
    ['3 extra words', [count, optional], { count: 3, note: 'extra words' }],
    ['3', [count, optional], { count: 3 }],
    ['2.5', [count], 'Count: enter a whole number'],
    ['0', [count], 'Count: at least 1'],
    ['0x10', [count], 'Count: enter a number'],
    ['1e999', [count], 'Count: enter a number'],
    ['3 4 "5 6"', [count], 'Too many values: 4 5 6'],
    ['"" 3', [{ ...flag, required: false }, count], { count: 3 }],
    ['ON', [flag], { on: true }],
    ['maybe', [flag], 'on: yes or no'],
    ['constructor', [flag], 'on: yes or no'],
    ['north', [side], { side: 'North' }],
    ['west', [side], 'side: one of North, South'],
    ['10,0,-4', [place], { at: { x: 10, y: 0, z: -4 } }],
    ['10,0', [place], 'at: a position like 10,0,-4'],
    ['2000000,0,0', [place], 'at: a position like 10,0,-4'],
    ['car:7', [who], { who: 'the car' }],
    ['"car 7"', [who], 'who: not a valid name or ID'],
    ['car:8', [who], 'who: no one called "car:8" here'],
  ])('%j', (rest, args, expected) => {
    expect(read(rest, ...args)).toEqual(expected);
  });

  it('are listed in the usage string', () => {
    const registry = new ChatRegistry();
    const args = [{ name: 'where', type: 'position' }, optional] as const;
    expect(usage(registry.defineType('a', { command: 'report', args }))).toBe('/report <where> [note]');
    expect(usage(registry.defineType('b', { label: 'Wave', args }))).toBe('Wave');
  });
});
