import { expect, it } from 'vitest';
import { VEHICLE_RIGS } from '#content/stock/vehicleRigs.ts';
import { Box3, type Mesh, Vector3 } from '#scene/three.ts';
import { markingOf, tint } from './stockNodes.ts';
import { BOAT_MODELS, VEHICLE_MODELS } from './vehicleModels.ts';

it.each(['tank', 'heli', 'jet'] as const)('draws the %s in at most four calls, on the shared rig', (kind) => {
  const { group, parts, anchors } = VEHICLE_MODELS[kind](0xff0000);
  expect(group.getObjectsByProperty('isMesh', true).length).toBeLessThanOrEqual(4);
  expect(Object.keys(anchors).sort()).toEqual(Object.keys(VEHICLE_RIGS[kind].anchors).sort());
  for (const [id, part] of Object.entries(parts))
    expect(new Box3().setFromObject(part).isEmpty(), id).toBe(false);
  expect(Math.abs(new Box3().setFromObject(group).min.y)).toBeLessThan(0.1);
});

it("ends the tank's barrel at its muzzle", () => {
  const { group, anchors } = VEHICLE_MODELS.tank(0);
  expect(
    anchors.barrel!.getWorldPosition(new Vector3()).z - new Box3().setFromObject(group).max.z,
  ).toBeCloseTo(0.15);
});

it('mixes team colours in linear light', () => {
  expect([tint(0x5a6142, 0xff0000, 0.15), markingOf(0xff0000)]).toEqual([0x865a3d, 0xf30000]);
});

it('gives every rowboat its own geometry and the shared materials', () => {
  const [one, other] = [0, 1].map(() => BOAT_MODELS.rowboat!({ wood: 1, trim: 2 }).seatMeshes[0]![0] as Mesh);
  expect(one?.material).toBe(other?.material);
  expect(one?.geometry).not.toBe(other?.geometry);
});
