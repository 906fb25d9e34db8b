import { MAX_BLOCKS, MAX_DEPTH, type SavedBlock, savedAt } from '#content/projects/logic/logicProject.ts';
import { fieldsOf } from '#core/plainData.ts';
import { type BlockDefinition, plainLabel } from '../language/blockDefinition.ts';
import { type BlockRegistry, ENGINE } from '../language/blockRegistry.ts';
import type { LogicNode, LogicProgram } from '../language/program.ts';
import { type BlockArg, blockFits, type Check } from '../language/slots.ts';

const MAX_FIELD_LENGTH = 1000;

/** The state of one compilation, in one script tab. */
interface Compilation {
  readonly registry: BlockRegistry;
  readonly program: LogicProgram;
  readonly shared: ReadonlyMap<string, string>;
  /** The ids of the blocks compiled so far. */
  readonly ids: Set<string>;
  readonly fail: (reason: string, block?: string) => never;
}

type Fail = (reason: string) => never;

/** Where a block is connected. */
interface Place {
  readonly kind: 'root' | 'action' | 'value';
  readonly check: Check;
  readonly depth: number;
  /** The context names available there. */
  readonly provided: readonly string[];
}

/** Compiles a block with everything in its slots and below it. */
export function compileBlock(compilation: Compilation, given: unknown, place: Place): LogicNode {
  const { registry, program, shared, ids } = compilation;
  const saved = fieldsOf(given);
  const { id } = saved;
  const fail: Fail = (reason) => compilation.fail(reason, typeof id === 'string' ? id : undefined);
  if (place.depth > MAX_DEPTH || ids.size >= MAX_BLOCKS) fail('This project has too many connected blocks.');
  const definition = registry.get(saved.type);
  if (!definition || typeof id !== 'string' || ids.has(id)) return fail('A block is invalid or duplicated.');
  const { type, owner, apiVersion = 1 } = definition;
  ids.add(id);
  if (owner !== ENGINE && !program.packages.includes(owner)) program.packages.push(owner);
  program.scriptVersion = Math.max(program.scriptVersion, apiVersion);
  const misfit = objectionTo(definition, place);
  if (misfit) fail(misfit);
  definition.check?.(saved, fail);

  const node: LogicNode = { type, id, ...compileArgs(compilation, definition, saved, place, fail) };
  if (definition.reference) {
    const declaration = program.declarations.get(savedAt(saved, 'extraState', 'ref') as string);
    if (declaration?.type !== type)
      return fail('A team, variable or HUD block refers to a deleted declaration.');
    node.ref = shared.get(declaration.id) ?? declaration.id;
  }
  if (shared.has(id)) node.ref = shared.get(id);

  const next = savedAt(saved, 'next', 'block');
  if (!next) return node;
  if (place.kind !== 'action' && !definition.event) fail('Connect this block to a compatible slot.');
  const below: Place = {
    kind: 'action',
    check: definition.nextStatement,
    depth: place.depth + 1,
    provided: place.provided,
  };
  node.next = compileBlock(compilation, next, below);
  return node;
}

/** Why a block can't be in a place, if it can't. */
function objectionTo(definition: BlockDefinition, { kind, check, provided }: Place): string | undefined {
  const { event, root, output, previousStatement, needs, needsMessage } = definition;
  if (kind === 'root' && !event && !root) return 'Connect each stack to an event block.';
  if (kind === 'value' && !(output && blockFits(check, output))) return 'A value does not fit its slot.';
  const stacks =
    Object.hasOwn(definition, 'previousStatement') && (previousStatement ?? null) === (check ?? null);
  if (kind === 'action' && !stacks)
    return check === 'HudElement'
      ? 'A HUD needs an element block here.'
      : 'An action slot needs an action block.';
  if (needs && !provided.includes(needs))
    return needsMessage ?? `${plainLabel(definition)} cannot be used here.`;
  return undefined;
}

function compileArgs(
  compilation: Compilation,
  definition: BlockDefinition,
  saved: SavedBlock,
  place: Place,
  fail: Fail,
): Pick<LogicNode, 'fields' | 'inputs'> {
  const { registry } = compilation;
  const savedFields = fieldsOf(saved.fields);
  const fields: Record<string, unknown> = {};
  const inputs: Record<string, LogicNode> = {};
  for (const arg of registry.args(definition, saved)) {
    const { name, provides } = arg;
    const isValue = arg.type === 'input_value';
    if (!isValue && arg.type !== 'input_statement') {
      fields[name] = fieldValue(arg, savedAt(savedFields, name), fail);
      continue;
    }
    const block = savedAt(saved, 'inputs', name, 'block');
    if (block) {
      inputs[name] = compileBlock(compilation, block, {
        kind: isValue ? 'value' : 'action',
        check: definition.inputCheck ? definition.inputCheck(arg, savedFields) : arg.check,
        depth: place.depth + 1,
        provided: provides ? [...place.provided, ...provides] : place.provided,
      });
    } else if (isValue && !arg.optional) fail(`${plainLabel(definition)} has an empty slot.`);
  }
  return { fields, inputs };
}

function fieldValue(arg: BlockArg, saved: unknown, fail: Fail): unknown {
  const { type, options = [] } = arg;
  const value = saved === undefined ? (arg.value ?? arg.text ?? options[0]?.[1]) : saved;
  if (type === 'field_number' && !Number.isFinite(value)) fail('Enter a finite number.');
  if (type === 'field_input' && (typeof value !== 'string' || value.length > MAX_FIELD_LENGTH))
    fail('A text field is invalid or too long.');
  if (type === 'field_dropdown' && !options.some(([, option]) => option === value))
    fail('Choose a valid option.');
  return value;
}
