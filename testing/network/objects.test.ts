// What joined players see of the world's objects.
import { expect, test } from 'vitest';
import { doorFromDefinition } from '#content/documents/doorFromDefinition.ts';
import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { DoorRecord } from '#simulation/doors/doorRecord.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { modePackage } from '../testContent.ts';
import { simulateNetwork } from './simulatedNetwork.ts';
import { createTestServer } from './testServer.ts';

test('joined players see every door, whatever its angles', async () => {
  const server = await createTestServer();
  const { doors, objects, objectDefinitions } = server.world;
  const { run, join } = simulateNetwork(server);
  const player = await join('Ann');
  const kit = objectDefinitions.list().filter(({ components }) => components.door);
  for (const [n, { id }] of kit.entries())
    objects.create(objectDefinitions.get(id), { position: [3 * n, 1.2, 8], rotation: [0, Math.PI, 0] });
  const widest = {
    label: 'Widest',
    size: [1, 2, 0.1],
    color: 0,
    components: { door: { openAngle: 0.95 * Math.PI } },
  };
  doors.create(doorFromDefinition(widest, { id: 'widest', position: [0, 1, -8], yaw: Math.PI / 2 }));
  run(0.2);
  expect(doors.list.length).toBeGreaterThan(5);
  expect(player.world.doors.list.map(({ id }) => id)).toEqual(doors.list.map(({ id }) => id));
});

test("a joined player's mode has the chosen option, though its number is rounded on the way", async () => {
  const options = [1, 1 / 16].map((value) => ({ value, label: `${value}` }));
  const fields = [{ id: 'gravity', type: 'select', label: 'Gravity', path: 'gravity', default: 1, options }];
  const mode = `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode { static sessionFields = ${JSON.stringify(fields)}; }`;
  const settings = { gravity: 1 / 16 };
  const server = await createTestServer({ settings }, { mode: 'moon', files: modePackage('moon', mode) });
  const { world } = await simulateNetwork(server).join('Ann');
  expect(world.mode?.settings).toMatchObject(settings);
});

test('a wall that becomes a doorway lets people through, and one that becomes a wall again does not', async () => {
  const server = await createTestServer();
  const { objects, objectDefinitions } = server.world;
  const wall = objects.create(objectDefinitions.get('fixtures.wall'), { position: [0, 1.5, -3] });
  const { run, join } = simulateNetwork(server, { latency: 50 });
  const { session, body, real, press, input } = await join('Ann');
  const walkInto = (asset?: string): number => {
    if (asset) expect(objects.action(wall, { type: 'replaceModel', asset })).toEqual({ ok: true });
    run(0.5);
    press('KeyW');
    run(1.5);
    input.down.clear();
    run(0.5);
    expect(body().pos.distanceTo(real().pos)).toBeLessThan(0.02);
    return real().pos.z;
  };
  expect(walkInto()).toBeGreaterThan(-3);
  expect(walkInto('construction:wall-door')).toBeLessThan(-4);
  body().yaw += Math.PI;
  expect(walkInto('construction:wall')).toBeLessThan(-3);
  expect(session.prediction.snaps).toBe(0);
});

test('an opening door throws nobody who runs through it, and rays meet it where it is drawn', async () => {
  const wall = { type: 'block', size: [6, 3, 0.3] } as const;
  const objects = [
    { ...wall, position: [-3.55, 1.5, -6] },
    { ...wall, position: [3.55, 1.5, -6] },
    { type: 'door', position: [0, 1.1, -6], size: [1.1, 2.2, 0.1] },
  ] as const;
  const server = await createTestServer({}, { mapData: { objects } });
  const { run, join } = simulateNetwork(server, { latency: 120 });
  const { session, world, real, press } = await join('Ann');
  const [door, drawn] = [server.world.doors.list[0], world.doors.list[0]] as [DoorRecord, DoorRecord];
  press('KeyW');
  press('ShiftLeft');
  for (let frame = 0; frame < 150; frame++) {
    if (real().pos.z < -4) server.world.doors.setOpen(door.id, true, real());
    run(1 / 60);
    expect(session.prediction.lastError).toBeLessThan(0.05);
    expect([drawn.solid.rect.cx, drawn.solid.rect.cz]).toEqual([drawn.pos.x, drawn.pos.z]);
  }
  expect(real().pos.z).toBeLessThan(-10);
});

test.each(['prop', 'object'])(
  'a %s lies still in the bed of a truck, also at odd tick rates',
  async (type) => {
    const server = await createTestServer({ tickRate: 64 });
    const { physics, objects, objectDefinitions } = server.world;
    const { run, join } = simulateNetwork(server, { latency: 60 });
    const { session, real, press, replicaOf } = await join('Ann');
    const { team } = real();
    const truck = server.world.addVehicle('zembrick-vehicles.pickup', team, 0, new V(0, 0, -45)) as Vehicle;
    run(1);
    const at = truck.toWorld(new V(0, 1.7, -1.3), new V());
    if (type === 'prop') physics?.addProp('crate', at);
    else objects.create(objectDefinitions.get('engine.crate'), { position: at.toArray() });
    run(1);
    truck.enter(real());
    press('KeyW');
    run(4);
    const seen = replicaOf(truck);
    const load = (): V => {
      const [prop] = session.props();
      const object = [...session.records.byId.values()].find((record) => record.type === 'object')?.replica;
      const { node } = (object?.entity ?? {}) as { node?: Object3D };
      return prop ? new V().setFromMatrixPosition(prop.matrix) : new V().copy(node?.position ?? new V());
    };
    const places: number[] = [];
    run(1, () => places.push(seen.toLocal(load(), new V()).z));
    expect(places[0]).toBeCloseTo(-1.7, 0);
    expect(Math.max(...places) - Math.min(...places)).toBeLessThan(0.02);
  },
);
