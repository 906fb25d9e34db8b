// The import rules of `src/`: a file imports only from its own layer and the layers below it, and neither files nor the
// top-level folders of a layer import each other in a cycle.
import { posix } from 'node:path';

/** From the bottom up. Layers on the same level don't import each other. */
const LEVELS: readonly (readonly string[])[] = [
  ['core'],
  ['content'],
  ['scene', 'session'],
  ['simulation'],
  ['game'],
  ['sdk'],
  ['client'],
  ['studio'],
  ['desktop', 'server', 'masterList'],
];
const LEVEL_OF = new Map(LEVELS.flatMap((layers, level) => layers.map((layer) => [layer, level] as const)));
/** These layers run in a browser and in Node; their Node-only files are named `*.node.ts`. */
const PORTABLE = new Set(['core', 'content', 'scene', 'session', 'simulation', 'game', 'sdk']);

const IMPORT =
  /^\s*(?:import|export)\b(?:[^'"`;]*?\bfrom)?\s*['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/gm;

/** For each node, its targets, each with an import that causes the edge. */
type Graph = Map<string, Map<string, string>>;

const isTestCode = (file: string): boolean => /\.(test|bench)\.tsx?$|\/testing\//.test(file);
const layerOf = (file: string): string => file.split('/')[0] ?? '';
/** The top-level folder inside the layer; undefined for a file directly in the layer. */
const folderOf = (file: string): string | undefined => /^[^/]+\/[^/]+(?=\/)/.exec(file)?.[0];

/** Returns one sentence for each violation. `sources` maps paths relative to `src/`, with forward slashes, to text. */
export function findViolations(sources: ReadonlyMap<string, string>): string[] {
  const violations: string[] = [];
  const files: Graph = new Map();
  const folders: Graph = new Map();
  for (const [file, text] of sources) {
    if (!LEVEL_OF.has(layerOf(file))) {
      violations.push(`${file}: "${layerOf(file)}" is not a layer`);
      continue;
    }
    for (const match of text.matchAll(IMPORT)) {
      const specifier = match[1] ?? match[2] ?? '';
      const target = resolveImport(file, specifier);
      const problem = importProblem(file, target, sources);
      if (problem) violations.push(`${file} imports ${specifier}, ${problem}`);
      if (!sources.has(target)) continue;
      addEdge(files, file, target, '');
      const [from, to] = [folderOf(file), folderOf(target)];
      if (from && to && from !== to && layerOf(file) === layerOf(target) && !isTestCode(file)) {
        addEdge(folders, from, to, `\n    ${file} imports ${target}`);
      }
    }
  }
  return [
    ...violations,
    ...findCycles(files).map((cycle) => `import cycle: ${cycle}`),
    ...findCycles(folders).map((cycle) => `folder cycle: ${cycle}`),
  ];
}

/** Returns a path relative to `src/`, or the specifier prefixed with `package:` for a library or a Node module. */
function resolveImport(file: string, specifier: string): string {
  if (specifier.startsWith('#testing/')) return `../${specifier.slice(1)}`;
  if (specifier.startsWith('#')) return specifier.slice(1);
  return specifier.startsWith('.') ? posix.join(posix.dirname(file), specifier) : `package:${specifier}`;
}

function importProblem(
  file: string,
  target: string,
  sources: ReadonlyMap<string, string>,
): string | undefined {
  if (target.startsWith('../tools/')) return 'but shared test support belongs in testing/';
  if (isTestCode(file)) return undefined;
  const layer = layerOf(file);
  const needsNode = target.startsWith('package:node:') || target.endsWith('.node.ts');
  if (needsNode && PORTABLE.has(layer) && !file.endsWith('.node.ts'))
    return 'but its layer also runs in a browser';
  // The product's name and version are stored in `package.json` only.
  if (target.startsWith('../')) return target === '../package.json' ? undefined : 'which is outside src/';
  if (!sources.has(target)) return undefined;
  if (isTestCode(target)) return 'which is test code';
  const distance = (LEVEL_OF.get(layerOf(target)) ?? 0) - (LEVEL_OF.get(layer) ?? 0);
  if (distance > 0) return 'from a higher layer';
  return distance === 0 && layerOf(target) !== layer ? 'from a layer on the same level' : undefined;
}

function addEdge(graph: Graph, from: string, to: string, cause: string): void {
  graph.set(from, (graph.get(from) ?? new Map()).set(to, cause));
}

/** Depth-first search; each back edge is reported as one cycle, followed by the causes of its edges. */
function findCycles(graph: Graph): string[] {
  const cycles: string[] = [];
  const visited = new Set<string>();
  const stack: string[] = [];
  function visit(node: string): void {
    if (stack.includes(node)) {
      const cycle = [...stack.slice(stack.indexOf(node)), node];
      const causes = cycle.map((from, n) => graph.get(from)?.get(cycle[n + 1] ?? '') ?? '');
      cycles.push(cycle.join(' → ') + causes.join(''));
    }
    if (visited.has(node)) return;
    visited.add(node);
    stack.push(node);
    for (const target of graph.get(node)?.keys() ?? []) visit(target);
    stack.pop();
  }
  for (const node of graph.keys()) visit(node);
  return cycles;
}
