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

/** With "?", the field may be absent. "other" fields are optional, and their values aren't tested here. */
type Rule = 'number' | 'string' | 'number?' | 'string?' | 'other';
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
    magazine: 'number',
    fireInterval: 'number',
    reloadTime: 'number',
    range: 'number',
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
    damage: 'number',
    range: 'number',
    arc: 'number',
    swing: 'number',
    hitAt: 'number',
    knockback: 'number',
  },
  throwable: {
    cooldown: 'number',
    speed: 'number',
    lift: 'number',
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
  projectile: { speed: 'number', gravity: 'number?', direct: 'number?', splash: 'other', look: 'string?' },
  splash: { damage: 'number', radius: 'number' },
  smoke: { radius: 'number', duration: 'number', grow: 'number', fade: 'number' },
} satisfies {
  projectile: RulesOf<Projectile>;
  splash: RulesOf<Splash>;
  smoke: RulesOf<NonNullable<ThrowableDefinition['smoke']>>;
};

export const PROP_RULES: RulesOf<PropDefinition> = {
  mass: 'number',
  shape: 'string?',
  size: 'other',
  radius: 'number?',
  height: 'number?',
  color: 'other',
  floats: 'other',
  bounce: 'number?',
  friction: 'number?',
  name: 'string?',
  spawnMenu: 'other',
};

type Row = Readonly<Record<string, unknown>>;

const isAbsent = (value: unknown): boolean => value === undefined || value === null;
const isRequired = (rule: Rule | undefined): boolean => rule === 'number' || rule === 'string';

/** The rules of the record in a field, if it has any. */
const rulesInside = (field: string, rule: Rule | undefined, value: unknown): FieldRules | undefined =>
  rule === 'other' && isRecord(value) ? PARTS[field] : undefined;

/**
 * Throws for a required field that is misspelt, also in the records inside. Returns one sentence for each other field
 * that seems misspelt: those may be the package's own.
 */
export function checkSpelling(subject: string, row: Row, rules: FieldRules, path = ''): string[] {
  const hints = misspeltFields(subject, row, Object.keys(rules), path).map(({ meant, problem }) => {
    if (isRequired(rules[meant]) && isAbsent(row[meant])) throw new Error(problem);
    return problem;
  });
  for (const [field, value] of Object.entries(row)) {
    const part = rulesInside(field, rules[field], value);
    if (part) hints.push(...checkSpelling(subject, value as Row, part, `${path}${field}.`));
  }
  return hints;
}

/** Throws for the first field that is missing or of the wrong type, also in the records inside. */
export function checkFieldTypes(subject: string, row: Row, rules: FieldRules, path = ''): void {
  for (const [field, rule] of Object.entries(rules)) {
    const value = row[field];
    const part = rulesInside(field, rule, value);
    if (part) checkFieldTypes(subject, value as Row, part, `${path}${field}.`);
    if (rule === 'other' || (isAbsent(value) && !isRequired(rule))) continue;
    const isNumber = rule.startsWith('number');
    const fits = isNumber ? typeof value === 'number' && !Number.isNaN(value) : typeof value === 'string';
    if (!fits) throw new Error(`${subject} needs a ${isNumber ? 'number' : 'string'} as ${path}${field}`);
  }
}
