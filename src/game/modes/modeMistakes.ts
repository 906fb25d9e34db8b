// Mistakes in a mode's class that break nothing, so that nothing else would report them.
import { nearestName } from '#core/nearestName.ts';
import type { ModeClass } from '../world/rounds/modeClass.ts';
import type { WorldMode } from '../world/worldEvents.ts';
import { GameMode } from './gameMode.ts';
import { staticMistakes } from './staticMistakes.ts';

export interface ModeMistake {
  /** The member of the class that is wrong. */
  readonly member: string;
  readonly problem: string;
}

/** The hooks that have no default. */
const OPTIONAL_HOOKS: Readonly<Record<Exclude<keyof WorldMode, keyof GameMode>, true>> = {
  areEnemies: true,
  canDamageObject: true,
  canUseObject: true,
  modifyDetection: true,
  modifyHitZone: true,
  onLostSight: true,
  onSpotted: true,
  physicsStep: true,
};
/** The statics that have no default. */
const OPTIONAL_STATICS: readonly (keyof typeof GameMode | keyof ModeClass<never>)[] = [
  ...(['id', 'settings', 'spawnMenu', 'manualDeployment'] as const),
  ...(['provocationAnnouncements', 'deathCamera', 'deathPresentation'] as const),
];

/** The statics whose names instances have too, for something else or to change them during the round. */
const INSTANCE_FIELDS: readonly string[] = [
  'manualDeployment',
  'settings',
  'spawnMenu',
] satisfies (keyof GameMode)[];

/** The names of a class's own statics, without those that every function has. */
const staticsOf = (type: object): string[] =>
  Object.getOwnPropertyNames(type).filter((name) => !['length', 'name', 'prototype'].includes(name));

const HOOKS = [...Object.getOwnPropertyNames(GameMode.prototype), ...Object.keys(OPTIONAL_HOOKS)];
const STATICS = [...staticsOf(GameMode), ...OPTIONAL_STATICS];

/** The class and those that it extends, up to the last one of package code. */
function classesOf<Class extends object>(type: Class, isBase: (type: Class) => boolean): Class[] {
  const classes: Class[] = [];
  for (let at = type; !isBase(at); at = Object.getPrototypeOf(at)) classes.push(at);
  return classes;
}

/** The names that follow a dot or a quotation mark: what a class itself uses is its own. */
const namesUsedIn = (source: string): readonly string[] => source.match(/(?<=[.'"`])\w+/g) ?? [];

/** Finds misspelt hooks and statics, statics of the wrong type, and an `update` that leaves out the inherited one. */
export function modeMistakes(mode: typeof GameMode): ModeMistake[] {
  const classes = classesOf(mode, (type) => type === GameMode);
  const source = classes.join('\n');
  const methodsInUse = namesUsedIn(source);
  const staticsInUse = source.match(/(?<=\b(?:constructor|[A-Z]\w*)\.)\w+/g) ?? [];
  const mistakes = classes.flatMap((type) => [
    ...unused(Object.getOwnPropertyNames(type.prototype), { known: HOOKS, inUse: methodsInUse }),
    ...unused(staticsOf(type), { known: STATICS, inUse: staticsInUse, isStatic: true }),
    ...forgottenStatic(type, methodsInUse),
    ...forgottenSuper(type),
    ...staticMistakes(type),
  ]);
  return [...mistakes, ...hudMistakes(mode.Hud)];
}

/** Finds misspelt hooks of a HUD. Its hooks are those of the class that it extends in the end. */
function hudMistakes(hud: unknown): ModeMistake[] {
  if (typeof hud !== 'function') return [];
  const isBase = (type: object): boolean => Object.getPrototypeOf(type) === Function.prototype;
  const classes = classesOf<{ readonly prototype: object }>(hud, isBase);
  const [parent] = classes.slice(-1).map((type) => Object.getPrototypeOf(type) as typeof hud);
  const known = parent ? Object.getOwnPropertyNames(parent.prototype) : [];
  const inUse = namesUsedIn(classes.join('\n'));
  return classes.flatMap(({ prototype }) => unused(Object.getOwnPropertyNames(prototype), { known, inUse }));
}

interface Names {
  readonly known: readonly string[];
  readonly inUse: readonly string[];
  readonly isStatic?: boolean;
}

/** Finds the members that were probably meant to be known ones. */
function unused(members: readonly string[], { known, inUse, isStatic = false }: Names): ModeMistake[] {
  const nameOf = (member: string, asStatic: boolean): string => `"${asStatic ? 'static ' : ''}${member}"`;
  return members.flatMap((member) => {
    if (known.includes(member) || inUse.includes(member)) return [];
    const isMisplaced = isStatic ? HOOKS.includes(member) : member === 'install';
    const meant = isMisplaced ? member : nearestName(member, known);
    if (meant === undefined) return [];
    const suggestion = nameOf(meant, isStatic !== isMisplaced);
    return [
      { member, problem: `The game never uses ${nameOf(member, isStatic)}. Did you mean ${suggestion}?` },
    ];
  });
}

const COMMENT_OR_TEXT = /\/\*.*?\*\/|\/\/[^\n]*|(['"`])(?:\\.|(?!\1)[^\\])*\1/gs;
const INNERMOST_BRACKETS = /\{[^{}()[\]]*\}|\([^{}()[\]]*\)|\[[^{}()[\]]*\]/g;

/** The names of a class's instance fields. Its instances have them, but there is none yet: so its source is searched. */
function fieldNamesOf(type: object): string[] {
  const source = String(type).replace(COMMENT_OR_TEXT, ' ');
  let body = source.slice(source.indexOf('{') + 1, source.lastIndexOf('}'));
  for (let outer = ''; outer !== body; ) {
    outer = body;
    body = body.replace(INNERMOST_BRACKETS, ';');
  }
  // A bracket in a regular expression: what is left may be code of a method.
  if (/[{}()[\]]/.test(body)) return [];
  return body.match(/(?<=(?:^|[;\n])\s*)\w+(?=\s*=[^=>])/g) ?? [];
}

/** Finds fields that the game reads from the class, not from its instance. */
function forgottenStatic(type: object, inUse: readonly string[]): ModeMistake[] {
  return fieldNamesOf(type).flatMap((member) => {
    const meant = STATICS.find((name) => name.toLowerCase() === member.toLowerCase());
    if (meant === undefined || INSTANCE_FIELDS.includes(meant) || inUse.includes(member)) return [];
    return [{ member, problem: `The game never uses "${member}". Did you mean "static ${meant}"?` }];
  });
}

function forgottenSuper({ prototype }: typeof GameMode): ModeMistake[] {
  const forgets = Object.hasOwn(prototype, 'update') && !/\bsuper\.update\b/.test(String(prototype.update));
  const problem = 'update must call super.update(dt). Without it, this.time stays at 0';
  return forgets ? [{ member: 'update', problem }] : [];
}
