import { type LogicProject, savedAt, savedBlocks } from '#content/projects/logic/logicProject.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import { plainLabel } from '../language/blockDefinition.ts';
import type { BlockRegistry } from '../language/blockRegistry.ts';
import type { Declaration } from '../language/program.ts';
import type { BlockRule } from './compileError.ts';

const MAX_NAME_LENGTH = 64;

/** The project's teams, groups, variables, HUDs, buttons and settings, by the id of the declaring block. */
export function logicDeclarations({ scripts }: LogicProject, registry = LOGIC): Map<string, Declaration> {
  const declarations = new Map<string, Declaration>();
  for (const block of savedBlocks(scripts)) {
    const { id } = block;
    const definition = registry.get(block.type);
    const type = definition?.declaration?.reference;
    if (!type || typeof id !== 'string') continue;
    const name =
      savedAt(block, 'fields', 'NAME') ??
      registry.args(definition, block).find((arg) => arg.name === 'NAME')?.text;
    declarations.set(id, { id, type, name: typeof name === 'object' ? '' : String(name ?? '').trim() });
  }
  return declarations;
}

/** Applies the name rules. Returns, for each shared declaration, the id of the first one with its name. */
export function sharedIds(
  declarations: ReadonlyMap<string, Declaration>,
  registry: BlockRegistry,
  check: BlockRule,
): Map<string, string> {
  const ruled = [...registry.blocks.values()].filter(({ declaration }) => declaration?.names);
  const declarers = new Map(ruled.map((block) => [block.declaration?.reference, block]));
  const firsts = new Map<string, string>();
  const shared = new Map<string, string>();
  for (const { id, type, name } of declarations.values()) {
    const declarer = declarers.get(type);
    if (!declarer) continue;
    check(name && name.length <= MAX_NAME_LENGTH, 'Declaration names must have 1 to 64 characters.', id);
    const key = `${type} ${name.toLowerCase()}`;
    const first = firsts.get(key) ?? id;
    firsts.set(key, first);
    if (declarer.declaration?.names === 'shared') shared.set(id, first);
    else check(first === id, `Two ${plainLabel(declarer)} blocks use the name ${name}.`, id);
  }
  return shared;
}
