import { describe, expect, test } from 'vitest';
import type { GunDefinition, MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { Box3, Color, Mesh, Object3D, SkinnedMesh } from '#scene/three.ts';
import type { CharacterState, MovementState } from '#simulation/characters/characterState.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { JOINTS } from './figure/joints.ts';
import { makeCharacterModel } from './makeCharacterModel.ts';
import { turnShownYaw } from './motion/shownYaw.ts';
import { RenderedCharacter, STEP } from './testing/animatedCharacter.ts';

const skinOf = (model: { readonly group: Object3D }): SkinnedMesh => {
  const skins: SkinnedMesh[] = [];
  model.group.traverse((node) => {
    if (node instanceof SkinnedMesh) skins.push(node);
  });
  return skins[0] as SkinnedMesh;
};

/** The mesh's vertex colours, as 0xRRGGBB. */
function colorsOf(mesh: SkinnedMesh): Set<number> {
  const stored = mesh.geometry.getAttribute('color');
  const color = new Color();
  const found = new Set<number>();
  for (let i = 0; i < stored.count; i++) found.add(color.fromBufferAttribute(stored, i).getHex());
  return found;
}

const SKIN = 0xd6a273;

describe('an outfit', () => {
  test('shows in its colours, and bare skin where there is nothing', () => {
    const model = makeCharacterModel(0x112233);
    model.setLook({ shirt: 0x445566, sleeves: 0x445566, pants: 0x778899, shoes: 0x8a2211, gloves: 0x010203 });
    const dressed = colorsOf(skinOf(model));
    for (const color of [0x445566, 0x778899, 0x8a2211, 0x010203, SKIN]) expect(dressed).toContain(color);
    expect(dressed).not.toContain(0x112233);
    expect(model.materials?.pants.color.getHex()).toBe(0x778899);

    model.setLook({});
    const bare = colorsOf(skinOf(model));
    expect(bare).toContain(SKIN);
    expect(bare).toContain(0x2c2f36);
    expect(bare).not.toContain(0x445566);
  });

  test('is rebuilt only when it changes, and the old geometry is disposed', () => {
    const model = makeCharacterModel(0x112233);
    const mesh = skinOf(model);
    const first = mesh.geometry;
    let freed = 0;
    first.addEventListener('dispose', () => freed++);
    mesh.castShadow = false;
    const look = { shirt: 1, pieces: [{ name: 'cap', color: 2 }] };
    model.setLook(look);
    expect(freed).toBe(1);
    const second = mesh.geometry;
    model.setLook({ ...look });
    expect(mesh.geometry).toBe(second);
    expect(mesh.castShadow).toBe(false);
  });

  test('covers the hair with a hat, and skips unknown pieces', () => {
    const model = makeCharacterModel(1);
    const top = () => {
      const { geometry } = skinOf(model);
      geometry.computeBoundingBox();
      return geometry.boundingBox?.max.y ?? 0;
    };
    model.setLook({ pieces: [{ name: 'constructor' }, { name: '__proto__' }, { name: 'crown' }] });
    const bare = skinOf(model).geometry.getAttribute('position').count;
    model.setLook({});
    expect(skinOf(model).geometry.getAttribute('position').count).toBe(bare);
    expect(top()).toBeCloseTo(1.95, 1);
    model.setGear?.(['helmet']);
    expect(colorsOf(skinOf(model))).toContain(0x4d5536);
  });
});

test('a stock character is as tall as the hit box, in few draw calls', () => {
  const body = new RenderedCharacter().act(0.5);
  const drawn: Mesh[] = [];
  body.model.group.traverse((node) => {
    if (node instanceof Mesh && node.visible) drawn.push(node);
  });
  // The second mesh is the low-detail level.
  expect(drawn).toHaveLength(2);
  const mesh = skinOf(body.model);
  mesh.skeleton.update();
  const box = new Box3();
  const point = new V();
  for (let i = 0; i < mesh.geometry.getAttribute('position').count; i += 3) {
    box.expandByPoint(mesh.getVertexPosition(i, point).applyMatrix4(mesh.matrixWorld));
  }
  expect(box.max.y).toBeCloseTo(1.95, 1);
  expect(box.min.y).toBeCloseTo(0, 2);
});

/** Metres from a point to the nearest vertex. */
function distanceTo(point: V, root: Object3D): number {
  let nearest = Infinity;
  const corner = new V();
  root.traverse((node) => {
    if (!(node instanceof Mesh) || node instanceof SkinnedMesh) return;
    const position = node.geometry.getAttribute('position');
    for (let i = 0; i < position.count; i++) {
      corner.fromBufferAttribute(position, i).applyMatrix4(node.matrixWorld);
      nearest = Math.min(nearest, corner.distanceTo(point));
    }
  });
  return nearest;
}

const guns = Object.entries(ITEMS).flatMap(([id, def]) => (def?.kind === 'gun' ? [id] : []));

describe.each(guns)('%s', (id) => {
  test.each([
    ['aimed ahead', 0, {}],
    ['aimed up', 0.9, {}],
    ['crouching', 0, { crouch: true }],
    ['leaning', 0, { lean: 1 }],
    ['on the way', 0, { moveY: 1 }],
  ])('lies in both hands, %s', (_name, pitch, input) => {
    const body = new RenderedCharacter().hold(id);
    body.character.pitch = pitch;
    body.act(1, input);
    const right = body.at('PalmR', 0.03, -0.08, 0);
    const left = body.at('PalmL', -0.03, -0.08, 0);
    expect(distanceTo(right, body.model.group)).toBeLessThan(0.05);
    expect(distanceTo(left, body.model.group)).toBeLessThan(0.09);
  });
});

test('an authored gun is held below its grip point, and at a second one on the left side', () => {
  const primaryGrip = { position: [0, -0.05, 0.1], rotation: [0, 0, 0] } as const;
  const secondaryGrip = { position: [-0.1, -0.03, -0.04], rotation: [0, 0, 0] } as const;
  const weapon = { emitters: [], primaryGrip, secondaryGrip, scale: 1, heldScale: 1, hip: [0.2, -0.2, -0.4] };
  const body = new RenderedCharacter();
  const def = { ...(ITEMS.rifle as GunDefinition), weapon };
  body.character.heldOverride = { id: 'own.gun', def, ammo: 1, count: 1 };
  const { position, quaternion } = gunPose(body.act(1).character, 'third');
  const onGun = ([x, y, z]: readonly [number, number, number]) =>
    new V(x, y, z).applyQuaternion(quaternion).add(position);
  expect(body.at('PalmL', -0.032, -0.082, 0.004).distanceTo(onGun(secondaryGrip.position))).toBeLessThan(
    0.02,
  );
  // As the first-person hand, which must not cover the barrel.
  expect(body.at('PalmR', 0.032, -0.082, 0.004).distanceTo(onGun([0, -0.085, 0.1]))).toBeLessThan(0.02);
});

test.each(['ak', 'glock'])('a drawn %s comes up in the hand, which does not snap to it', (id) => {
  const body = new RenderedCharacter().act(0.5).hold(id);
  let last = body.at('PalmR');
  for (let n = 0; n < 60; n++) {
    const hand = body.step().at('PalmR');
    expect(hand.distanceTo(last)).toBeLessThan(0.1);
    expect(distanceTo(body.at('PalmR', 0.03, -0.08, 0), body.model.group)).toBeLessThan(0.05);
    last = hand;
  }
  expect(last.y).toBeGreaterThan(1.2);
});

test.each<[string, Partial<CharacterState>]>([
  ['healTool', { healingTarget: {} as never }],
  ['bat', { swing: { def: ITEMS.bat as MeleeDefinition, t: 0, hit: false } }],
  ['rifle', { reloadT: ITEMS.rifle.reloadTime }],
  ['rifle', { reloadT: 0.01 }],
])('the free hand does not snap when somebody uses a %s', (id, use) => {
  const body = new RenderedCharacter().hold(id).act(0.5);
  const hand = body.at('PalmL');
  Object.assign(body.character, use);
  expect(body.draw().at('PalmL').distanceTo(hand)).toBeLessThan(0.1);
});

test.each<[Partial<CharacterInput>, number]>([
  [{}, 0.85],
  [{ crouch: true }, 0.85],
  [{ prone: true }, 1.85],
])('a bat strikes ahead, and neither the own head nor the ground: %o', (input, reach) => {
  const body = new RenderedCharacter().hold('bat').act(1.2, input);
  const def = ITEMS.bat as MeleeDefinition;
  const bounds = new Box3();
  for (let t = 0; t < def.swing; t += STEP) {
    body.character.swing = { def, t, hit: true };
    expect(distanceTo(body.draw().at('Head', 0, 0.12, 0.02), body.model.group), `${t} s`).toBeGreaterThan(
      0.15,
    );
    for (const vertex of body.vertices()) bounds.expandByPoint(vertex);
  }
  expect(bounds.min.z).toBeLessThan(-reach);
  expect(bounds.min.y).toBeGreaterThan(-0.05);
});

test.each<[Partial<CharacterInput>, number]>([
  [{}, 1],
  [{ lean: 1 }, 1],
  [{ prone: true }, 1],
  // As seen on a server, from the next snapshot on.
  [{}, 0.83],
])('an arm that throws swings above the shoulder: %o, %d', (input, throwAnim) => {
  const body = new RenderedCharacter().hold('grenade').act(1.2, input);
  body.character.throwAnim = throwAnim;
  const heights = Array.from({ length: 20 }, () => body.step(input).at('PalmR').y);
  expect(Math.max(...heights)).toBeGreaterThan(body.at('UpperArmR').y + 0.15);
});

test('an item stays in the hand during a jump', () => {
  const body = new RenderedCharacter().hold('grenade').act(0.5);
  const drawn = body.vertices().length;
  body.character.setState('air');
  expect(body.draw().vertices()).toHaveLength(drawn);
});

test('a swimmer has a blade in the hand only while striking with it', () => {
  const body = new RenderedCharacter().hold('knife').act(0.5);
  const drawn = body.vertices().length;
  body.character.setState('swim');
  expect(body.draw().vertices().length).toBeLessThan(drawn);
  body.character.swing = { def: ITEMS.knife as MeleeDefinition, t: 0.1, hit: false };
  expect(body.draw().vertices()).toHaveLength(drawn);
});

test('a launcher in the hands shows its rocket when there is one', () => {
  const body = new RenderedCharacter().hold('rpg').act(0.5);
  const drawn = (ammo: number, reloadT: number): number => {
    Object.assign(body.character, { reloadT, heldOverride: { ...body.character.item, ammo } });
    return body.draw().vertices().length;
  };
  const loaded = drawn(1, 0);
  expect(drawn(0, 0)).toBeLessThan(loaded);
  expect(drawn(0, 2)).toBeLessThan(loaded);
  expect(drawn(0, 1.5)).toBe(loaded);
});

test('no animation tears the body apart', () => {
  const states: MovementState[] = ['ground', 'air', 'swim', 'drown', 'dead', 'ground', 'vehicle', 'ground'];
  const body = new RenderedCharacter();
  body.world.water = 1;
  for (const state of states) {
    body.character.setState(state);
    for (const dt of [0, 0.1, 1 / 144]) {
      body.draw(dt);
      const points = JOINTS.map((joint) => body.at(joint));
      for (const point of points) {
        expect(Number.isFinite(point.x + point.y + point.z), `${state}`).toBe(true);
        expect(point.distanceTo(body.character.pos)).toBeLessThan(4);
      }
    }
  }
});

test("an NPC's gun turns with its body", () => {
  const body = new RenderedCharacter().hold('rifle').act(1);
  const hand = body.at('PalmL');
  for (const angle of [0, 2]) {
    body.character.yaw += angle;
    turnShownYaw(body.character, STEP, true);
  }
  expect(body.draw().at('PalmL').distanceTo(hand)).toBeLessThan(0.2);
});

test('a ragdoll follows its points and is fully disposed', () => {
  const body = new RenderedCharacter().act(0.3);
  const parent = new Object3D();
  const points = body.model.ragdollPoints?.(parent);
  const drawn = body.model.detachRagdoll?.(parent);
  if (!points || !drawn) throw new Error('People can fall');
  // Lying on the back: the body's up axis points backwards and its front points up.
  for (const point of Object.values(points)) point.set(point.x, 0.2 + point.z, -point.y);
  drawn.render(points);
  parent.updateWorldMatrix(true, true);
  expect(body.at('Head').distanceTo(points.neck)).toBeLessThan(0.12);
  for (const [joint, point] of [
    ['PalmL', points.handL],
    ['PalmR', points.handR],
    ['FootL', points.footL],
    ['FootR', points.footR],
  ] as const) {
    expect(body.at(joint).distanceTo(point)).toBeLessThan(0.03);
  }
  body.model.updateAnimation?.(1, body.character, 1);
  expect(body.at('FootL').distanceTo(points.footL)).toBeLessThan(0.03);
  body.model.dispose?.();
  expect(parent.children).toHaveLength(0);
});

test('somebody who dies lying falls from where they were drawn', () => {
  const { model, character, world } = new RenderedCharacter().act(1.5, { prone: true });
  const headOf = () => model.ragdollPoints?.(new Object3D()).head;
  const drawn = headOf();
  Object.assign(world.presentation, { ragdoll: () => ({ push: () => {} }) });
  character.die();
  expect(headOf()).toEqual(drawn);
});
