// Statics of a mode's class with a value of the wrong type. It would fail elsewhere, without the static's name, or just be
// ignored.
import { misspeltFields } from '#content/definitions/misspeltFields.ts';
import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { DEATH_DEFAULTS } from '#content/stock/death.ts';
import { STEALTH } from '#content/stock/stealth.ts';
import { nearestName } from '#core/nearestName.ts';
import { fieldsOf, isRecord, recordKeys } from '#core/plainData.ts';
import { COMMUNICATION_DEFAULTS } from '#session/chat/communicationSettings.ts';
import { ZONE_IDS } from '#simulation/combat/hitZones.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import { roleMistakes } from '../roles/roleMistakes.ts';
import { FACTION_FIELDS } from '../world/factions/factions.ts';
import { misspeltFaction } from '../world/factions/misspeltFaction.ts';
import type { ModeClass } from '../world/rounds/modeClass.ts';
import type { ModeCommandSpec } from './commands.ts';
import type { GameMode } from './gameMode.ts';

/**
 * What a value has to look like. Types nest through `members`, and `problemsOf` walks value and
 * type together. Without `fields`, a record may have any keys.
 */
interface Type {
  /** Such as "a list". */
  readonly text: string;
  /**
   * Never gets undefined or null, since `problemsOf` lets both pass before it asks.
   */
  readonly fits: (value: unknown) => boolean;
  /** The type of the members of a list or a record; the names of those of a record. */
  readonly members?: Type;
  readonly fields?: readonly string[];
  /** What else can be wrong with a record. */
  readonly mistakes?: (name: string, value: Readonly<Record<string, unknown>>) => readonly string[];
}

const isText = (value: unknown): boolean => typeof value === 'string';
const isFlag = (value: unknown): boolean => typeof value === 'boolean';
/**
 * An empty list passes, as `every` is true for it.
 */
const isNames = (value: unknown): boolean => Array.isArray(value) && value.every(isText);
/**
 * Can't tell a class from a plain function, which is why it also serves for `playerFields`.
 */
const isClass = (value: unknown): boolean => typeof value === 'function';

const TEXT: Type = { text: 'a text', fits: isText };
/**
 * NaN and infinite numbers pass too; only the type counts here, not the range.
 */
const NUMBER: Type = { text: 'a number', fits: (value) => typeof value === 'number' };
const FLAG: Type = { text: 'true or false', fits: isFlag };
const NAMES: Type = { text: 'a list of texts', fits: isNames };
const LIST: Type = { text: 'a list', fits: Array.isArray };
const RECORD: Type = { text: 'a record: { … }', fits: isRecord };
const HUD: Type = { text: 'a class', fits: isClass };

/**
 * The statics that need an entry in `TYPES`. A static added to `GameMode` or `ModeClass` doesn't
 * compile there until it gets an entry or is excluded here.
 */
type StaticName = Exclude<
  keyof typeof GameMode | keyof ModeClass<never>,
  'prototype' | 'missingOn' | 'install' | 'packageManifest' | 'packageMetadata'
>;

const SESSION_FIELDS = recordKeys<keyof SessionField>({
  id: true,
  label: true,
  type: true,
  path: true,
  default: true,
  options: true,
  min: true,
  max: true,
  step: true,
});
const CONTROLS = recordKeys<keyof NonNullable<ModeControls['controls']>>({
  input: true,
  ui: true,
  interface: true,
  movement: true,
  vehicles: true,
});
const DEATH_PRESENTATION = recordKeys<keyof NonNullable<ModeClass<never>['deathPresentation']>>({
  overlayOpacity: true,
  sound: true,
});

/**
 * Entries spread a basic type and add to it, so `{ ...RECORD, members: NAMES }` keeps the text and
 * the test of a record and also checks each value in it. A static without an entry is not checked
 * at all.
 */
const TYPES: Readonly<Record<StaticName, Type>> = {
  id: TEXT,
  label: TEXT,
  about: TEXT,
  deathCamera: TEXT,
  multiplayer: FLAG,
  spawnMenu: FLAG,
  manualDeployment: FLAG,
  provocationAnnouncements: FLAG,
  aliases: NAMES,
  needs: NAMES,
  wants: NAMES,
  requires: NAMES,
  views: NAMES,
  creatorModes: NAMES,
  allowItems: NAMES,
  allowAttachments: {
    text: 'true, false or a list of texts',
    fits: (value) => isFlag(value) || isNames(value),
  },
  baseSessionFields: LIST,
  sessionFields: { ...LIST, members: { ...RECORD, fields: SESSION_FIELDS, mistakes: fieldTypeMistakes } },
  playerFields: { text: 'a list or a function', fits: (value) => Array.isArray(value) || isClass(value) },
  Hud: HUD,
  Menu: HUD,
  settings: RECORD,
  controls: { ...RECORD, fields: CONTROLS },
  stances: { ...RECORD, fields: ['prone'] },
  stealth: { ...RECORD, fields: ['enabled', ...recordKeys(STEALTH)] },
  stamina: { text: 'a record or false', fits: (value) => isRecord(value) || value === false },
  deathPresentation: { ...RECORD, fields: DEATH_PRESENTATION },
  death: { ...RECORD, fields: recordKeys(DEATH_DEFAULTS) },
  communication: { ...RECORD, fields: recordKeys(COMMUNICATION_DEFAULTS) },
  hitZoneDamage: { ...RECORD, members: NUMBER, fields: ZONE_IDS },
  systemSettings: { ...RECORD, members: RECORD },
  commands: {
    ...RECORD,
    members: {
      text: "a record, such as { run: 'method' }",
      fits: isRecord,
      fields: recordKeys<keyof ModeCommandSpec>({ run: true, args: true }),
    },
  },
  roles: { ...RECORD, members: { ...RECORD, mistakes: roleMistakes } },
  factions: { ...RECORD, members: { ...RECORD, fields: FACTION_FIELDS }, mistakes: relationMistakes },
  provides: { ...RECORD, members: NAMES },
};

/** Finds the relations to misspelt factions. */
function relationMistakes(_name: string, factions: Readonly<Record<string, unknown>>): string[] {
  // Collects all factions before any relation is looked at, so a relation may name a faction that
  // is defined further down.
  const defined = new Map(Object.entries(factions));
  // The ids are the keys of each faction's `relations`. This runs even if a faction itself has the
  // wrong type, because `problemsOf` doesn't stop for wrong members; hence `fieldsOf` at both
  // levels.
  return [...defined.values()]
    .flatMap((faction) => Object.keys(fieldsOf(fieldsOf(faction).relations)))
    .flatMap((id) => misspeltFaction(id, defined) ?? []);
}

/** Every other type of a session field is a number. */
function fieldTypeMistakes(name: string, { type }: Readonly<Record<string, unknown>>): string[] {
  const types = ['boolean', 'select', 'number'];
  // An unknown type is only a mistake if it resembles a known one. With no near name, or a type
  // that isn't a text, nothing is reported.
  const meant = typeof type === 'string' && !types.includes(type) ? nearestName(type, types) : undefined;
  return meant === undefined ? [] : [`${name} has the unknown type "${type}"; did you mean "${meant}"?`];
}

/** Finds wrong types and misspelt fields in the class's own statics. Getters are left alone: they may need a world. */
export function staticMistakes(type: object): { member: string; problem: string }[] {
  // Descriptors are read instead of the properties, so no getter runs. A getter's descriptor has
  // no `value`, which arrives as undefined and passes. Inherited statics don't show up, only those
  // the class declares itself.
  return Object.entries(Object.getOwnPropertyDescriptors(type)).flatMap(([member, { value }]) => {
    // Without `hasOwn`, a static called `toString` would find the method that `TYPES` inherits
    // from `Object.prototype` and take it for a type.
    const expected = Object.hasOwn(TYPES, member) ? TYPES[member as StaticName] : undefined;
    return expected
      ? problemsOf(`static ${member}`, value, expected).map((problem) => ({ member, problem }))
      : [];
  });
}

/**
 * Checks one value and then, by calling itself, whatever is inside it; the name grows along the
 * way. `static aliases = 'duel'` gives `"static aliases" must be a list of texts`, and `static
 * provides = { a: 'b' }` gives `"static provides.a" must be a list of texts`.
 */
function problemsOf(name: string, value: unknown, { text, fits, members, fields, mistakes }: Type): string[] {
  // Counts as not set. This holds at every depth, so a null member of a list or record passes as
  // well.
  if (value === undefined || value === null) return [];
  // A value of the wrong type yields this one problem and nothing about its contents, so the
  // checks below can rely on its shape.
  if (!fits(value)) return [`"${name}" must be ${text}`];
  // `Object.entries` serves lists too, with the index as key: the first session field is called
  // `static sessionFields.0`.
  const inside =
    members && typeof value === 'object'
      ? Object.entries(value).flatMap(([key, member]) => problemsOf(`${name}.${key}`, member, members))
      : [];
  // Field names and extra mistakes concern records only; anything else is done once its members
  // are.
  if (!isRecord(value)) return inside;
  const misspelt = fields ? misspeltFields(`"${name}"`, value, fields) : [];
  // Problems of the record itself come before those of its members. `mistakes` gets the name
  // already in quotes and puts it into its messages as it is.
  return [...misspelt.map(({ problem }) => problem), ...(mistakes?.(`"${name}"`, value) ?? []), ...inside];
}
