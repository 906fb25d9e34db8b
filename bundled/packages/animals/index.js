import { BEAR_BODY } from './bear.js';

/** @type {import('../../js/sdk/index.js').PackageManifest} */
export default {
  id: 'animals',
  version: '1.0.0',
  label: 'Animals',
  about: 'Example creature bodies and wildlife: an animated bear with a natural claw attack.',
  requires: ['npc@1'],
  provides: { bodies: ['bear'], roles: ['bear'] },
  install(api) {
    api.bodies.define('bear', BEAR_BODY);
    api.npc.roles.define('bear', {
      extends: 'hostile',
      label: 'Bear',
      body: 'bear',
      faction: 'wildlife',
      look: { outfit: [] },
      loadout: [],
      remove: ['npc.take-cover'],
      profile: { huntRadius: 40, sight: 50 },
    });
  },
};
