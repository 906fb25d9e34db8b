// Validates authored behaviour rules and applies their defaults.
import { isWithin } from '#core/checks.ts';
import { cloneData, fieldsOf, isRecord, plainData } from '#core/plainData.ts';
import { isAssetId, isIdentifier, isModelId } from '../ids.ts';
import {
  type BehaviorDescriptor,
  type BehaviorInput,
  OBJECT_BEHAVIOR_CATALOG,
  type ObjectAction,
  type ObjectBehavior,
  type ObjectCondition,
  type ObjectRule,
} from './behaviorCatalog.ts';

const MAX_RULES = 64;
const MAX_CONDITIONS = 16;
const MAX_ACTIONS = 32;

type Entries = ReadonlyMap<unknown, BehaviorDescriptor>;
const byId = (entries: readonly BehaviorDescriptor[]): Entries =>
  new Map(entries.map((entry) => [entry.id, entry]));
const EVENTS = byId(OBJECT_BEHAVIOR_CATALOG.events);
const CONDITIONS = byId(OBJECT_BEHAVIOR_CATALOG.conditions);
const ACTIONS = byId(OBJECT_BEHAVIOR_CATALOG.actions);

const BEHAVIOR_FIELDS = new Set(['version', 'rules']);
const RULE_FIELDS = new Set(['id', 'event', 'conditions', 'actions']);
const hasOnly = (value: object, fields: ReadonlySet<string>): boolean =>
  Object.keys(value).every((field) => fields.has(field));

/** Validates one action and applies its defaults; throws on the first error. */
export const objectAction = (value: unknown): ObjectAction =>
  checkOperation(value, ACTIONS, 'action') as unknown as ObjectAction;

/** Validates the rules of an object with the given components; throws on the first error. */
export function objectBehavior(
  value: unknown,
  components: Readonly<Record<string, unknown>> = {},
): ObjectBehavior {
  plainData(value);
  if (
    !isRecord(value) ||
    value.version !== 1 ||
    !Array.isArray(value.rules) ||
    value.rules.length > MAX_RULES ||
    !hasOnly(value, BEHAVIOR_FIELDS)
  ) {
    throw new Error(`behavior: expected version 1 and at most ${MAX_RULES} rules`);
  }
  const ids = new Set<string>();
  const rules = value.rules.map((rule, index) =>
    checkRule(fieldsOf(rule), `behavior.rules[${index}]`, ids, components),
  );
  return { version: 1, rules };
}

function checkRule(
  rule: Record<string, unknown>,
  path: string,
  ids: Set<string>,
  components: Readonly<Record<string, unknown>>,
): ObjectRule {
  const { id, event, conditions = [], actions } = rule;
  if (!isIdentifier(id) || ids.has(id)) throw new Error(`${path}.id: use a unique stable identifier`);
  ids.add(id);
  if (!EVENTS.has(event)) throw new Error(`${path}.event: unsupported event`);
  if (!hasOnly(rule, RULE_FIELDS)) throw new Error(`${path}: unsupported field`);
  if (
    !Array.isArray(conditions) ||
    conditions.length > MAX_CONDITIONS ||
    !Array.isArray(actions) ||
    actions.length > MAX_ACTIONS
  ) {
    throw new Error(`${path}: too many conditions/actions`);
  }
  const checkedActions = actions.map((action, index) =>
    checkOperation(action, ACTIONS, `${path}.actions[${index}]`),
  );
  for (const { type } of checkedActions) {
    if (type === 'explode' && !components.explosion) {
      throw new Error(`${path}: Explode needs explosion capability`);
    }
    if (type === 'startTimer' && !components.timer) {
      throw new Error(`${path}: Start timer needs timer capability`);
    }
  }
  const checkedConditions = conditions.map((condition, index) =>
    checkOperation(condition, CONDITIONS, `${path}.conditions[${index}]`),
  );
  return {
    id,
    event: event as ObjectRule['event'],
    conditions: checkedConditions as unknown as ObjectCondition[],
    actions: checkedActions as unknown as ObjectAction[],
  };
}

function checkOperation(value: unknown, entries: Entries, path: string): Record<string, unknown> {
  plainData(value);
  const operation = isRecord(value) ? cloneData(value) : {};
  const entry = entries.get(operation.type);
  if (!entry) throw new Error(`${path}.type: unsupported operation`);
  for (const field of Object.keys(operation)) {
    if (field !== 'type' && !Object.hasOwn(entry.inputs, field)) {
      throw new Error(`${path}.${field}: unsupported field`);
    }
  }
  for (const [name, input] of Object.entries(entry.inputs)) {
    if (operation[name] === undefined && input.default !== undefined) operation[name] = input.default;
    if (!isValidInput(operation[name], input)) throw new Error(`${path}.${name}: invalid ${input.type}`);
  }
  if (entry.id === 'replaceModel' && (operation.model === undefined) === (operation.asset === undefined)) {
    throw new Error(`${path}: choose one replacement model`);
  }
  return operation;
}

function isValidInput(value: unknown, input: BehaviorInput): boolean {
  if (value === undefined) return input.optional === true;
  switch (input.type) {
    case 'number':
      return isWithin(value, input.min ?? Number.NEGATIVE_INFINITY, input.max ?? Number.POSITIVE_INFINITY);
    case 'boolean':
      return typeof value === 'boolean';
    case 'enum':
      return input.values?.some((allowed) => allowed === value) ?? false;
    case 'identifier':
      return isIdentifier(value);
    case 'modelId':
      return isModelId(value);
    case 'assetId':
      return isAssetId(value);
  }
}
