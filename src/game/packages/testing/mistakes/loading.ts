// Mistakes in manifests, exports and requirements.
import { reasonOf } from '#core/reasonOf.ts';
import { installedContent } from '#game/installedContent.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { addonPackage, modePackage } from '#testing/testContent.ts';
import { addon, assets, type Mistakes, map, mode } from './mistake.ts';

function failureOf(choose: () => unknown): readonly string[] {
  try {
    choose();
    return [];
  } catch (failure) {
    return [reasonOf(failure)];
  }
}

export const LOADING_MISTAKES: Mistakes = {
  'a script that never finishes loading': {
    files: modePackage('endless', 'setImmediate(globalThis.passTime); await new Promise(() => {});'),
    says: [
      'mode:endless (gamemodes/endless) unavailable: index.js is still loading after 30 seconds. Look for an "await" outside of functions',
    ],
  },
  'a script without a default export, of a mode': {
    files: modePackage('unexported-mode', 'export class Hill {}'),
    says: [
      `mode:unexported-mode (gamemodes/unexported-mode) unavailable: Mode unexported-mode must extend GameMode (index.js has no "export default class")`,
    ],
  },
  'a script without a default export, of an addon': {
    files: addonPackage('unexported-addon', 'export const addon = {}'),
    says: [
      `addon:unexported-addon (addons/unexported-addon) unavailable: Addon entry disagrees with manifest: unexported-addon (index.js has no "export default { … }")`,
    ],
  },
  'a script without a default export, of a map': {
    files: { ...map('unexported-map', ''), 'maps/unexported-map/index.js': 'export const id = 5;' },
    says: [
      `map:unexported-map (maps/unexported-map) unavailable: Invalid map package: unexported-map (its entry has no map as its default export)`,
    ],
  },
  'another version in the script': {
    files: addonPackage('outdated', `export default { id: 'outdated', version: '1.1.0' };`),
    says: [
      `addon:outdated (addons/outdated) unavailable: Addon entry disagrees with manifest: outdated (its version is "1.0.0" in the manifest, but "1.1.0" in index.js)`,
    ],
  },
  'another id in the script': {
    files: addonPackage('renamed', `export default { id: 'named', version: '1.0.0' };`),
    says: [
      `addon:renamed (addons/renamed) unavailable: Addon entry disagrees with manifest: renamed (its id is "renamed" in the manifest, but "named" in index.js)`,
    ],
  },
  'a missing manifest': {
    files: { 'addons/unlisted/index.js': 'export default {};' },
    says: [`addons/unlisted: There is no file "manifest.json"`],
  },
  'a comma too many in a manifest': {
    files: {
      ...addon('comma', ''),
      'addons/comma/manifest.json': `{\n  "id": "comma",\n  "version": "1.0.0",\n}`,
    },
    says: [`addons/comma: Invalid JSON (manifest.json:4): No comma may stand before a closing bracket`],
  },
  'a manifest for another folder': {
    files: addonPackage('misplaced', '', { type: 'mode' }),
    says: [
      `addons/misplaced: Invalid package manifest: addons/misplaced/manifest.json ("type" must be "addon" in this folder)`,
    ],
  },
  'a missing script': {
    files: {
      'addons/scriptless/manifest.json': '{ "id": "scriptless", "version": "1.0.0", "entry": "index.js" }',
    },
    says: [
      `addons/scriptless: Missing or unsafe package entry: addons/scriptless/manifest.json ("entry" names "index.js", which isn't there)`,
    ],
  },
  'a missing import': {
    files: addonPackage('importer', `import './rules.js';`),
    says: [
      `addon:importer (addons/importer) unavailable: Cannot find module './rules.js' imported from addons/importer/index.js (at addons/importer/index.js:1)`,
    ],
  },
  'a requirement that is not installed': {
    files: addonPackage('needy', '', { requires: ['addon:becon'] }),
    says: [`addon:needy unavailable: requires addon:becon`],
  },
  'a requirement without its type': {
    files: addonPackage('typeless', '', { requires: ['beacon'] }),
    says: [
      `addon:typeless unavailable: Invalid dependency (write "beacon" with its type, such as "addon:beacon")`,
    ],
  },
  'a misspelt member of an addon': {
    files: addonPackage(
      'uninstalled',
      `export default { id: 'uninstalled', version: '1.0.0',

  instal(api) {} };`,
    ),
    says: [
      'addon:uninstalled (addons/uninstalled): The game never uses "instal". Did you mean "install"? (at addons/uninstalled/index.js:3)',
    ],
  },
  'a requirement that only the script of an addon names': {
    files: addonPackage(
      'demanding',
      `export default { id: 'demanding', version: '1.0.0', requires: ['becon'] };`,
    ),
    says: [
      "addon:demanding (addons/demanding) unavailable: Package demanding requires becon, which isn't installed",
    ],
  },
  'a mode that other packages require and that does not load': {
    files: {
      ...modePackage('lost', 'export default 5'),
      ...mode('lost-heir', '', { requires: ['mode:lost'] }),
      ...addonPackage(
        'lost-addon',
        `export default { id: 'lost-addon', version: '1.0.0', install() { throw new Error('It runs'); } };`,
        { requires: ['mode:lost'] },
      ),
      ...map('lost-map', '', { requires: ['mode:lost'] }),
    },
    says: [
      'mode:lost (gamemodes/lost) unavailable: Mode lost must extend GameMode (import that class from "../../js/sdk/modes.js")',
      'addon:lost-addon (addons/lost-addon) unavailable: dependency mode:lost could not load',
      'map:lost-map (maps/lost-map) unavailable: dependency mode:lost could not load',
      'mode:lost-heir (gamemodes/lost-heir) unavailable: dependency mode:lost could not load',
    ],
  },
  'a mode that is chosen although its script failed': {
    files: modePackage('chosen-mode', 'export default 5'),
    play: ({ modes }) => failureOf(() => installedContent('mode', 'chosen-mode', modes)),
    says: [
      'mode:chosen-mode (gamemodes/chosen-mode) unavailable: Mode chosen-mode must extend GameMode (import that class from "../../js/sdk/modes.js")',
      'The mode "chosen-mode" could not be loaded: Mode chosen-mode must extend GameMode (import that class from "../../js/sdk/modes.js")',
    ],
  },
  'a map that is chosen although it has no manifest': {
    files: { 'maps/chosen-map/index.js': 'export default {};' },
    play: () => failureOf(() => installedContent('map', 'chosen-map', MAPS)),
    says: [
      'maps/chosen-map: There is no file "manifest.json"',
      'The map "chosen-map" could not be loaded: There is no file "manifest.json"',
    ],
  },
  'a mode that an addon and an asset pack require and that has an unknown role': {
    files: {
      ...mode('roleless', `static roles = { cook: { loadout: ['ladle'] } };`),
      ...assets('roleless-pack', `chair: { type: 'model', url: 'chair.glb' }`, {
        requires: ['mode:roleless'],
        characterModels: 'characters.json',
      }),
      'assetpacks/roleless-pack/chair.glb': '',
      'assetpacks/roleless-pack/characters.json': '{ "rolelessCook": { "url": "cook.glb" } }',
      ...addonPackage(
        'roleless-addon',
        `export default { id: 'roleless-addon', version: '1.0.0', install() { throw new Error('It runs'); } };`,
        { requires: ['mode:roleless'] },
      ),
    },
    says: [
      'mode:roleless (gamemodes/roleless) unavailable: Invalid NPC roles:\nRole cook (package mode.roleless): equipment: unknown item ladle',
      'addon:roleless-addon (addons/roleless-addon) unavailable: dependency mode:roleless could not load',
      'assets:roleless-pack (assetpacks/roleless-pack) unavailable: dependency mode:roleless could not load',
    ],
  },
  'a package in a folder of its folder': {
    files: { 'addons/unpacked/unpacked-main/manifest.json': '{}' },
    says: ['addons/unpacked: There is no file "manifest.json". Move the files out of "unpacked-main"'],
  },
  'several packages in one folder, as they were sent': {
    files: Object.fromEntries(['cars', 'guns'].map((id) => [`addons/ours/${id}/manifest.json`, '{}'])),
    says: ['addons/ours: There is no file "manifest.json". Move the folders out of "ours"'],
  },
};
