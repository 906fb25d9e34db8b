import { type ExportBundle, jsonFile } from '../addonFiles.ts';
import type { LogicProject } from './logicProject.ts';

/** What a manifest says about a compiled program. */
interface ProgramNeeds {
  readonly packages: readonly string[];
  readonly scriptVersion: number;
  readonly huds: readonly unknown[];
}

const ENTRY = 'index.js';

/** The files of the package that runs a valid project. */
export function logicBundle(
  project: LogicProject,
  { packages, scriptVersion, huds }: ProgramNeeds,
): ExportBundle {
  const { id, kind, name } = project;
  const factory = kind === 'mode' ? 'createLogicMode' : 'createLogicAddon';
  const manifest = {
    id,
    type: kind,
    label: name,
    version: '1.0.0',
    entry: ENTRY,
    ...(packages.length > 0 && { requires: packages.map((required) => `addon:${required}`) }),
    compatibility: { apis: { logicScripts: scriptVersion, ...(huds.length > 0 && { hudDocuments: 1 }) } },
    ...(kind === 'mode' && { apiVersion: 1 }),
  };
  const entry = [
    `import { ${factory} } from '../../js/sdk/logic.js';`,
    "import project from './logic.json' with { type: 'json' };",
    `export default ${factory}(project);`,
  ];
  return {
    id,
    files: [
      jsonFile('manifest.json', manifest),
      { path: 'package.json', text: '{"type":"module"}\n' },
      jsonFile('logic.json', project),
      { path: ENTRY, text: `${entry.join('\n')}\n` },
    ],
  };
}
