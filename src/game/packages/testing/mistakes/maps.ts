// Mistakes in the definition of a map.
import { type Mistakes, map } from './mistake.ts';

export const MAP_MISTAKES: Mistakes = {
  'a map whose base names no districts': {
    files: map('no-districts', `bases: [{ id: 'reds', label: 'Reds' }], build() {}`),
    says: [
      'map:no-districts (maps/no-districts) unavailable: Invalid map package: no-districts ("bases[0].districts" must list the names of districts)',
    ],
  },
  'a map builder that returns nothing': {
    files: map('no-return', 'build() {}'),
    says: ['The round could not start: Map no-return: "build" must return the map'],
  },
  'a map without a height': {
    files: map('no-height', 'build: () => ({ heigthAt: () => 2 })'),
    says: [
      'The round could not start: Map no-height: the "heightAt" that "build" returns must be a function (x, z) that returns the height of the ground',
    ],
  },
  'misspelt places of a map': {
    files: map(
      'astray',
      `bases: [{ id: 'reds', districts: ['wolrd'] }],
  objectives: [{ id: 'middle', position: [0, 0] }],
  pickups: [{ at: 'wrld', item: 'rifle' }]`,
    ),
    says: [
      'map:astray (maps/astray): bases[0].districts names an unknown place "wolrd". Did you mean "world"? (at maps/astray/index.js:2)',
      'map:astray (maps/astray): objectives[0] needs a pos of { x, z } (at maps/astray/index.js:3)',
      'map:astray (maps/astray): pickups[0].at names an unknown place "wrld". Did you mean "world"? (at maps/astray/index.js:4)',
    ],
  },
  'a saved map that is damaged': {
    files: {
      ...map('torn', ''),
      'maps/torn/index.js': `import { documentMapDefinition } from '../../js/sdk/creator.js';
import { readDocument } from '../../js/sdk/files.js';
export default documentMapDefinition(await readDocument('maps/torn/torn.zbm'));`,
      'maps/torn/torn.zbm': '[]',
    },
    says: [
      'map:torn (maps/torn) unavailable: maps/torn/torn.zbm: Invalid Zembrick content header (at maps/torn/index.js:3)',
    ],
  },
  'an object of a map in code without a size': {
    files: {
      ...map('sizeless', ''),
      'maps/sizeless/index.js': `import { documentMapDefinition, newMap } from '../../js/sdk/creator.js';
const map = newMap({ id: 'sizeless', label: 'Sizeless' });
map.data.objects.push({ id: 'wall', type: 'block', position: [0, 1, 0], yaw: 0, color: 0 });
export default documentMapDefinition(map);`,
    },
    says: [
      'map:sizeless (maps/sizeless) unavailable: Invalid object transform: "size" must be three lengths above 0 and up to 10000 (object wall) (at maps/sizeless/index.js:4)',
    ],
  },
};
