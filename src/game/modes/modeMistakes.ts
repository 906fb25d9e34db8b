// Mistakes in a mode's class that break nothing, so that nothing else would report them.
import { nearestName } from '#core/nearestName.ts';
import type { ModeClass } from '../world/rounds/modeClass.ts';
import type { WorldMode } from '../world/worldEvents.ts';
import { GameMode } from './gameMode.ts';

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

const HOOKS = [...Object.getOwnPropertyNames(GameMode.prototype), ...Object.keys(OPTIONAL_HOOKS)];
const STATICS = [...Object.getOwnPropertyNames(GameMode), ...OPTIONAL_STATICS];

/** Finds misspelt hooks and statics, and an `update` that leaves out the inherited one. */
export function modeMistakes(mode: typeof GameMode): ModeMistake[] {
  const classes: (typeof GameMode)[] = [];
  for (let at = mode; at !== GameMode; at = Object.getPrototypeOf(at)) classes.push(at);
  const source = classes.join('\n');
  // What the mode itself uses is its own.
  const methodsInUse = source.match(/(?<=[.'"`])\w+/g) ?? [];
  const staticsInUse = source.match(/(?<=\b(?:constructor|[A-Z]\w*)\.)\w+/g) ?? [];
  return classes.flatMap((type) => [
    ...misspelt(Object.getOwnPropertyNames(type.prototype), HOOKS, methodsInUse),
    ...misspelt(Object.getOwnPropertyNames(type), STATICS, staticsInUse, 'static '),
    ...forgottenSuper(type),
  ]);
}

function misspelt(
  members: readonly string[],
  known: readonly string[],
  inUse: readonly string[],
  keyword = '',
): ModeMistake[] {
  return members.flatMap((member) => {
    const meant = known.includes(member) || inUse.includes(member) ? undefined : nearestName(member, known);
    if (meant === undefined) return [];
    const problem = `The game never uses "${keyword}${member}". Did you mean "${keyword}${meant}"?`;
    return [{ member, problem }];
  });
}

function forgottenSuper({ prototype }: typeof GameMode): ModeMistake[] {
  const forgets = Object.hasOwn(prototype, 'update') && !/\bsuper\.update\b/.test(String(prototype.update));
  const problem = 'update must call super.update(dt). Without it, this.time stays at 0';
  return forgets ? [{ member: 'update', problem }] : [];
}
