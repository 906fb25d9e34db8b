/*
 * Tests which NPC the inspector picks and what text it gives, in a real test world. The functions
 * are called directly, without the overlay or its key.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { npcServices } from '#game/npcs/testing/streetFight.ts';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { type InspectedWorld, inspectedNpc, inspectorText } from './npcInspector.ts';

test('it describes the nearest NPC ahead, else the nearest in range', async () => {
  const { world, player } = await createTestWorld();
  const inspected = world as unknown as InspectedWorld;
  const spawn = (z: number) => npcServices(world).spawn({ at: new V(0, 0, z) });
  expect(inspectorText(inspected)).toContain('Look toward an NPC within 100m');
  const behind = spawn(5);
  expect(inspectedNpc(inspected)).toBe(behind);
  // The player looks toward negative z, so both are ahead. The near one ranks about 30, while the
  // one behind, though only 5 m away, ranks about 1005.
  const [far, near] = [spawn(-60), spawn(-30)];
  expect(inspectedNpc(inspected)).toBe(near);
  // A dead NPC is skipped, so the choice moves on to the one at 60 m, still before the one behind.
  near.die();
  expect(inspectedNpc(inspected)).toBe(far);
  expect(inspectorText({ ...inspected, player, remote: {} })).toContain('Available in local play.');
});

test('it lists inheritance, patches and scores', async () => {
  // The addon patches only the civilian role. The hostage inherits from it, so the patch must show
  // up in the hostage's text too.
  const files = addonPackage(
    'nerves',
    `export default { id: 'nerves', version: '1.0.0', requires: ['npc@1'],
      install(api) { api.npc.roles.patch('civilian', { profile: { sight: 20 } }); } };`,
    { requires: ['addon:npc@1'] },
  );
  const { world, step } = await createTestWorld({ files });
  const npc = npcServices(world).spawn({ role: 'hostage', name: 'Ada', at: new V(0, 0, -5) });
  step();
  expect(inspectorText(world as unknown as InspectedWorld).split('\n')).toEqual([
    'F4 · NPC inspector',
    `Ada #${npc.id} · hostage`,
    'Equipped: hostage · matches brain',
    'Active: npc.wander',
    'Navigation: ready',
    'Inheritance: civilian → hostage',
    'Patch: nerves → civilian: profile.sight',
    'Override profile.sight: npc → nerves',
    'Behavior · weighted score · result',
    'npc.wander · 1 (×1) · running',
    'npc.surrender · 0 (×1) · ineligible',
  ]);
});
