import { beforeEach, expect, it, vi } from 'vitest';
import { EYE_RELIEF_RANGE } from '#content/definitions/weapons/weaponDefinition.ts';
import { GUN_VIEWS } from '#content/stock/gunViews.ts';
import { ITEMS, type ItemDefinition } from '#content/stock/items.ts';
import { cloneData } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { box, glbOf } from '#scene/testing/glbFile.ts';
import { Box3, Euler, Matrix4, PerspectiveCamera, Raycaster, Vector2 } from '#scene/three.ts';
import { canInsert } from '#simulation/inventory/insertSlots.ts';
import { sampleGun } from '#testing/sampleGun.ts';
import { editActions } from './actions.ts';
import { ammoChoices, ammoForm, saveAmmo, setAmmo } from './editing/ammo.ts';
import { chooseBuiltinModel, importModel } from './editing/model.ts';
import { placeModel } from './editing/placeModel.ts';
import { editPoint } from './editing/points.ts';
import { createWeaponFiles } from './editing/projectFiles.ts';
import { quarterTurn } from './editing/quarterTurn.ts';
import { setAimFov, setFireRate, setPreset } from './editing/settings.ts';
import { setEyeRelief } from './editing/sight.ts';
import { selectWeapon } from './editing/weaponList.ts';
import { PreviewGestures } from './preview/previewGestures.ts';
import { WeaponPreview } from './preview/weaponPreview.ts';
import { WeaponWorkshop } from './weaponWorkshop.ts';

let workshop: WeaponWorkshop;
beforeEach(() => {
  vi.stubGlobal('zembrickStudio', { dirty() {} });
  workshop = new WeaponWorkshop();
  workshop.page.actions = editActions(workshop);
});

async function run(...names: string[]): Promise<void> {
  for (const name of names) await workshop.page.run(name);
}
const steps = () => workshop.store.history.undoSteps;
const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 4));
const importGlb = (bytes: Uint8Array) => importModel(workshop, new File([new Uint8Array(bytes)], 'gun.glb'));

/** The preview on a square surface of 1000 pixels. */
function openPreview() {
  const camera = new PerspectiveCamera(72, 1, 0.01);
  const preview = new WeaponPreview(workshop);
  const draw = (): PerspectiveCamera => {
    preview.update(camera);
    camera.updateMatrixWorld();
    return camera.clone();
  };
  const project = (point: V): Vector2 => {
    const { x, y } = point.clone().project(draw());
    return new Vector2(500 + 500 * x, 500 - 500 * y);
  };
  const rayThrough = ({ x, y }: Vector2): Raycaster => {
    const ray = new Raycaster();
    ray.setFromCamera(new Vector2(x / 500 - 1, 1 - y / 500), draw());
    return ray;
  };
  const gestures = new PreviewGestures(workshop, preview.handle, { project, rayThrough });
  const drag = (from: Vector2, ...path: Vector2[]): void => {
    gestures.press(from);
    for (const at of path) gestures.move(at);
    gestures.release(path.at(-1) ?? from);
  };
  return { draw, project, drag, gestures };
}

it('adds weapons under free ids, and keeps the selection in the list through undo', async () => {
  await run('add-launcher', 'undo');
  expect(workshop.current.id).toBe('ak');
  await run('redo', 'add-shotgun');
  await selectWeapon(workshop, 0);
  await run('remove', 'add-pistol');
  expect(workshop.project.weapons.map(({ id }) => id)).toEqual(['ak', 'weapon-3', 'weapon-4', 'weapon-5']);
  expect(workshop.project.weapons[1]?.definition).toMatchObject({ name: 'Custom launcher', model: 'rpg' });
  await run('remove', 'remove', 'remove', 'remove');
  expect(workshop.page.status).toBe('Keep at least one weapon in the pack');
});

it.each<[string, () => unknown]>([
  ['Fire rate must be more than 0', () => setFireRate(workshop, 0)],
  ['Fire rate must be more than 0', () => setFireRate(workshop, 1e-320)],
  ['Aim zoom must be between 8 and 100', () => setAimFov(workshop, 101)],
  ['Model size must be greater than zero', () => placeModel(workshop, { scale: 0 })],
  ['Expected finite', () => editPoint(workshop, { position: [Infinity, 0, 0] })],
  ['Keep a primary grip and at least one muzzle', () => workshop.page.actions['remove-point']?.run()],
  ['Add a Sight mount first', () => workshop.page.actions['sight-from-mount']?.run()],
  ['Base ammo stays unchanged', () => workshop.page.actions['edit-ammo']?.run()],
  ['Choose a valid glTF 2 GLB', () => importGlb(new Uint8Array(40))],
  ['needs a visible mesh', async () => importGlb(editGlb(await sampleGun(), (file) => delete file.meshes))],
  [
    'model file is damaged',
    async () => importGlb(editGlb(await sampleGun(), (file) => delete file.accessors)),
  ],
])('leaves no trace of refused edit %#', async (message, edit) => {
  const before = cloneData(workshop.project);
  await workshop.page.report(edit);
  expect(workshop.page).toMatchObject({ failed: true, status: expect.stringContaining(message) });
  expect([workshop.project, steps(), workshop.store.dirty]).toEqual([before, 0, false]);
});

it('edits barrels, hands and mounts', async () => {
  workshop.change(({ definition }) =>
    Object.assign(Object.assign(definition, { magazine: 1 }).weapon, { ammoPerEmitter: 2 }),
  );
  await run('add-muzzle');
  quarterTurn(workshop, 'point', 'y', 1);
  workshop.pointKey = 'muzzle:0';
  await run('remove-point', 'add-socket');
  setPreset(workshop, 'rifle');
  expect(workshop.current.definition).toMatchObject({
    magazine: 4,
    equip: 'primary',
    attachments: { optic: true, muzzle: true, underbarrel: true, magazine: true },
    weapon: {
      emitters: [{ id: 'muzzle1', direction: [-1, 0, 0] }],
      secondaryGrip: { position: [0, 0, -0.25] },
    },
  });
  await run('add-sight');
  expect(workshop.profile.sight).toEqual({ position: [0, 0.07, 0], eyeRelief: 0.3 });
  await run(...Array<string>(16).fill('add-muzzle'));
  expect([workshop.page.status, workshop.profile.emitters.length]).toEqual(['Maximum 16 muzzles', 16]);
});

it('keeps the aimed view when a sight is added or removed, and centres the sight', async () => {
  const { draw, project } = openPreview();
  await run('preview-ads');
  const { position, fov } = draw();
  expect(fov).toBe(ITEMS.glock.aimFov);
  await run('add-sight');
  expect(draw().position.toArray()).toEqual(near(...position));
  await run('align-left', 'align-near');
  expect(project(new V(...(workshop.profile.sight?.position ?? []))).toArray()).toEqual(near(500, 500));
  await run('remove-sight');
  expect(draw().position.toArray()).toEqual(near(position.x + 0.01, position.y, position.z - 0.01));
});

it('fits an imported model to the hands by two clicks', async () => {
  const { project, drag } = openPreview();
  await selectWeapon(workshop, 1);
  await importGlb(await sampleGun());
  await run('normalize');
  expect(workshop.current.model.scale).toBeCloseTo(0.3);
  expect(workshop.page.why('align-model')).toBe('Mark the front and rear of the weapon first.');
  for (const [action, side] of [
    ['mark-front', 1],
    ['mark-rear', -1],
  ] as const) {
    workshop.orbit.yaw = side;
    await run(action);
    drag(project(new V(0.45 * side, 0, 0)));
  }
  await run('align-model');
  const { min, max } = new Box3().setFromObject(workshop.model.root);
  expect([workshop.view, min.z]).toEqual(['hip', expect.closeTo(-0.65, 1)]);
  expect(max.z).toBeGreaterThan(0.1);
  expect(max.x - min.x).toBeLessThan(0.06);
  expect(workshop.profile.emitters).toEqual([
    { id: 'muzzle', position: near(0, 0.035, -0.65), direction: [0, 0, -1] },
  ]);
  await chooseBuiltinModel(workshop, 'smg');
  expect(workshop.current).not.toHaveProperty('orientation');
  expect(workshop.current.model).toEqual({
    builtin: 'smg',
    scale: 1,
    rotation: [0, 0, 0],
    offset: [0, 0, 0],
  });
});

it('fires from the muzzle of the stock model that is chosen, unless its author has moved the barrel exit', async () => {
  const exit = () => workshop.profile.emitters[0];
  const ahead = { id: 'muzzle', direction: [0, 0, -1] };
  placeModel(workshop, { scale: 0.5 });
  await chooseBuiltinModel(workshop, 'shotgun');
  expect(exit()).toEqual({ ...ahead, position: near(0, 0.016, -0.3225) });
  await importGlb(await sampleGun());
  placeModel(workshop, { scale: 0.3, rotation: [0, 1, 0] });
  await chooseBuiltinModel(workshop, 'shotgun');
  expect(exit()).toEqual({ ...ahead, position: near(0, 0.032, -0.645) });
  workshop.pointKey = 'muzzle:0';
  editPoint(workshop, { position: [0, 0, -0.4] });
  await chooseBuiltinModel(workshop, 'ak');
  expect(exit()).toEqual({ ...ahead, position: [0, 0, -0.4] });
});

it.each([-1, 1])('fires from the front mark of an imported model that points along %i z', async (front) => {
  placeModel(workshop, { scale: 0.5 });
  const color: [number, number, number] = [0, 0, 0];
  const file = await glbOf({ geometry: box(0.1, 0.1, 2, 0, 0), material: { name: 'steel', color } });
  await importGlb(file);
  placeModel(workshop, { scale: 3 });
  await importGlb(file);
  workshop.change((entry) => {
    entry.orientation = { front: [0, 0, front], rear: [0, 0, -front] };
  });
  await run('align-model');
  const [exit] = workshop.profile.emitters;
  expect([exit?.position, exit?.direction]).toEqual([workshop.current.orientation?.front, near(0, 0, -1)]);
  // A barrel exit that is placed by hand stays on the model.
  workshop.pointKey = 'muzzle:0';
  editPoint(workshop, { position: [0, 0.035, -0.1] });
  await run('align-model');
  expect(workshop.profile.emitters[0]?.position).toEqual(near(0, 0.035, -0.1));
});

it.each<[string, Vector3Tuple, Vector3Tuple]>([
  ['on its side', [2, 0.02, 0], [0, 0, 1]],
  ['on its end', [0.05, 2, 0.03], [1, 0, 0]],
])('a model that stands %s in its file stays upright once it has been rolled', async (_, front, top) => {
  await importGlb(await sampleGun());
  workshop.change((entry) => Object.assign(entry, { orientation: { front, rear: [0, 0, 0] } }));
  const topAfter = async (...actions: string[]): Promise<V> => {
    await run(...actions);
    return new V(...top).applyEuler(new Euler(...(workshop.current.model.rotation ?? [])));
  };
  expect((await topAfter('align-model')).x).toBeCloseTo(1, 1);
  expect((await topAfter('roll-right', 'align-model')).y).toBeCloseTo(1, 1);
});

it('fires ahead and has level mounts, however an imported model was turned before it is aligned', async () => {
  await importGlb(await sampleGun());
  workshop.pointKey = 'muzzle:0';
  editPoint(workshop, { position: [1.45, 0, 0] });
  await run('add-socket');
  quarterTurn(workshop, 'model', 'y', -1);
  expect(workshop.profile.emitters).toEqual([
    { id: 'muzzle', position: near(0, 0, 1.45), direction: [0, 0, -1] },
  ]);
  workshop.change((entry) => Object.assign(entry, { orientation: { front: [0, 0, 1], rear: [0, 0, -1] } }));
  await run('align-model');
  const { emitters, sockets } = workshop.profile;
  expect([emitters[0]?.direction, sockets.optic?.rotation]).toEqual([near(0, 0, -1), [0, 0, 0]]);
});

it("aims along a stock model's sights and uses its mounts once it replaces an imported model", async () => {
  await importGlb(await sampleGun());
  await run('add-socket', 'add-sight', 'preview-hip', 'align-left');
  await chooseBuiltinModel(workshop, 'shotgun');
  const { support: _, ...hold } = GUN_VIEWS.shotgun;
  expect(workshop.profile).toMatchObject(hold);
  expect([workshop.profile.sight, workshop.profile.sockets]).toEqual([undefined, {}]);
  // On a stock model, an author's own stay.
  await run('add-socket', 'add-sight');
  const { sight, sockets } = workshop.profile;
  await chooseBuiltinModel(workshop, 'ak');
  expect(workshop.profile).toMatchObject({ sight, sockets });
});

it('puts a newer version of an imported file where the old one was, and the same file where it begins', async () => {
  const file = await sampleGun();
  await importGlb(file);
  const placement = { scale: 0.3, rotation: [0, 1, 0], offset: [0, 0, 0.1] } as const;
  placeModel(workshop, cloneData(placement));
  const newer = editGlb(file, (gltf) => Object.assign(gltf, { extras: { version: 2 } }));
  await importGlb(newer);
  expect(workshop.current.model).toMatchObject(placement);
  await importGlb(newer);
  expect(workshop.current.model).toMatchObject({ scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] });
});

it.each([
  [0.01, 1],
  [1, 1],
])('a model at scale %d whose newer version is 100 times smaller gets scale %d', async (scale, expected) => {
  const file = await sampleGun();
  await importGlb(file);
  placeModel(workshop, { scale, rotation: [0, 1, 0] });
  await importGlb(
    editGlb(file, ({ nodes }) => {
      for (const node of nodes as object[]) Object.assign(node, { scale: [0.01, 0.01, 0.01] });
    }),
  );
  expect(workshop.current.model).toMatchObject({ scale: expect.closeTo(expected), rotation: [0, 1, 0] });
});

it('holds a stock model so that one aims along its sights, unless its author has adjusted the hold', async () => {
  await run('add-revolver');
  expect(workshop.profile).toMatchObject(GUN_VIEWS.revolver);
  await chooseBuiltinModel(workshop, 'rpg');
  setPreset(workshop, 'launcher');
  const { support: _, ...hold } = GUN_VIEWS.rpg;
  expect(workshop.profile).toMatchObject(hold);
  await run('preview-ads', 'align-left');
  const { ads } = workshop.profile;
  await chooseBuiltinModel(workshop, 'fal');
  expect(workshop.profile).toMatchObject({ ...hold, ads });
  await importGlb(await sampleGun());
  setPreset(workshop, 'pistol');
  expect(workshop.profile).toMatchObject(GUN_VIEWS.glock);
});

it('aims along the sights of a stock model of any size, as long as it has no sight point', async () => {
  await selectWeapon(workshop, 1);
  const { hip, ads } = workshop.profile;
  placeModel(workshop, { scale: 2 });
  for (const preset of ['launcher', 'rifle'] as const) setPreset(workshop, preset);
  expect(workshop.profile).toMatchObject({ hip, ads: near(0, 2 * ads[1], -0.46) });
  await chooseBuiltinModel(workshop, 'shotgun');
  expect(workshop.profile.ads[1]).toBeCloseTo(2 * GUN_VIEWS.shotgun.ads[1]);
  await chooseBuiltinModel(workshop, 'fal');
  placeModel(workshop, { scale: 1 });
  expect(workshop.profile.ads).toEqual(ads);
  expect(workshop.profile).not.toHaveProperty('sight');
  await importGlb(await sampleGun());
  placeModel(workshop, { scale: 0.3 });
  expect(workshop.profile.ads).toEqual(ads);
});

it('looks through the scope of a stock model that has one', async () => {
  const scopes = [];
  for (const model of ['dmr', 'fal', 'sniper50']) {
    await chooseBuiltinModel(workshop, model);
    scopes.push(workshop.current.definition.scope);
  }
  expect(scopes).toEqual([true, false, true]);
  await importGlb(await sampleGun());
  expect(workshop.current.definition.scope).toBe(false);
  // An author's own scope stays on a newer model.
  workshop.change(({ definition }) => Object.assign(definition, { scope: true }));
  await importGlb(await sampleGun());
  expect(workshop.current.definition.scope).toBe(true);
});

it('asks for a mark only while a click would set it', async () => {
  for (const cancel of [() => run('clear-direction'), () => selectWeapon(workshop, 1)]) {
    await run('mark-front');
    await cancel();
    expect(workshop.page.status).toBe('Ready');
  }
});

it('keeps a pistol level when its slide is aligned, and its shots straight if the marks are slightly off', async () => {
  workshop.change((entry) => {
    entry.orientation = { front: [0.01, 0.045, -0.15], rear: [0, 0.05, 0.03] };
  });
  await run('align-model');
  expect(workshop.current.model.rotation?.[0]).toBeCloseTo(0, 1);
  expect(workshop.profile.emitters[0]?.direction).toEqual(near(0, 0, -1));
});

it('shows the newest model when loads overlap', async () => {
  await importGlb(await sampleGun());
  const fresh = new WeaponWorkshop();
  fresh.store.load(workshop.project);
  await Promise.all([selectWeapon(fresh, 0), selectWeapon(fresh, 1)]);
  expect(fresh.model.root.getObjectByName('muzzle')).toBeDefined();
});

it('shows the model of a draft whose placement is malformed', async () => {
  Object.assign(workshop.current.model, { scale: 0, rotation: 'x', offset: null });
  await workshop.showModel();
  expect(workshop.model.root.matrixWorld.equals(new Matrix4())).toBe(true);
});

it('keeps a model in view that is scaled from metres to centimetres, and back by an undo', async () => {
  await workshop.fit();
  const { distance } = workshop.orbit;
  placeModel(workshop, { scale: 100 });
  await workshop.showModel();
  expect(workshop.orbit.distance).toBeCloseTo(100 * distance);
  workshop.store.undo();
  await workshop.showModel();
  expect(workshop.orbit.distance).toBeCloseTo(distance);
});

it('makes each drag and each scroll one undo step, and tells a click from a drag', async () => {
  const { project, drag, gestures } = openPreview();
  await workshop.fit();
  const alongY = (metres: number) => project(new V(0, 0.035 + metres, -0.155));
  drag(alongY(0.03), alongY(0.04), alongY(0.05));
  expect([workshop.profile.emitters[0]?.position, steps()]).toEqual([
    [0, expect.closeTo(0.055, 2), -0.155],
    1,
  ]);

  const onGun = project(new V(0, 0.035, -0.03));
  const moved = (dx: number, dy = 0) => onGun.clone().add(new Vector2(dx, dy));
  drag(onGun, moved(3));
  expect([workshop.orbit.yaw, steps()]).toEqual([0.7, 2]);
  drag(new Vector2(), new Vector2(4, 0));
  expect([workshop.orbit.yaw, steps()]).toEqual([expect.closeTo(0.668), 2]);

  await run('preview-hip');
  drag(new Vector2(0, 100), new Vector2(10, 90), new Vector2(20, 90));
  expect([workshop.profile.hip, steps()]).toEqual([near(0.22, -0.15, -0.5), 3]);
  for (const deltaY of [-1, -1, 1, -1]) gestures.wheel(deltaY);
  expect([workshop.profile.hip, steps()]).toEqual([near(0.22, -0.15, -0.48), 4]);
  await run('undo');
  gestures.wheel(1);
  expect([workshop.profile.hip, steps()]).toEqual([near(0.22, -0.15, -0.51), 4]);

  // An undo while the button is held ends the step.
  gestures.press(new Vector2());
  gestures.move(new Vector2(10, 0));
  await run('undo');
  gestures.move(new Vector2(20, 0));
  expect([workshop.profile.hip, steps(), workshop.store.history.redoSteps]).toEqual([
    near(0.23, -0.15, -0.51),
    5,
    0,
  ]);
});

it('an edit that changes nothing is no undo step, and leaves what can be redone', async () => {
  const { gestures } = openPreview();
  await run('add-sight', 'preview-ads');
  const relief = () => workshop.profile.sight?.eyeRelief;
  const [, farthest] = EYE_RELIEF_RANGE;
  for (const metres of [farthest, 0.1]) setEyeRelief(workshop, metres);
  await run('undo');
  const before = steps();
  setEyeRelief(workshop, farthest);
  gestures.wheel(1);
  expect([steps(), workshop.store.history.redoSteps]).toEqual([before, 1]);
  gestures.wheel(-1);
  expect([relief(), steps()]).toEqual([expect.closeTo(farthest - 0.01), before + 1]);
});

it('refuses an axis that is seen end-on', async () => {
  const { project, drag } = openPreview();
  Object.assign(workshop.orbit, { yaw: 0.001, pitch: 0.001 }).centre.set(0, 0.035, -0.155);
  drag(project(workshop.orbit.centre), new Vector2());
  expect([workshop.page.status, steps()]).toEqual([expect.stringContaining('points toward the camera'), 0]);
});

it('saves pack ammunition as one step, and keeps a refusal in the dialog', async () => {
  await run('new-ammo');
  const form = ammoForm(workshop.project);
  const refusals = [{ id: 'ammo9' }, { id: 'pistol' }, { maxDamage: 20 }, { id: 'prototype' }].map(
    (change) => {
      saveAmmo(workshop, { ...form, ...change });
      return workshop.ammoDialog?.error;
    },
  );
  expect(refusals).toEqual([
    'Choose a unique ammo ID',
    'Choose a unique ammo ID',
    'Invalid ammo damage/range bounds',
    'Unsafe content key',
  ]);
  expect(steps()).toBe(0);
  saveAmmo(workshop, { ...form, behavior: 'rocket', speed: 20 });
  expect(ammoChoices(workshop.project).at(-1)).toEqual({
    value: 'custom-ammo',
    label: 'Custom rounds (this pack)',
  });

  await run('edit-ammo');
  const saved = ammoForm(workshop.project, workshop.ammoDialog?.id);
  expect(saved).toEqual({ ...form, behavior: 'rocket', speed: 20 });
  saveAmmo(workshop, { ...saved, behavior: 'bullet' });
  expect(workshop.project.ammo?.['custom-ammo']).not.toHaveProperty('projectile');
  await run('undo', 'undo');
  expect([workshop.project.ammo, workshop.current.definition.ammo]).toEqual([undefined, 'ammo9']);
});

it('names ammunition that is not installed, and lets the author replace it', async () => {
  const { exportReason } = createWeaponFiles(workshop, { stop() {} });
  workshop.project.packageConfigured = true;
  workshop.change(({ definition }) => Object.assign(definition, { ammo: 'gone.slug' }));
  expect(exportReason()).toContain('"gone.slug" is not installed');
  await run('new-ammo');
  saveAmmo(workshop, ammoForm(workshop.project));
  expect(exportReason()).toBeUndefined();
});

it('makes a launcher fire bullets, and a pistol rockets, by their ammunition', async () => {
  const projectile = () => workshop.current.definition.projectile;
  setAmmo(workshop, 'rocket');
  expect(projectile()).toEqual(ITEMS.rpg.projectile);
  await run('add-launcher');
  setAmmo(workshop, 'ammo9');
  expect(projectile()).toBeUndefined();
  await run('undo', 'new-ammo');
  expect(projectile()).toEqual(ITEMS.rpg.projectile);
  saveAmmo(workshop, ammoForm(workshop.project));
  expect(projectile()).toBeUndefined();
});

it('adds mounts that attachments fit on', async () => {
  await run('add-launcher', 'add-socket');
  const launcher = { id: 'launcher', def: workshop.current.definition as ItemDefinition };
  expect(canInsert(launcher, 'optic', { id: 'redDot', def: ITEMS.redDot })).toBe(true);
});
