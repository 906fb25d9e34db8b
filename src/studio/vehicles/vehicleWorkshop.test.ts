// The whole way of a car: from its model file through the workshop and the exported addon to a drive in the game.
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { setInstalledAddons } from '#content/packages/installedAddons.ts';
import { exportVehicleFiles } from '#content/projects/vehicles/exportVehicles.ts';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { V } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { BoxGeometry } from '#scene/three.ts';
import { bundledPackage } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { controllerWarning } from './editing/controllerWarning.ts';
import { importBuffer } from './editing/model.ts';
import { panelActions } from './editing/panelActions.ts';
import { setPivot } from './editing/pivots.ts';
import { createVehicleFiles } from './editing/projectFiles.ts';
import { anchorsOf, draftOf, partsOf, wheelsOf } from './editing/vehicleDraft.ts';
import { selectVehicle } from './editing/vehicleList.ts';
import { sampleCar } from './testing/sampleCar.ts';
import { VehicleWorkshop } from './vehicleWorkshop.ts';

beforeEach(() => {
  vi.stubGlobal('zembrickStudio', { dirty() {} });
  onTestFinished(() => void vi.unstubAllGlobals());
});

async function importFor(
  preset: string,
  options?: Parameters<typeof sampleCar>[0],
): Promise<VehicleWorkshop> {
  const workshop = new VehicleWorkshop();
  workshop.page.actions = panelActions(workshop);
  workshop.store.load({ ...workshop.project, vehicles: [newVehicle(preset)] });
  await importBuffer(workshop, new Uint8Array(await sampleCar(options)).buffer, 'model.glb');
  return workshop;
}

const importCar = (options?: Parameters<typeof sampleCar>[0]) => importFor('car', options);

it('refuses a model with which the project could not be saved', async () => {
  const workshop = await importCar();
  const model = { name: 'large.glb', data: 'A'.repeat(80 * 1024 * 1024) };
  workshop.store.change(({ vehicles }) => vehicles.push({ ...newVehicle('car'), id: 'large', model }));
  const car = new Uint8Array(await sampleCar()).buffer;
  await expect(importBuffer(workshop, car, 'other.glb')).rejects.toThrow('Vehicle models exceed 80 MiB');
  expect(workshop.current.model?.name).toBe('model.glb');
});

it('a typed configuration is saved, and one that is refused stays where it is', async () => {
  const vehicleSave = vi.fn(async (_text: string) => ({ name: 'pack.zbvehicles' }));
  vi.stubGlobal('zembrickStudio', { dirty() {}, vehicleSave });
  const workshop = await importCar();
  const { page, store } = workshop;
  const files = createVehicleFiles(workshop, { stop() {} });
  const saved = () => JSON.parse(vehicleSave.mock.lastCall?.[0] ?? '').vehicles[0];
  const typed = (accel: unknown) => JSON.stringify({ ...workshop.draft, accel });

  workshop.typedDefinition = typed(7);
  expect(store.dirty).toBe(true);
  await files.save();
  expect(saved().definition.accel).toBe(7);
  expect([page.status, store.dirty]).toEqual(['Saved pack.zbvehicles', false]);

  workshop.change((_, entry) => Object.assign(entry, { label: 'Buggy' }));
  const refused = typed('fast');
  workshop.typedDefinition = refused;
  await files.save();
  expect(saved()).toMatchObject({ label: 'Buggy', definition: { accel: 7 } });
  expect(page.status).toMatch(/^Saved pack.zbvehicles. The file lacks the typed configuration: .*accel/);
  for (const leave of [() => selectVehicle(workshop, 0), () => files.export()])
    await expect(leave()).rejects.toThrow("can't be applied. Correct it, or undo");
  expect([workshop.typedDefinition, store.dirty]).toEqual([refused, true]);
});

it('a hand-written definition may say only how the model is placed', async () => {
  const workshop = await importCar();
  workshop.change((draft) => Object.assign(draft, { model: { scale: 2 } }));
  expect(workshop.report?.errors).toEqual([]);
  workshop.typedDefinition = JSON.stringify({ ...workshop.draft, accel: 7 });
  workshop.applyDefinition();
  expect(workshop.draft).toMatchObject({ accel: 7, model: { scale: 2 } });
});

it('keeps the last collision box and the driver, also when a script calls the actions', async () => {
  const workshop = await importCar();
  const { page, project } = workshop;
  for (const [action, reason] of [
    ['remove-collision', 'Keep at least one collision box.'],
    ['remove-seat', 'Keep the driver or helm seat.'],
  ] as const) {
    page.action(action)?.run();
    expect(page.status).toBe(reason);
  }
  expect(workshop.project).toBe(project);
});

it('warns of a controller that nothing installed has, which blocks neither test nor export', async () => {
  setInstalledAddons([
    { id: 'hover', provides: { vehicleControllers: ['hover.pad'] }, packageManifest: {} } as never,
  ]);
  onTestFinished(() => setInstalledAddons([]));
  const workshop = await importCar();
  const warningFor = (controller: string) => {
    workshop.change((draft) => Object.assign(draft, { controller }));
    expect(workshop.report?.ok).toBe(true);
    return controllerWarning(workshop.draft);
  };
  expect(['car', 'hover.pad', 'hover.pat', 'boat'].map(warningFor)).toEqual([
    undefined,
    undefined,
    expect.stringContaining('has "hover.pat". Did you mean "hover.pad"?'),
    expect.stringContaining('"boat" can\'t drive'),
  ]);
});

it('objects and weapons that are chosen but not applied are saved, and kept when something else is selected', async () => {
  const vehicleSave = vi.fn(async (_text: string) => ({ name: 'pack.zbvehicles' }));
  vi.stubGlobal('zembrickStudio', { dirty() {}, vehicleSave });
  const workshop = await importCar();
  const { store, unapplied } = workshop;
  const files = createVehicleFiles(workshop, { stop() {} });
  await files.save();

  workshop.selectPart('wheel_FL');
  unapplied.nodes = ['Body'];
  workshop.selectPart('wheel_FR');
  workshop.unapplied.nodes = ['Wheel-Front-Left'];
  workshop.unapplied.weapons = ['mg'];
  expect(store.dirty).toBe(true);
  await files.save();
  const { definition } = JSON.parse(vehicleSave.mock.lastCall?.[0] ?? '').vehicles[0];
  expect(definition).toMatchObject({
    rig: { parts: { wheel_FL: { nodes: ['Body'] }, wheel_FR: { nodes: ['Wheel-Front-Left'] } } },
    seats: [{ weapons: ['mg'] }, {}],
  });
  expect(store.dirty).toBe(false);
});

async function installCar({ project }: VehicleWorkshop) {
  const pack = exportVehicleFiles({ ...project, id: 'garage', packageConfigured: true });
  const { world, player, step } = await createTestWorld({ files: bundledPackage(pack) });
  const { vehicles } = (world.mode as GameMode).game;
  await vehicles.ready('garage.car');
  const { x, y, z } = player.pos;
  return { player, step, vehicles, car: vehicles.create('garage.car', { at: { x: x + 4, y, z } }) };
}

it.each([0.5, 1, 2, 3])(
  'a car at scale %d has its driver inside, stands on its wheels, drives, and lets people out',
  async (scale) => {
    const workshop = await importCar();
    workshop.transformModel({ scale });
    expect(workshop.report).toMatchObject({ ok: true, warnings: { length: scale === 1 ? 0 : 1 } });
    const seat = anchorsOf(workshop.draft).get('seat0')?.position;
    expect(workshop.preview.bounds().containsPoint(new V(...(seat ?? [])))).toBe(true);

    const { step, player, vehicles, car } = await installCar(workshop);
    step(1);
    expect(Math.abs(car.pos.y)).toBeLessThan(0.02);
    vehicles.enter(player, car);
    vehicles.exit(player);
    expect(Math.abs(player.pos.x - car.pos.x)).toBeGreaterThan(0.9 * scale + player.radius);
    vehicles.enter(player, car, { reach: 10 });
    player.input.moveY = 1;
    const start = car.pos.z;
    step(4);
    expect(car.pos.z - start).toBeGreaterThan(30);
  },
);

/** A box that stands on the ground, with four wheels. */
const importBox = (preset: string, ...[width, height, length]: [number, number, number]) =>
  importFor(preset, { body: new BoxGeometry(width, height, length).translate(0, height / 2 - 1, 0) });

/** Gives each part one of these objects, and leaves the pivots as in the preset. */
const fillParts = (workshop: VehicleWorkshop, ...objects: string[]) =>
  workshop.change((draft) => {
    for (const part of partsOf(draft).values()) part.nodes = objects.splice(0, 1);
  });

it.each<[string, [number, number, number], string, string]>([
  ['heli', [9.5, 2.8, 10.5], 'tailRotor', 'The rotor lies behind the tail rotor'],
  ['motorboat', [2.2, 1, 7], 'propeller', 'The motor lies behind the propeller'],
])('a %s that faces backward is reported', async (preset, size, rearPart, fault) => {
  const workshop = await importBox(preset, ...size);
  expect(workshop.page.status).toContain('Resolve missing required parts');
  fillParts(workshop, 'Body', 'Wheel-Front-Left', 'wheelbackright');
  expect([workshop.page.status, workshop.report]).toEqual(['Ready', { ok: true, errors: [], warnings: [] }]);
  workshop.change((draft) => setPivot(draft, rearPart, [0.2, 2, 5]));
  expect(workshop.report?.warnings).toEqual([`${fault}: press Turn Y +90° twice.`]);
});

it('a boat that is too long for its deck is reported, and not its draught', async () => {
  const workshop = await importBox('motorboat', 2.2, 1, 7);
  fillParts(workshop, 'Wheel-Front-Left', 'wheelbackright');
  expect(workshop.report?.warnings).toEqual([]);
  workshop.transformModel({ scale: 2, offset: [0, -1.5, 0] });
  expect(workshop.report?.warnings).toEqual([expect.stringContaining('m long, but it is 14.0 m long.')]);
});

it('a collision box that people would walk through is reported', async () => {
  const workshop = await importCar();
  workshop.change((draft) => draft.hitBoxes?.push({ x: 0, y: 1, z: -2, w: 1.8, h: 1, l: 1 }));
  expect(workshop.report?.warnings).toEqual([expect.stringContaining('beyond Box 1')]);
  workshop.change((draft) => Object.assign(draft.hitBoxes?.[0] ?? {}, { z: -0.2, l: 4.6 }));
  expect(workshop.report?.warnings).toEqual([]);
  // A file written by hand may leave them to the kind of vehicle.
  workshop.change((draft) => void delete draft.hitBoxes);
  expect(workshop.report?.warnings).toEqual([]);
});

it('a wheel that drives with another radius than it shows is reported', async () => {
  const workshop = await importCar();
  workshop.change((draft) => Object.assign(wheelsOf(draft)[1] ?? {}, { radius: 0.2 }));
  expect(workshop.report?.warnings).toEqual([
    'The wheels have other radii in the model than under Movement and physics: wheel_FR 0.40 m.',
  ]);
});

it('objects that are assigned by hand bring the pivots and wheels along, as on import', async () => {
  const workshop = await importCar();
  const imported = structuredClone(workshop.draft);
  const preset = draftOf(newVehicle('car'));
  workshop.change((draft) => Object.assign(draft, { rig: preset.rig, physics: preset.physics }));
  for (const [id, { nodes }] of partsOf(imported)) {
    workshop.partId = id;
    workshop.unapplied.nodes = nodes;
    await workshop.page.run('assign-part');
  }
  expect(workshop.draft).toMatchObject({ rig: { parts: imported.rig?.parts }, physics: imported.physics });
});

it('a newer version of a model keeps the objects and pivots that were chosen by hand, and the same one resets them', async () => {
  const workshop = await importCar();
  workshop.change((draft) => {
    Object.assign(partsOf(draft).get('wheel_FL') ?? {}, { nodes: ['Wheel-Front-Left', 'Body'] });
    setPivot(draft, 'wheel_RR', [-0.9, 0.5, -1.3]);
  });
  const { rig } = structuredClone(workshop.draft);
  const higher = await sampleCar({ body: new BoxGeometry(1.8, 1.2, 4) });
  const importHigher = () => importBuffer(workshop, new Uint8Array(higher).buffer, 'model.glb');
  await importHigher();
  expect(workshop.draft.rig).toEqual(rig);
  await importHigher();
  expect(partsOf(workshop.draft).get('wheel_RR')?.pivot).toEqual([-0.9, 0.4, -1.4]);
});

it.each([
  ['car', [0, -0.4, 0], '0.40 m too low', [0, 0, 0]],
  ['car', [-2, 0, 0], '2.0 m away from its collision boxes', [0, 0, 0]],
  ['heli', [12, 0.5, -8], '0.50 m too high and 13.0 m away from its collision boxes', [0, 0, -3.1]],
] as const)(
  'a %s whose model is at %s is reported with the right place',
  async (preset, at, fault, right) => {
    const workshop = await (preset === 'car' ? importCar() : importBox(preset, 2, 2.8, 10));
    const advice = `The model is ${fault}. Change the Model offset to ${right.join(' / ')}.`;
    workshop.transformModel({ offset: [...at] });
    expect(workshop.report?.warnings).toContain(advice);
    workshop.transformModel({ offset: [...right] });
    expect(workshop.report?.warnings.join()).not.toContain('offset');
  },
);

it('a jet without landing gear is ready after the advice', async () => {
  const workshop = await importBox('jet', 2, 2, 9.5);
  fillParts(workshop, 'Body');
  const missing = ['gear', 'wheel_FL', 'wheel_FR', 'wheel_N'];
  expect(workshop.report).toEqual({
    ok: false,
    errors: ['Choose model objects for gear'],
    warnings: [
      `If the model has no ${missing.join(', ')}, delete them from "parts" and "requiredParts" under Advanced configuration.`,
    ],
  });
  const typed = JSON.parse(workshop.definitionText);
  for (const id of missing) delete typed.rig.parts[id];
  typed.requiredParts = ['air'];
  workshop.typedDefinition = JSON.stringify(typed);
  workshop.applyTyped();
  expect(workshop.report).toEqual({ ok: true, errors: [], warnings: [] });
});

it('a motorcycle is ready after the advice', async () => {
  const workshop = await importCar();
  workshop.change((draft) => {
    for (const id of ['wheel_FR', 'wheel_RR']) Object.assign(partsOf(draft).get(id) ?? {}, { nodes: [] });
  });
  expect(workshop.report?.warnings).toContain(
    'If the model has no wheel_FR, wheel_RR, delete them from "parts", "wheels" and "requiredParts" under Advanced configuration.',
  );
  const { rig, physics, requiredParts, ...typed } = JSON.parse(workshop.definitionText);
  const { wheel_FL, wheel_RL } = rig.parts;
  const [front, , rear] = physics.wheels;
  workshop.typedDefinition = JSON.stringify({
    ...typed,
    rig: { ...rig, parts: { wheel_FL, wheel_RL } },
    physics: { ...physics, wheels: [front, rear] },
    requiredParts: ['wheel_FL', 'wheel_RL'],
  });
  workshop.applyTyped();
  expect(workshop.report).toEqual({ ok: true, errors: [], warnings: [] });
});

it('wheels whose objects share one origin turn about their middles, and follow the model', async () => {
  const workshop = await importCar({ sharedOrigin: true });
  const wheels = () => wheelsOf(workshop.draft).map(({ position = [], radius = 0 }) => [...position, radius]);
  const near = (values: number[]) => values.map((value) => expect.closeTo(value));
  const expected = wheelsOf((await importCar()).draft).map(({ position = [] }) => [...position, 0.4]);
  expect(wheels()).toEqual(expected.map(near));
  workshop.transformModel({ scale: 2 });
  expect(wheels()).toEqual(expected.map((values) => near(values.map((value) => 2 * value))));
  const { car, step } = await installCar(workshop);
  step(1);
  expect(Math.abs(car.pos.y)).toBeLessThan(0.02);
});

it.each([
  ['Turn Y', 'rotate-y', []],
  ['Roll Z', 'rotate-z', ['rotate-x', 'rotate-x', 'rotate-x']],
])('a car that faces backward is turned round by the advice to press %s', async (button, action, upright) => {
  const workshop = await importCar({ backward: true, zUp: upright.length > 0 });
  for (const turn of upright) await workshop.page.run(turn);
  expect(workshop.report?.warnings).toEqual([
    `The front wheels lie behind the rear wheels: press ${button} +90° twice.`,
  ]);
  for (let n = 0; n < 2; n++) await workshop.page.run(action);
  expect(workshop.report).toEqual({ ok: true, errors: [], warnings: [] });
  const wheel = workshop.preview.objects().get('Wheel-Front-Left')?.getWorldPosition(new V());
  expect(wheel?.toArray()).toEqual([expect.closeTo(0.9), expect.closeTo(0.4), expect.closeTo(1.4)]);
  expect(wheelsOf(workshop.draft)[0]?.position).toEqual([0.9, 0.4, 1.4]);
});

it.each([
  [1, 'three times', 'Turn Y', 'rotate-y', []],
  [3, 'once', 'Turn Y', 'rotate-y', []],
  [1, 'three times', 'Roll Z', 'rotate-z', ['rotate-x', 'rotate-x', 'rotate-x']],
])(
  'a car turned sideways (%d × 90°) is turned back by the advice to press %s %s',
  async (turns, times, button, action, upright) => {
    const workshop = await importCar({ zUp: upright.length > 0 });
    for (const turn of upright) await workshop.page.run(turn);
    for (let n = 0; n < 4; n++) {
      const advice = `The front wheels lie beside the rear wheels: press ${button} +90° ${times}.`;
      if (n === turns) expect(workshop.report?.warnings).toEqual([advice]);
      await workshop.page.run(action);
    }
    expect(workshop.report?.warnings).toEqual([]);
  },
);

it('a size typed in several steps is the same as in one, and undone as a whole', async () => {
  const [direct, stepwise] = [await importCar(), await importCar()];
  for (const workshop of [direct, stepwise])
    workshop.change((draft) => Object.assign(wheelsOf(draft)[0] ?? {}, { radius: 0.3 }));
  const before = structuredClone(direct.draft);
  direct.transformModel({ scale: 3 });
  for (const scale of [1.7, 0, 0.013, 3]) stepwise.transformModel({ scale });
  expect(stepwise.draft).toEqual(direct.draft);
  expect(wheelsOf(direct.draft).map(({ radius }) => radius)).toEqual([0.9, 1.2, 1.2, 1.2]);
  expect(direct.draft.seats?.[0]?.camera?.dist).toBeGreaterThan(15);
  direct.store.undo();
  expect(direct.draft).toEqual(before);
});

it.each([
  ['car', 'centimetres', 100],
  ['car', 'feet', 3.28],
  ['heli', 'centimetres', 100],
])("a %s's settings in metres keep their size when a model in %s is scaled down", async (preset, _, unit) => {
  const body = preset === 'heli' ? new BoxGeometry(9.5, 2.8, 10.5).translate(0, 0.4, 0) : undefined;
  const workshop = await importFor(preset, { unit, body });
  const { radius, seats, rig } = structuredClone(workshop.draft);
  const hint = expect.stringContaining('Set the Model scale');
  expect(workshop.report?.warnings).toContainEqual(unit === 100 ? hint : expect.stringContaining('m beyond'));
  workshop.preview.fit();
  for (const scale of [0.5, 1 / unit]) workshop.transformModel({ scale });
  expect(workshop.preview.orbit.distance).toBeLessThan(40);
  expect(workshop.draft).toMatchObject({ radius, seats, rig: { anchors: rig?.anchors } });
  if (preset === 'car') expect(wheelsOf(workshop.draft)[0]?.radius).toBeCloseTo(0.4);
});
