// The rule that keeps the program a house: a file uses its own floor and the floors below it, never one
// above, and no files import each other in a circle. Prints every breach and fails when there is one.
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';

const source = resolve(import.meta.dirname, '../../src');

/** From the ground up. Rooms on one floor do not know each other. */
const floors: readonly (readonly string[])[] = [
  ['core'],
  ['content'],
  ['scene', 'session'],
  ['simulation'],
  ['game'],
  ['sdk'],
  ['client'],
  ['studio'],
  ['desktop', 'server'],
];
const floorOf = new Map(floors.flatMap((rooms, floor) => rooms.map((room) => [room, floor] as const)));
/** Rooms whose files run in a browser and in Node: what needs Node is named `*.node.ts` there. */
const runsAnywhere = new Set(['core', 'content', 'scene', 'session', 'simulation', 'game', 'sdk']);

const importPattern =
  /^\s*(?:import|export)\b(?:[^'"`;]*?\bfrom)?\s*['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/gm;

const files = readdirSync(source, { recursive: true, encoding: 'utf8' })
  .filter((name) => name.endsWith('.ts'))
  .map((name) => join(source, name));
const known = new Set(files);
const imports = new Map<string, string[]>();
const breaches: string[] = [];

for (const file of files) {
  const name = relative(source, file);
  const room = name.split('/')[0] ?? '';
  const floor = floorOf.get(room);
  const isTest = /\.(test|bench)\.ts$/.test(name);
  if (floor === undefined) {
    breaches.push(`${name}: "${room}" is no room of the house`);
    continue;
  }
  const targets: string[] = [];
  for (const match of readFileSync(file, 'utf8').matchAll(importPattern)) {
    const specifier = match[1] ?? match[2] ?? '';
    if (specifier.startsWith('node:')) {
      if (runsAnywhere.has(room) && !isTest && !name.endsWith('.node.ts')) {
        breaches.push(`${name} imports ${specifier}, but this floor runs in a browser too`);
      }
      continue;
    }
    const target = specifier.startsWith('#testing/')
      ? join(source, '..', specifier.slice(1))
      : specifier.startsWith('#')
        ? join(source, specifier.slice(1))
        : specifier.startsWith('.')
          ? resolve(dirname(file), specifier)
          : undefined;
    if (target === undefined) continue;
    if (!target.startsWith(source)) {
      // The program's name and version stand in its package settings alone.
      if (!isTest && !target.endsWith('/package.json'))
        breaches.push(`${name} imports ${specifier}, which is outside the house`);
      continue;
    }
    if (!known.has(target)) {
      if (/\.ts$/.test(specifier)) breaches.push(`${name} imports ${specifier}, which does not exist`);
      continue;
    }
    targets.push(target);
    if (isTest) continue;
    const targetName = relative(source, target);
    const targetRoom = targetName.split('/')[0] ?? '';
    const targetFloor = floorOf.get(targetRoom) ?? 0;
    if (targetFloor > floor) breaches.push(`${name} imports ${targetName}, from a floor above`);
    else if (targetFloor === floor && targetRoom !== room) {
      breaches.push(`${name} imports ${targetName}, from the room beside it`);
    }
    if (targetName.endsWith('.node.ts') && runsAnywhere.has(room) && !name.endsWith('.node.ts')) {
      breaches.push(`${name} imports ${targetName}, which runs in Node alone`);
    }
  }
  imports.set(file, targets);
}

// Circles: a depth-first walk that meets a file still open on its own path.
const state = new Map<string, 'open' | 'done'>();
const path: string[] = [];
function walk(file: string): void {
  state.set(file, 'open');
  path.push(file);
  for (const target of imports.get(file) ?? []) {
    const seen = state.get(target);
    if (seen === 'open') {
      const circle = [...path.slice(path.indexOf(target)), target].map((entry) => relative(source, entry));
      breaches.push(`circle: ${circle.join(' → ')}`);
    } else if (seen === undefined) walk(target);
  }
  path.pop();
  state.set(file, 'done');
}
for (const file of files) if (!state.has(file)) walk(file);

for (const breach of breaches) console.error(breach);
console.log(`floors: ${files.length} files, ${breaches.length} breaches`);
process.exitCode = breaches.length > 0 ? 1 : 0;
