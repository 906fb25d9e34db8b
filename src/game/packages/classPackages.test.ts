import { expect, it } from 'vitest';
import { addonPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';

it('installs addons, items and maps that are instances of a class', async () => {
  const addon = `class Baton {
    kind = 'melee'; equip = 'melee'; name = 'Baton'; size = [1, 2];
    range = 2; arc = 1; swing = 0.5; hitAt = 0.2; knockback = 1;
    get damage() { return 30; }
  }
  class Law {
    id = 'law'; version = '1.0.0'; #role = { extends: 'soldier' }; #api;
    get provides() { return { roles: ['law.guard'], items: ['law.baton'] }; }
    get roles() { return this.#api.npc.roles; }
    install(api) {
      this.#api = api;
      this.roles.define('law.guard', this.#role);
      api.content.items.add('law.baton', new Baton());
    }
  }
  export default new Law();`;
  const map = `class Yard {
    label = 'Yard'; blocks = {}; #size = 20;
    get id() { return 'yard'; }
    build() {
      const bounds = { minX: -this.#size, maxX: this.#size, minZ: -this.#size, maxZ: this.#size };
      return { heightAt: () => 0, bounds, layout: { blocks: [] }, anchors: {}, interest: [], spawnPoints: [{ x: 0, y: 0, z: 0 }] };
    }
  }
  export default new Yard();`;
  const files = {
    ...addonPackage('law', addon),
    'maps/yard/manifest.json': '{ "id": "yard", "version": "1.0.0", "entry": "index.js" }',
    'maps/yard/index.js': map,
  };
  const { world } = await createTestWorld({ map: 'yard', files });
  expect(world.itemDef('law.baton')).toMatchObject({ damage: 30 });
  const { bounds, def } = world.map;
  expect([world.packages.roles.has('law.guard'), bounds.maxX, def.id]).toEqual([true, 20, 'yard']);
});
