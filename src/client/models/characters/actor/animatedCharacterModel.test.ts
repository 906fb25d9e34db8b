import { beforeAll, describe, expect, test, vi } from 'vitest';
import { STOCK_CHARACTERS, STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { ITEMS } from '#content/stock/items.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import {
  Box3,
  Color,
  Mesh,
  type MeshStandardMaterial,
  Object3D,
  Quaternion,
  Raycaster,
  SkinnedMesh,
} from '#scene/three.ts';
import type { MovementState } from '#simulation/characters/characterState.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { oarsOf, rigOars } from '../../vehicles/oars.ts';
import { type AnimationState, STANDING } from '../clips/animationState.ts';
import { GEAR } from '../gear/gear.ts';
import { measureGearFit } from '../gear/gearFit.ts';
import { type CharacterAsset, characterLibrary } from '../library/characterLibrary.ts';
import { skinnedMeshes } from '../library/characterTemplate.ts';
import { makeCharacterModel } from '../makeCharacterModel.ts';
import { RenderedCharacter } from '../testing/animatedCharacter.ts';
import { casualAsset, loadStockCharacters, registerCopy } from '../testing/stockCharacters.ts';

beforeAll(async () => {
  await loadStockCharacters();
  registerCopy('stockRig');
  // As in most imported rigs, the legs hang from the hips.
  const asset = casualAsset();
  const bone = (name: string) => asset.scene.getObjectByName(name)!;
  bone('Hips').attach(bone('UpperLegL')).attach(bone('UpperLegR'));
  registerCopy('humanoid', { rig: 'humanoid-v1' }, asset);
  const { idle, walk, jump } = STOCK_CLIPS;
  registerCopy('unarmed', { animations: { idle, walk, jump } });
  const scale = 0.6 * STOCK_CHARACTERS.casual.scale!;
  registerCopy('childlike', { scale, animations: { idle, walk, jump } }, bigHeadedAsset());
});

function bigHeadedAsset(): CharacterAsset {
  const { scene, animations } = casualAsset();
  scene.getObjectByName('Head')?.scale.setScalar(3);
  const clips = animations.map((clip) => clip.clone());
  for (const clip of clips) clip.tracks = clip.tracks.filter(({ name }) => name !== 'Head.scale');
  return { scene, animations: clips };
}

const create = (id: string) => new RenderedCharacter(undefined, 0, 0, id).act(0.3);

function meshesOf({ group }: { group: Object3D }): Mesh[] {
  const meshes: Mesh[] = [];
  group.traverse((node) => node instanceof Mesh && meshes.push(node));
  return meshes;
}

test('holds a rifle before an upright chest, however far its run leans forward', () => {
  const { scene, animations } = casualAsset();
  const run = animations.find(({ name }) => name.endsWith('Man_Run'))!.clone();
  const { values } = run.tracks.find(({ name }) => name === 'Abdomen.quaternion')!;
  const bend = new Quaternion().setFromAxisAngle(new V(1, 0, 0), 0.6);
  for (let i = 0; i < values.length; i += 4)
    new Quaternion().fromArray(values, i).multiply(bend).toArray(values, i);
  registerCopy('leaning', {}, { scene, animations: [run, ...animations] });
  const body = create('leaning');
  const lean = () => body.act(1, { moveY: 1, sprint: true }).at('Hips').z - body.at('Neck').z;
  expect(lean()).toBeGreaterThan(0.25);
  body.hold('rifle');
  expect(lean()).toBeLessThan(0.1);
});

describe.each(['casual', 'stockRig', 'humanoid'])('%s', (id) => {
  test('aims, leans and crouches over planted feet, without drifting', () => {
    const body = create(id);
    const [head, foot] = [body.at('Head'), body.at('FootL')];
    body.character.pitch = -1.45;
    expect(body.act(1).at('Head').z).toBeLessThan(head.z - 0.1);
    body.character.pitch = 0;
    expect(body.act(1, { lean: 1 }).at('Head').x).toBeGreaterThan(head.x + 0.15);
    expect(body.at('FootL').distanceTo(foot)).toBeLessThan(0.01);
    expect(body.act(1, { crouch: true }).at('Head').y).toBeLessThan(head.y - 0.5);
    expect(body.at('FootL').y).toBeCloseTo(foot.y, 2);
    expect(body.act(2).at('Head').distanceTo(head)).toBeLessThan(0.05);
  });

  test.each([1, -1])('keeps its lower foot in place while it walks (%d)', (moveY) => {
    const body = create(id).act(1, { moveY });
    const feet = () => [body.at('FootL'), body.at('FootR')] as const;
    let slid = 0;
    for (let n = 0; n < 60; n++) {
      const [left, right] = feet();
      body.step({ moveY });
      const [nextLeft, nextRight] = feet();
      slid += left.y < right.y ? flatDistance(left, nextLeft) : flatDistance(right, nextRight);
    }
    expect(slid).toBeLessThan(2);
  });

  test.each([0, 0.8, -0.8])('holds a rifle in both hands at pitch %d', (pitch) => {
    const body = create(id).hold('ak');
    body.character.pitch = pitch;
    body.act(1, { moveY: 1 });
    const { position, muzzle } = gunPose(body.character, 'third');
    const barrel = muzzle.sub(position).normalize();
    for (const hand of [body.at('PalmL'), body.at('PalmR')]) {
      expect(hand.sub(position).projectOnPlane(barrel).length()).toBeLessThan(0.13);
    }
  });

  test('throws without a snap of the arm', () => {
    const body = create(id).act(0.5);
    body.character.throwAnim = 1;
    for (let n = 0; n < 30; n++) {
      const hand = body.at('PalmR');
      expect(body.step().at('PalmR').distanceTo(hand)).toBeLessThan(0.4);
    }
  });

  test('has its hand around the handle of a knife', () => {
    const body = create(id).hold('knife').act(0.5);
    const box = new Box3();
    for (const mesh of meshesOf(body.model)) if (!(mesh instanceof SkinnedMesh)) box.expandByObject(mesh);
    expect(box.distanceToPoint(body.at('PalmR', 0.032, -0.082, 0.004))).toBeLessThan(0.02);
  });

  test("sits on a boat's seat with its feet on the deck", () => {
    const body = create(id);
    const boat = { type: { deckY: 0.1 } };
    Object.assign(body.character, { state: 'seat', boat, seat: { pos: new V(0, 0.5, 0) } });
    for (let n = 0; n < 60; n++) body.draw();
    expect(body.at('UpperLegL').y).toBeCloseTo(0.6, 1);
    expect(body.at('FootR').y).toBeCloseTo(0.19, 1);
  });

  test('follows a ragdoll in a moved parent, and leaves nothing behind', () => {
    const body = create(id);
    const parent = new Object3D().translateX(5).rotateY(1);
    const points = body.model.ragdollPoints!(parent);
    const { render } = body.model.detachRagdoll!(parent);
    for (const point of Object.values(points)) point.set(point.x, 0.2 + point.z, -point.y);
    points.handL.lerp(points.head, 0.3);
    render(points);
    body.model.updateAnimation?.(1, body.character, 1);
    parent.updateWorldMatrix(true, true);
    for (const [joint, point] of [
      ['Neck', 'neck'],
      ['PalmL', 'handL'],
      ['FootR', 'footR'],
    ] as const) {
      expect(parent.worldToLocal(body.at(joint)).distanceTo(points[point]), joint).toBeLessThan(0.04);
    }
    body.model.dispose?.();
    expect(parent.children).toEqual([]);
  });

  test.each([0, 2, 4])('bends its knees forwards as it collapses, facing %d', (yaw) => {
    const body = create(id);
    body.character.yaw = yaw;
    const ahead = new V(-Math.sin(yaw), 0, -Math.cos(yaw));
    const parent = new Object3D();
    const points = body.draw().model.ragdollPoints!(parent);
    const { render } = body.model.detachRagdoll!(parent);
    for (const [name, point] of Object.entries(points)) {
      if (!name.startsWith('foot')) point.addScaledVector(ahead, -0.2).y -= 0.4;
    }
    render(points);
    parent.updateWorldMatrix(true, true);
    for (const side of ['L', 'R'] as const) {
      const thigh = body.at(`LowerLeg${side}`).sub(body.at(`UpperLeg${side}`));
      expect(thigh.dot(ahead), side).toBeGreaterThan(0.3);
    }
  });

  test.each<[Partial<AnimationState>, number]>([
    [{ activity: 'sit' }, 1.17],
    [{ alive: false }, 0.16],
  ])('plays whole clips in a preview: %j', (state, headHeight) => {
    const { group, updateAnimation } = makeCharacterModel(1, [], id);
    for (let n = 0; n < 20; n++) updateAnimation?.(0.1, { ...STANDING, ...state }, 0);
    expect(group.getObjectByName('Head')?.getWorldPosition(new V()).y).toBeCloseTo(headHeight, 1);
  });
});

describe('a stock character', () => {
  function colorsOf(model: { group: Object3D }): Set<number> {
    const colors = meshesOf(model)[0]!.geometry.getAttribute('color');
    return new Set(
      Array.from({ length: colors.count }, (_, i) => new Color().fromBufferAttribute(colors, i).getHex()),
    );
  }

  test("is one mesh in two detail levels, with sleeves in the jacket's colour", () => {
    const model = makeCharacterModel(0x112233, [], 'suit');
    model.setLook({ shirt: 0x445566, jacket: 0x884422, pants: 0x778899 });
    model.setGear?.([...GEAR.keys()].slice(0, 12));
    const [near, distant, ...others] = meshesOf(model);
    expect([model.controller?.actions.size, others]).toEqual([11, []]);
    expect(distant!.geometry.index!.count).toBeLessThan(near!.geometry.index!.count * 0.7);
    const colors = colorsOf(model);
    expect([0x884422, 0x778899, 0x445566, 0x112233].map((color) => colors.has(color))).toEqual([
      true,
      true,
      false,
      false,
    ]);
  });

  test('differs in skin and build with its variation', () => {
    const models = [1, 2, 3, 4, 5, 6].map((variation) => makeCharacterModel(1, [], 'casual', variation));
    for (const model of models) expect(colorsOf(model)).toContain(model.materials?.skin.color.getHex());
    expect(new Set(models.map(({ materials }) => materials?.skin)).size).toBeGreaterThan(3);
    expect(
      new Set(models.map(({ group }) => group.getObjectByName('ShoulderL')?.position.x)).size,
    ).toBeGreaterThan(2);
  });

  test('slashes with its clip while its legs keep walking', () => {
    const body = create('casual');
    body.character.heldOverride = { id: 'katana', def: ITEMS.katana, count: 1 };
    const walker = create('casual').act(0.5, { moveY: 1 });
    for (let n = 0; n < 30; n++) {
      body.character.swing = { def: ITEMS.katana, t: ITEMS.katana.swing * 0.2, hit: true };
      body.step({ moveY: 1 });
    }
    expect(body.model.controller?.key).toBe('slash');
    expect(body.at('PalmR').y).toBeGreaterThan(1.55);
    expect(body.at('FootL').distanceTo(walker.at('FootL'))).toBeLessThan(0.01);
  });
});

describe('an imported character', () => {
  test('tints its clothing materials, which otherwise keep the colour of the file', () => {
    const model = makeCharacterModel(0x112233, [], 'humanoid');
    model.setLook({ shirt: 0x445566, jacket: 0x884422 });
    const materials = skinnedMeshes(model.group).map(({ material }) => material as MeshStandardMaterial);
    expect(Object.fromEntries(materials.map(({ name, color }) => [name, color.getHex()]))).toMatchObject({
      Shirt: 0x884422,
      ShirtSleeves: 0x884422,
      Pants: 0x3a4a66,
      Skin: 0xd6a273,
    });
  });

  test.each([
    ['swims', { state: 'swim' }, true],
    ['chats', { activity: 'chat' }, true],
    ['raises its hands', { activity: 'hands' }, false],
    ['throws', { throwAnim: 0.6 }, false],
    ['steers a boat', { state: 'seat', seat: { pos: new V(), helm: true } }, false],
  ])('shows its gun only in its hands: when it %s', (_does, state, isShown) => {
    const body = create('humanoid').hold('ak');
    body.world.water = 1.4;
    const gun = meshesOf(body.model).at(-1)!;
    Object.assign(body.character, state);
    body.draw();
    let isVisible = true;
    gun.traverseAncestors(({ visible }) => (isVisible &&= visible));
    expect(isVisible).toBe(isShown);
    const { position, muzzle } = gunPose(body.character, 'third');
    const barrel = muzzle.sub(position).normalize();
    const reach = body.at('PalmL').sub(position).projectOnPlane(barrel).length();
    expect(reach < 0.15).toBe(isShown);
  });

  describe.each(['humanoid', 'unarmed', 'childlike'])('%s', (id) => {
    test.each<[string, Partial<CharacterInput>, MovementState]>([
      ['stands', {}, 'ground'],
      ['walks', { moveY: 1 }, 'ground'],
      ['lies', { prone: true }, 'ground'],
      ['jumps', {}, 'air'],
      ['swims', {}, 'swim'],
    ])('reaches out as a strike lands, past its own head, when it %s', (_does, input, state) => {
      for (const item of ['knife', 'bat', 'katana']) {
        const body = create(id).hold(item).act(1, input);
        if (state === 'air') body.character.jump();
        if (state === 'swim') {
          body.world.water = body.character.pos.y + 1.4;
          body.character.setState(state);
        }
        expect(body.act(0.1, input).character.state).toBe(state);
        expect(body.character.attack()).toBe(true);
        while (!body.character.swing?.hit) {
          const hand = body.at('PalmR');
          expect(body.step(input).at('PalmR').distanceTo(hand)).toBeLessThan(0.4);
          const head = new Box3().setFromPoints(body.vertices('Head'));
          expect(head.distanceToPoint(body.at('PalmR'))).toBeGreaterThan(0);
        }
        const [shoulder, elbow, hand] = [body.at('UpperArmR'), body.at('LowerArmR'), body.at('PalmR')];
        const length = shoulder.distanceTo(elbow) + elbow.distanceTo(hand);
        expect(shoulder.z - hand.z).toBeGreaterThan(0.65 * length);
      }
    });

    test('walks on as it raises a blade and strikes', () => {
      const [body, walker] = [create(id).hold('katana'), create(id).hold('katana')];
      for (const each of [body, walker]) each.act(0.5, { moveY: 1 });
      body.character.attack();
      for (const each of [body, walker]) each.act(0.1, { moveY: 1 });
      const top = (each: RenderedCharacter) => new Box3().setFromPoints(each.vertices()).max.y;
      expect(top(body)).toBeGreaterThan(top(walker) + 0.1);
      for (const each of [body, walker]) each.act(0.2, { moveY: 1 });
      expect(body.at('FootL').distanceTo(walker.at('FootL'))).toBeLessThan(0.01);
    });

    test('crouches above the ground', () => {
      expect(create(id).act(1, { crouch: true }).at('Hips').y).toBeGreaterThan(0.25);
    });

    test('has nothing left in its hand as it throws', () => {
      const body = create(id).hold('grenade').act(1);
      const drawn = body.vertices().length;
      body.character.attack();
      expect(body.step().vertices().length).toBeLessThan(drawn);
    });
  });

  test('dies without finishing its strike', () => {
    const [body, other] = [create('humanoid').hold('katana'), create('humanoid').hold('katana')];
    for (const { character } of [body, other]) character.setState('dead');
    body.character.swing = { def: ITEMS.katana, t: ITEMS.katana.swing / 2, hit: true };
    expect(body.draw().at('PalmR').distanceTo(other.draw().at('PalmR'))).toBeLessThan(0.01);
  });

  test('rows with its hands on the oars', () => {
    const boat = { type: { deckY: 0.1 }, group: new Object3D() };
    const [left, right] = [new Object3D(), new Object3D()];
    left.position.set(0.3, 0.9, 2);
    right.position.set(-0.3, 0.9, 2);
    rigOars(boat.group.add(left, right), left, right);
    const body = create('humanoid');
    Object.assign(body.character, { state: 'seat', boat, seat: { pos: new V(0, 0.5, 0), helm: true } });
    body.draw();
    boat.group.updateMatrixWorld(true);
    const handle = oarsOf(boat)!.handles.left.getWorldPosition(new V());
    expect(body.at('PalmL').distanceTo(handle)).toBeLessThan(0.15);
  });

  test('with low shoulders holds its gun below its face', () => {
    registerCopy('small', { scale: 0.6 * STOCK_CHARACTERS.casual.scale! });
    const body = create('small').hold('rifle');
    for (const crouch of [true, false]) {
      body.act(1, { crouch });
      expect(body.at('PalmR').y).toBeLessThan(body.at('Neck').y);
      expect(body.at('PalmR').y).toBeGreaterThan(body.at('Abdomen').y);
    }
    // The next magazine is on its belt.
    body.character.reloadT = ITEMS.rifle.reloadTime / 2;
    expect(body.draw().at('PalmL').y).toBeGreaterThan(body.at('Hips').y);
  });

  test('stands where it is, and not where its file has it', () => {
    const asset = casualAsset();
    const [root] = asset.scene.children;
    root!.position.z += 100;
    registerCopy('aside', { rig: 'humanoid-v1' }, asset);
    expect(flatDistance(create('aside').at('Hips'), create('humanoid').at('Hips'))).toBeLessThan(0.02);
  });

  test('without a sit clip rests its hands in its lap', () => {
    registerCopy('unseated', { rig: 'humanoid-v1', animations: { idle: STOCK_CLIPS.idle }, required: [] });
    const body = create('unseated');
    const boat = { type: { deckY: 0.1 } };
    Object.assign(body.character, { state: 'seat', boat, seat: { pos: new V(0, 0.5, 0) } });
    for (let n = 0; n < 20; n++) body.draw();
    const hand = body.at('PalmL').sub(body.at('UpperLegL'));
    expect(hand.y).toBeGreaterThan(0.1);
    expect(hand.z).toBeLessThan(-0.15);
  });

  test('wears any gear in at most five meshes', () => {
    const model = makeCharacterModel(1, [...GEAR.keys(), 'crown'], 'humanoid');
    expect(meshesOf(model).length - skinnedMeshes(model.group).length).toBe(5);
  });

  test.each(['helmet', 'vest', 'belt'])('of the stock size wears its %s where it was modelled', (name) => {
    const modelled = new Box3();
    const piece = {
      follow: () => piece,
      add(geometry: Mesh['geometry'], _color: number, x = 0, y = 0, z = 0) {
        modelled.expandByObject(new Mesh(geometry.translate(x, y, z)));
        return piece;
      },
    };
    GEAR.get(name)?.(piece as never);
    const worn = new Box3().setFromObject(meshesOf(makeCharacterModel(1, [name], 'stockRig')).at(-1)!);
    expect(worn.max.distanceTo(modelled.max)).toBeLessThan(0.01);
  });

  test.each(['cap', 'beanie', 'officerCap'])('keeps its hair under its %s', (name) => {
    const asset = characterLibrary.models.get('longSleeve')!;
    characterLibrary.register(
      { ...STOCK_CHARACTERS.longSleeve, id: 'curls' },
      { scene: asset.scene, animations: asset.clips },
    );
    const { group } = makeCharacterModel(1, [name], 'curls');
    group.updateMatrixWorld(true);
    const meshes = meshesOf({ group });
    const hat = new Box3().setFromObject(meshes.at(-1)!);
    const [middle, size] = [hat.getCenter(new V()), hat.getSize(new V())];
    const ray = new Raycaster();
    for (let step = 0; step < 64; step++) {
      const [angle, height] = [(step % 16) * (Math.PI / 8), 0.1 + Math.floor(step / 16) * 0.1];
      const from = new V(Math.cos(angle), height * 4, Math.sin(angle)).add(middle);
      const towards = middle.clone().setY(middle.y + size.y * height);
      ray.set(from, towards.sub(from).normalize());
      expect(ray.intersectObjects(meshes, false)[0]?.object, `${step}`).toBe(meshes.at(-1));
    }
  });

  test('has its geometry copied once for each hat, however often it is registered, and freed with it', () => {
    const asset = casualAsset();
    const worn = (name: string, copy: string) => {
      registerCopy(copy, {}, asset);
      return skinnedMeshes(makeCharacterModel(1, [name], copy).group).map(({ geometry }) => geometry);
    };
    const [first, again, other] = [worn('cap', 'first'), worn('cap', 'second'), worn('beanie', 'third')];
    expect(again.every((geometry, part) => geometry === first[part])).toBe(true);
    expect(other.some((geometry, part) => geometry === first[part])).toBe(false);
    const freed = vi.fn();
    for (const geometry of [...first, ...other]) geometry.addEventListener('dispose', freed);
    for (const { geometry } of skinnedMeshes(asset.scene)) geometry.dispose();
    expect(freed).toHaveBeenCalledTimes(first.length + other.length);
  });

  test('without measurable skin gets the default fit', () => {
    const { head, torso, waist } = measureGearFit({ id: 'x', url: '' }, new Object3D(), new Object3D());
    const rounded = [head, torso, waist].map(({ center, scale }) =>
      [...center, ...scale].map((n) => +n.toFixed(3)),
    );
    expect(rounded).toEqual([
      [0, 1.755, 0.035, 0.488, 0.659, 0.576],
      [0, 1.385, 0.01, 0.523, 0.884, 0.65],
      [0, 1.26, 0.01, 0.5, 0.884, 0.667],
    ]);
  });
});
