// Reads, validates and exports logic projects. A draft may be unfinished; everything else must compile.
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import { logicBundle } from '#content/projects/logic/logicBundle.ts';
import {
  INVALID_IDENTITY,
  isLogicProjectId,
  LOGIC_FORMAT_VERSION,
  type LogicProject,
  logicProjectOutline,
  MAX_BLOCKS,
  MAX_DEPTH,
  packageOfType,
  savedAt,
  savedBlocks,
  savedSlots,
  topBlocks,
} from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { LOGIC } from '../blocks/catalogue.ts';
import type { LogicProgram } from '../language/program.ts';
import { CompileError } from './compileError.ts';
import { compileLogicProject } from './compileProject.ts';

export const MAX_SCRIPTS = 30;
const MAX_LENGTH = { packageId: 64, packageName: 100, scriptName: 64, id: 128 };

const isText = (value: unknown, maxLength: number): value is string =>
  typeof value === 'string' && value.length <= maxLength;

type BlockCheck = (type: unknown) => boolean;

const isInstalled: BlockCheck = (type) => LOGIC.has(type);
/** For the shell, which runs no package code: the page has checked the blocks that packages add. */
const isEngineOrPackage: BlockCheck = (type) => LOGIC.has(type) || packageOfType(type) !== undefined;

export function readLogicProjectDraft(input: unknown, isKnown = isInstalled): LogicProject {
  const { version, id, name, kind, scripts } = fieldsOf(input);
  assert(version === LOGIC_FORMAT_VERSION, 'Unsupported Logic Workshop project version.');
  assert(
    isText(id, MAX_LENGTH.packageId) &&
      isText(name, MAX_LENGTH.packageName) &&
      (kind === 'mode' || kind === 'addon'),
    INVALID_IDENTITY,
  );
  assert(
    Array.isArray(scripts) && scripts.length > 0 && scripts.length <= MAX_SCRIPTS,
    'A project needs between 1 and 30 scripts.',
  );
  const [scriptIds, blockIds] = [new Set<string>(), new Set<string>()];
  for (const script of scripts) {
    const tab = fieldsOf(script);
    assert(
      isText(tab.id, MAX_LENGTH.id) &&
        tab.id &&
        !scriptIds.has(tab.id) &&
        isText(tab.name, MAX_LENGTH.scriptName) &&
        tab.name.trim() &&
        isRecord(tab.workspace),
      'The project contains an invalid script tab.',
    );
    scriptIds.add(tab.id);
    for (const block of topBlocks(tab)) checkBlock(block, 0, blockIds, tab.id, isKnown);
  }
  return { version, id, name, kind, scripts };
}

function checkBlock(
  given: unknown,
  depth: number,
  ids: Set<string>,
  scriptId: string,
  isKnown: BlockCheck,
): void {
  const block = fieldsOf(given);
  const { type, id } = block;
  const owner = packageOfType(type);
  if (owner !== undefined && !isKnown(type)) {
    throw new Error(
      `This project uses the block "${type}", which is not available. Install and enable the addon "${owner}" first.`,
    );
  }
  const fits = depth <= MAX_DEPTH && ids.size < MAX_BLOCKS;
  if (!fits || !isKnown(type) || !isText(id, MAX_LENGTH.id) || ids.has(id)) {
    const culprit = typeof id === 'string' ? id : undefined;
    throw new CompileError('The project contains an invalid or duplicated block.', scriptId, culprit);
  }
  ids.add(id);
  for (const slot of savedSlots(block)) {
    const child = savedAt(slot, 'block');
    if (child) checkBlock(child, depth + 1, ids, scriptId, isKnown);
    assert(!savedAt(slot, 'shadow'), 'Value slots use separate blocks.');
  }
  const next = savedAt(block, 'next', 'block');
  if (next) checkBlock(next, depth + 1, ids, scriptId, isKnown);
}

/** Validates a project, and returns it with its program. */
export function buildLogicProject(input: unknown): { project: LogicProject; program: LogicProgram } {
  const project = withIdentity(readLogicProjectDraft(input));
  return { project, program: compileLogicProject(project) };
}

function withIdentity(project: LogicProject): LogicProject {
  assert(isLogicProjectId(project.id), 'Use a lowercase package ID with letters, numbers and hyphens.');
  assert(project.name.trim(), 'Enter a package name.');
  return project;
}

export const validateLogicProject = (input: unknown): LogicProject => buildLogicProject(input).project;

export function exportLogicFiles(input: unknown): ExportBundle {
  const { project, program } = buildLogicProject(input);
  return logicBundle(project, program);
}

export const readDraftInShell = (input: unknown): LogicProject =>
  readLogicProjectDraft(input, isEngineOrPackage);

/** Only the page can compile a project with blocks of packages, and has done so. */
export function exportLogicFilesInShell(input: unknown): ExportBundle {
  const project = withIdentity(readDraftInShell(input));
  const { requires, hudCount } = logicProjectOutline(project);
  if (requires.length === 0) return exportLogicFiles(input);
  const versions = savedBlocks(project.scripts).map(({ type }) => LOGIC.get(type)?.apiVersion ?? 1);
  const needs = { packages: requires, scriptVersion: Math.max(...versions), huds: new Array(hudCount) };
  return logicBundle(project, needs);
}
