// Mistakes in items and weapon models.
import { addon, item, type Mistakes, unavailable } from './mistake.ts';

export const ITEM_MISTAKES: Mistakes = {
  'a misspelt field that a gun needs': {
    files: item('slow-gun', 'rifle', 'fireInterval: undefined, fireIntervall: 0.2'),
    says: [
      'items "slow-gun.thing" has an unknown field "fireIntervall"; did you mean "fireInterval"? (at addons/slow-gun/index.js:2)',
      'items "slow-gun.thing" needs a number as fireInterval; it counts as 0.3 (at addons/slow-gun/index.js:2)',
    ],
  },
  'a missing field of a melee weapon': {
    files: item('blunt', 'knife', 'swing: undefined'),
    says: ['items "blunt.thing" needs a number as swing; it counts as 0.7 (at addons/blunt/index.js:2)'],
  },
  'a text for a number': {
    files: item('texts', 'rifle', `recoil: '0.1'`),
    says: [unavailable('texts', 'items "texts.thing" needs a number as recoil')],
  },
  'a misspelt field of a projectile': {
    files: item('lame', 'rpg', 'projectile: { sped: 30 }'),
    says: [
      'items "lame.thing" has an unknown field "projectile.sped"; did you mean "speed"? (at addons/lame/index.js:2)',
      'items "lame.thing" needs a number as projectile.speed; it counts as 50 (at addons/lame/index.js:2)',
    ],
  },
  'misspelt ammunition': {
    files: item('no-rounds', 'rifle', `ammo: 'amo556'`),
    says: [
      'items "no-rounds.thing" has an unknown ammo "amo556"; did you mean "ammo556"? (at addons/no-rounds/index.js:2)',
    ],
  },
  'a slot that does not exist': {
    files: item('no-slot', 'rifle', `equip: 'primry'`),
    says: [
      'items "no-slot.thing" has an unknown equip "primry"; did you mean "primary"? (at addons/no-slot/index.js:2)',
    ],
  },
  'misspelt optional fields': {
    files: item(
      'pocketed',
      'rpg',
      `equip: undefined, equp: 'primary', projectile: { speed: 30, spalsh: {} }`,
    ),
    says: [
      'items "pocketed.thing" has an unknown field "equp"; did you mean "equip"? (at addons/pocketed/index.js:2)',
      'items "pocketed.thing" has an unknown field "projectile.spalsh"; did you mean "splash"? (at addons/pocketed/index.js:2)',
    ],
  },
  'an unknown kind of item': {
    files: item('kindless', 'rifle', `kind: 'gunn'`),
    says: [
      'items "kindless.thing" has an unknown kind "gunn"; did you mean "gun"? (at addons/kindless/index.js:2)',
    ],
  },
  'a weapon model without its version': {
    files: addon(
      'no-version',
      `api.content.weaponModels.add('no-version.model', { url: 'a.glb' });`,
      `{ weaponModels: ['no-version.model'] }`,
    ),
    says: [unavailable('no-version', 'Invalid weapon model definition: apiVersion must be 1')],
  },
  'weapon models with and without their files': {
    files: {
      ...addon(
        'gunless',
        `api.content.weaponModels.add('gunless.there', { apiVersion: 1, url: 'addons/gunless/there%20it%20is.glb?1' });
api.content.weaponModels.add('gunless.here', { apiVersion: 1, url: new URL('there it is.glb', import.meta.url).href });
api.content.weaponModels.add('gunless.away', { apiVersion: 1, url: 'addons/gunless/away.glb' });`,
        `{ weaponModels: ['gunless.there', 'gunless.here', 'gunless.away'] }`,
      ),
      'addons/gunless/there it is.glb': '',
    },
    says: [
      'weaponModels "gunless.away": There is no file "addons/gunless/away.glb" (at addons/gunless/index.js:4)',
    ],
  },
  'an item that is added twice': {
    files: addon(
      'twice',
      `for (const name of ['Key', 'Door key']) api.content.items.add('twice.key', { kind: 'misc', name });`,
      `{ items: ['twice.key'] }`,
    ),
    says: ['items "twice.key" is added twice. Only the first one counts (at addons/twice/index.js:2)'],
  },
  'an unknown model of a gun': {
    files: item('modelled', 'rifle', `model: 'rifel'`),
    says: [
      'items "modelled.thing" has an unknown model "rifel"; did you mean "rifle"? (at addons/modelled/index.js:2)',
    ],
  },
  'a misspelt view and sound of a gun': {
    files: item('silent', 'rifle', `view: 'rifel', sound: 'gunsht'`),
    says: [
      'items "silent.thing" has an unknown view "rifel"; did you mean "rifle"? (at addons/silent/index.js:2)',
      'items "silent.thing" has an unknown sound "gunsht"; did you mean "gunshot"? (at addons/silent/index.js:2)',
    ],
  },
};
