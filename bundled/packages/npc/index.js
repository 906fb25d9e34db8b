import { CALM_BEHAVIORS } from './calm.js';
import { COMBAT_BEHAVIORS } from './combat.js';
import { DANGER_SETTINGS, DangerSystem } from './danger.js';
import { baseRoles, ROLE_IDS } from './roles.js';

const BEHAVIORS = [...COMBAT_BEHAVIORS, ...CALM_BEHAVIORS];

/** @type {import('../../js/sdk/index.js').PackageManifest} */
export default {
  id: 'npc',
  version: '1.2.0',
  label: 'People',
  about:
    'Base roles (civilian, hostage, vendor, soldier, protector, follower, hostile, terrorist), their behaviors, and reactions to danger.',
  core: true,
  provides: { roles: ROLE_IDS, behaviors: BEHAVIORS.map(({ id }) => id), systems: ['npc'] },
  install(api) {
    for (const behavior of BEHAVIORS) api.npc.behaviors.define(behavior);
    const roles = baseRoles(api.content.outfits);
    for (const id of ROLE_IDS) api.npc.roles.define(id, roles[id]);
    api.systems.define('npc', { System: DangerSystem, settings: DANGER_SETTINGS, autoStart: true });
  },
};
