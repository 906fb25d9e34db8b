// Which fields a package's items and props need, and the spelling of all others.
import type {
  ItemDefinition,
  Projectile,
  Splash,
  ThrowableDefinition,
} from '#content/stock/items/itemDefinition.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { isRecord } from '#core/plainData.ts';
import { misspeltFields } from '../misspeltFields.ts';

/**
 * The type of a field, or the number that counts where a package leaves it out. With "?", it may be absent without a
 * word. "other" fields' values aren't tested here.
 */
type Rule = number | 'string' | 'number?' | 'string?' | 'other';
export type FieldRules = Readonly<Record<string, Rule>>;

type Kind = ItemDefinition['kind'];
/** Every kind shares these. */
type CommonField = keyof ItemDefinition;
type RulesOf<Definition, Shared = never> = {
  readonly [Field in Exclude<keyof Definition, Shared>]-?: Rule;
};

const COMMON: RulesOf<Pick<ItemDefinition, CommonField>> = {
  kind: 'string',
  name: 'string?',
  equip: 'string?',
  size: 'other',
  stack: 'number?',
  color: 'other',
  view: 'string?',
  model: 'string?',
  pickupScale: 'number?',
  restricted: 'other',
  legacy: 'string?',
  spawnMenu: 'other',
};

const KINDS: { readonly [K in Kind]: RulesOf<Extract<ItemDefinition, { kind: K }>, CommonField> } = {
  gun: {
    ammo: 'string?',
    magazine: 15,
    fireInterval: 0.3,
    reloadTime: 2,
    range: 100,
    startReserve: 'number?',
    reloadPerRound: 'other',
    spread: 'number?',
    aimSpread: 'number?',
    aimFov: 'number?',
    aimSpeed: 'number?',
    recoil: 'number?',
    auto: 'other',
    moveMultiplier: 'number?',
    pellets: 'number?',
    damage: 'number?',
    falloff: 'other',
    projectile: 'other',
    attachments: 'other',
    mount: 'other',
    attachmentIds: 'other',
    scope: 'other',
    minRange: 'number?',
    aiBurst: 'other',
    sound: 'string?',
    soundRate: 'number?',
    soundVolume: 'number?',
    noise: 'number?',
    hullDamage: 'number?',
    muzzle: 'other',
    weapon: 'other',
  },
  melee: {
    damage: 40,
    range: 2,
    arc: 1.5,
    swing: 0.7,
    hitAt: 0,
    knockback: 0,
  },
  throwable: {
    cooldown: 0.9,
    speed: 19,
    lift: 0,
    damage: 'number?',
    infinite: 'other',
    fuse: 'number?',
    bounce: 'number?',
    splash: 'other',
    smoke: 'other',
  },
  tool: { tool: 'string?', reach: 'number?', rate: 'number?', interfaceActions: 'other', useHint: 'string?' },
  ammo: { ballistics: 'other', projectile: 'other' },
  attachment: { fits: 'string', fitsMount: 'other', attachment: 'other', look: 'other' },
  clothing: {
    grids: 'other',
    look: 'other',
    protection: 'other',
    inserts: 'other',
    camo: 'number?',
    armor: 'number?',
  },
  plate: { fits: 'string', protection: 'other' },
};

export const ITEM_KINDS = Object.keys(KINDS);

const ITEM_RULES: ReadonlyMap<unknown, FieldRules> = new Map(
  Object.entries(KINDS).map(([kind, rules]) => [kind, { ...COMMON, ...rules }]),
);

/** The rules for one kind of item; undefined for the kinds that packages invent. */
export const itemRules = (kind: unknown): FieldRules | undefined => ITEM_RULES.get(kind);

/** The records inside a definition, by field. */
const PARTS: Readonly<Record<string, FieldRules | undefined>> = {
  projectile: { speed: 50, gravity: 'number?', direct: 'number?', splash: 'other', look: 'string?' },
  splash: { damage: 100, radius: 5 },
  smoke: { radius: 'number?', duration: 'number?', grow: 'number?', fade: 'number?' },
} satisfies {
  projectile: RulesOf<Projectile>;
  splash: RulesOf<Splash>;
  smoke: RulesOf<NonNullable<ThrowableDefinition['smoke']>>;
};

export const PROP_RULES: RulesOf<PropDefinition> = {
  mass: 10,
  shape: 'string?',
  size: 'other',
  radius: 'number?',
  height: 'number?',
  color: 'other',
  floats: 'other',
  bounce: 'number?',
  friction: 'number?',
  effect: 'string?',
  name: 'string?',
  spawnMenu: 'other',
};

type Row = Readonly<Record<string, unknown>>;

const isAbsent = (value: unknown): boolean => value === undefined || value === null;

/** The rules of the record in a field, if it has any. */
const rulesInside = (field: string, rule: Rule | undefined, value: unknown): FieldRules | undefined =>
  rule === 'other' && isRecord(value) ? PARTS[field] : undefined;

/** Returns one sentence for each field that seems misspelt, also in the records inside: it may be the package's own. */
export function checkSpelling(subject: string, row: Row, rules: FieldRules, path = ''): string[] {
  const hints = misspeltFields(subject, row, Object.keys(rules), path).map(({ problem }) => problem);
  for (const [field, value] of Object.entries(row)) {
    const part = rulesInside(field, rules[field], value);
    if (part) hints.push(...checkSpelling(subject, value as Row, part, `${path}${field}.`));
  }
  return hints;
}

/**
 * Returns the row with the fields that it needs but lacks, also in the records inside, and adds a sentence about each
 * to `hints`. Throws for the first field of the wrong type.
 */
export function completeFields(
  subject: string,
  row: Row,
  rules: FieldRules,
  hints: string[],
  path = '',
): Row {
  const completed: Record<string, unknown> = { ...row };
  for (const [field, rule] of Object.entries(rules)) {
    const value = row[field];
    const part = rulesInside(field, rule, value);
    if (part) completed[field] = completeFields(subject, value as Row, part, hints, `${path}${field}.`);
    if (rule === 'other' || (isAbsent(value) && String(rule).endsWith('?'))) continue;
    const type = typeof rule === 'number' || rule === 'number?' ? 'number' : 'string';
    const problem = `${subject} needs a ${type} as ${path}${field}`;
    if (isAbsent(value)) {
      completed[field] = type === 'number' ? rule : '';
      hints.push(type === 'number' ? `${problem}; it counts as ${rule}` : problem);
    } else if (typeof value !== type || Number.isNaN(value)) throw new Error(problem);
  }
  return completed;
}
