// The options of the services, whose misspelt fields are reported: the defaults that then apply look like the game's fault.
import { misspellingCheck } from '#content/packages/reportMistake.ts';
import { isPlainRecord } from '#core/plainData.ts';
import { BRAIN_SETTINGS } from '#simulation/npc/brain/brainOptions.ts';
import type { ModeServices } from './modeServices.ts';

type LastArgument<Method> = Method extends (...given: infer Given) => unknown
  ? Required<Given> extends readonly [...unknown[], infer Last]
    ? Last
    : never
  : never;

/** By service and method: the fields of the last argument. */
type KnownOptions = {
  readonly [Service in keyof ModeServices]?: {
    readonly [Method in keyof ModeServices[Service]]?: Readonly<
      Record<keyof LastArgument<ModeServices[Service][Method]>, true>
    >;
  };
};

const PLACEMENT = { position: true, rotation: true, renderScale: true, renderTint: true } as const;
const ACTOR_FILTER = { alive: true, team: true } as const;
const AIM = { direction: true, target: true } as const;
const BRAIN = { ...BRAIN_SETTINGS, behaviors: true, targeting: true } as const;

const KNOWN: KnownOptions = {
  actors: {
    all: ACTOR_FILTER,
    references: ACTOR_FILTER,
    near: { team: true, enemyOf: true, grounded: true, maxHeight: true, exclude: true },
    place: { face: true },
  },
  combat: {
    previewWeapon: AIM,
    fireWeapon: AIM,
    suppress: { seconds: true, from: true },
  },
  equipment: {
    outfit: { color: true, rng: true },
    give: { magazine: true, reserve: true, drop: true },
    carry: { drop: true },
  },
  npc: {
    assign: BRAIN,
    attach: BRAIN,
    control: { combat: true },
    reportSound: { range: true, scatter: true, rng: true },
  },
  objects: { create: { ...PLACEMENT, owner: true }, transform: PLACEMENT },
  pickups: { collectCash: { reach: true, height: true } },
  spawn: { spread: { min: true, max: true, attempts: true, clearance: true, rng: true } },
  stealth: { addConcealment: { x: true, z: true, radius: true, y0: true, y1: true, factor: true } },
  vehicles: {
    all: { team: true, kind: true, alive: true },
    create: { team: true, color: true, at: true, heading: true, controller: true },
    enter: { seat: true, reach: true },
  },
  vitals: { damage: { kind: true, attacker: true } },
};

/** Returns what reports the misspelt options of a call, such as "vehicles.create"; undefined if it takes none. */
export function optionCheck(call: string): ((given: readonly unknown[]) => void) | undefined {
  const [service = '', method = ''] = call.split('.');
  const methods = KNOWN[service as keyof ModeServices] as Record<string, object | undefined> | undefined;
  const fields = methods?.[method];
  if (!fields) return undefined;
  const check = misspellingCheck(call, Object.keys(fields));
  return (given) => {
    const options = given.at(-1);
    if (isPlainRecord(options)) check(options);
  };
}
