import { expect, test } from 'vitest';
import { WorldVisuals } from '#client/presentation/visuals/worldVisuals.ts';
import type { PICKUP_STATE } from '#game/replication/objectStates.ts';
import { BoxGeometry, Group, Mesh, type Object3D, PointLight } from '#scene/three.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import { OBJECT_REPLICA, PICKUP_REPLICA } from './objectReplicas.ts';
import type { ReplicaHost } from './replicaKind.ts';

test('a pickup frees the geometry of each item that it showed', () => {
  let inUse = 0;
  const pickup = () => {
    const geometry = new BoxGeometry();
    inUse++;
    geometry.addEventListener('dispose', () => inUse--);
    return new Group().add(new Mesh(geometry));
  };
  const world = { scene: new Group(), presentation: { node: () => new Group(), pickup } };
  const host = { world } as unknown as ReplicaHost;
  const fieldsOf = (cash: number): StateOf<typeof PICKUP_STATE> => ({
    appearance: { item: null, cash, ring: false },
    transform: { position: [0, 0, 0], rotation: [0, 0, 0, 1], anchor: null },
  });
  const replica = PICKUP_REPLICA.create(host, { id: 1, type: 'pickup', fields: fieldsOf(10) });
  if (!replica) throw new Error('No replica');
  for (const cash of [10, 20]) {
    PICKUP_REPLICA.apply?.(host, replica, fieldsOf(cash), new Set(['appearance']));
    expect(inUse).toBe(1);
  }
  PICKUP_REPLICA.remove?.(host, replica);
  expect([inUse, world.scene.children]).toEqual([0, []]);
});

test('a pickup shows the attachments of a gun and the colour of clothes', () => {
  const shown: unknown[] = [];
  const pickup = ({ color, def }: ItemInstance) => {
    shown.push(color ?? ('attachmentIds' in def && def.attachmentIds));
    return new Group();
  };
  const host = { world: { presentation: { pickup } } } as unknown as ReplicaHost;
  const replica = { entity: { group: new Group(), model: new Group(), ring: false, seed: 0 } };
  for (const look of [
    { item: 'rifle', attachments: ['redDot', 'unknown'] },
    { item: 'cap', color: 0x112233 },
  ]) {
    const appearance = { cash: null, ring: false, ...look };
    PICKUP_REPLICA.apply?.(host, replica as never, { appearance } as never, new Set(['appearance']));
  }
  expect(shown).toEqual([['redDot'], 0x112233]);
});

test('a pickup that was dropped lies on the ground', () => {
  const model = new Group();
  model.position.y = 0.55;
  const pickup = () => Object.assign(new Group().add(model), { model });
  const host = { world: { presentation: { pickup } } } as unknown as ReplicaHost;
  const replica = { entity: { group: new Group(), model: new Group(), ring: false, seed: 0 } };
  const appearance = { item: 'rifle', cash: null, ring: false };
  PICKUP_REPLICA.apply?.(host, replica as never, { appearance } as never, new Set(['appearance']));
  expect(model.position.y).toBe(0);
});

test('an open door with a light shines, and its leaf is not drawn twice', () => {
  const presentation = new WorldVisuals(new Group());
  const world = { scene: new Group(), presentation, objects: { replicas: new Map() } };
  const host = { world } as unknown as ReplicaHost;
  const light = { type: 'point', color: 0xffffff, intensity: 1, range: 5 };
  const definition = { size: [1, 2, 0.1], color: 0, physics: { mode: 'fixed' }, components: { light } };
  const state = { id: 1, definition, position: [0, 1, 0], rotation: [0, 0, 0], on: true, door: 'gate' };
  OBJECT_REPLICA.apply?.(host, { entity: {} } as never, { state } as never, new Set(['state']));
  const shown: Object3D[] = [];
  world.scene.traverseVisible((node) => shown.push(node));
  expect(shown.some((node) => node instanceof PointLight)).toBe(true);
  expect(shown.some((node) => node instanceof Mesh)).toBe(false);
});
