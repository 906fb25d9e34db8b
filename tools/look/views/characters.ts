// Contact sheets of characters: variations, gear, poses and animation cycles.
import type { CharacterModel } from '#client/models/characters/characterModel.ts';
import { GEAR } from '#client/models/characters/gear/gear.ts';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { Ragdoll } from '#client/ragdoll/ragdoll.ts';
import { defaultCharacterModel } from '#content/stock/characterDefaults.ts';
import { BoxGeometry, Mesh, MeshStandardMaterial, PerspectiveCamera } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import { mapPoints } from '#simulation/corpses/body/skeleton.ts';
import { startPoints } from '#simulation/corpses/body/startPose.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { DRAWING, LYING, poseSheet } from '../characterPoses.ts';
import { openScene, sheet } from '../characterSheet.ts';
import { CharacterSheetWorld } from '../characterSheetWorld.ts';
import { createRenderer } from '../models.ts';
import type { View } from '../view.ts';

/** A row of civilians, rotated by these angles in turn. */
const lineUp = (name: string, turns: readonly number[], first: number, isClose = false): View => ({
  name,
  size: [1800, 900],
  async draw(canvas) {
    await characterLibrary.load();
    const renderer = createRenderer(canvas);
    renderer.setSize(1800, 900);
    const scene = openScene();
    const world = new CharacterSheetWorld(scene);
    for (let i = 0; i < 9; i++) {
      world.modelId = defaultCharacterModel('civilian', i);
      // Nine people centred on x = 0: from -3.2 to 3.2 m, or from -2.24 to 2.24 m when close. A
      // shorter list of turns starts over, so with four angles person 5 gets the second one.
      world.add((i - 4) * (isClose ? 0.56 : 0.8), 0, Math.PI + (turns[i % turns.length] ?? 0), first + i);
    }
    // Runs once everybody has been added, so all nine have had the same second to settle.
    world.run(1);
    // The aspect of 2 matches 1800 × 900 and has to change with it. The narrow angle from 9.6 m
    // away keeps the outer people from looking distorted.
    const camera = new PerspectiveCamera(isClose ? 15 : 20, 2, 0.1, 100);
    camera.position.set(0, isClose ? 1.75 : 1.5, 9.6);
    camera.lookAt(0, isClose ? 1.45 : 1, 0);
    renderer.render(scene, camera);
  },
});

/** Every piece of gear on the same character. */
const gear = (): View => {
  const names = [...GEAR.keys()];
  return sheet(
    'characters-gear',
    { count: names.length, columns: 10, cell: [190, 330] },
    (_renderer, scene, camera, i) => {
      const name = names[i] ?? '';
      const model = makeCharacterModel(0x6c7d8a, [name]);
      model.group.rotation.y = /pack|duffel/i.test(name) ? 2.5 : 0.4;
      scene.add(model.group);
      camera.fov = 17;
      // A new fov has no effect until the projection matrix is rebuilt.
      camera.updateProjectionMatrix();
      camera.position.set(0, 1.6, 5.6);
      camera.lookAt(0, 1.22, 0);
      return name;
    },
  );
};

/** One stride, as a strip of frames. */
const strip = (name: string, input: Partial<CharacterInput>, stride: number, yaw = -Math.PI / 2): View => {
  // Shared by the eight cells: cell 0 creates the world and the character, later cells carry on
  // from where the last one stopped. The cells must therefore be drawn in order, beginning with 0.
  let world: CharacterSheetWorld;
  let character: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    if (i === 0) {
      world = new CharacterSheetWorld(scene);
      character = world.add(0, 0, yaw);
      world.setInput(character, input);
      // Two seconds of lead, so that the strip shows a steady gait and not the start from
      // standing.
      world.run(2);
    }
    scene.add(world.scene);
    // `stride` is in seconds. A walk of 0.95 advances about 0.12 s per cell, and the eighth cell
    // is one full stride past the lead.
    world.run(stride / 8);
    // The camera moves along with the character, who would otherwise walk out of the picture.
    camera.position.set(character.pos.x, 1.3, character.pos.z + 6.4);
    camera.lookAt(character.pos.x, 0.95, character.pos.z);
    return undefined;
  });
};

/** The hips from behind: shirt and trousers must stay closed, also on a corpse that died crouched. */
const seats = (): View => {
  // One column each. Column 0 becomes the corpse, so its input has to stay a crouching one to
  // match the pose set below.
  const inputs = [{ crouch: true }, { crouch: true }, { crouch: true, moveY: 1 }, { moveY: 1, sprint: true }];
  return sheet(
    'characters-seats',
    { count: inputs.length * 2, columns: inputs.length, cell: [300, 260] },
    (_renderer, scene, camera, i) => {
      const world = new CharacterSheetWorld(scene);
      const character = world.add();
      const model = character.model as CharacterModel;
      model.setLook({ shirt: 0xdddddd, sleeves: 0xdddddd, pants: 0x3355cc, shoes: 0x222222 });
      world.setInput(character, inputs[i % inputs.length] ?? {});
      world.run(1.6);
      // Estimated hip height for the living: 0.5 m when crouched, 0.95 m upright. The clone keeps
      // the character's own position untouched.
      const hips = character.pos.clone().setY(character.crouch > 0 ? 0.5 : 0.95);
      const isDead = i % inputs.length === 0;
      if (isDead) {
        const start = startPoints({ feet: character.pos, yaw: 0, prone: 0, crouch: 1 });
        const ragdoll = new Ragdoll(model, world.scene, { gravity: 0, floor: () => 0 });
        // The ragdoll takes its points from the crouched start pose instead of falling, and the
        // update with 0 seconds applies them without time passing.
        ragdoll.externalPose = mapPoints((name) => start[name].toArray());
        ragdoll.update(0);
        // A corpse has exact points, so the pelvis replaces the estimate as the spot the camera
        // aims at.
        hips.copy(start.pelvis);
      }
      camera.fov = 9;
      camera.updateProjectionMatrix();
      // An offset from the hips, not a place in the world. Cells 0 to 3 look straight along z; the
      // second row stands 3.2 m to the side, about 39° round.
      camera.position.set(i < inputs.length ? 0 : 3.2, 1.2, 4).add(hips);
      camera.lookAt(hips);
      return isDead ? 'dead' : undefined;
    },
  );
};

/**
 * Metres. The ground that is walked on and the boxes that are drawn both use RISE and TREAD, so
 * feet and steps stay together when these change.
 */
const RISE = 0.2;
const TREAD = 0.32;
/** Walking down stairs. */
const stairs = (name: string, input: Partial<CharacterInput>): View => {
  // Created in cell 0 and kept for the other seven, as in `strip`.
  let world: CharacterSheetWorld;
  let character: Character;
  return sheet(name, { count: 8, columns: 8, cell: [270, 400] }, (_renderer, scene, camera, i) => {
    // Ground height under x. At x = -2.9, 2.9 / 0.32 rounds up to 10 steps, so 2 m; at -0.1 it is
    // one step, 0.2 m. The limits keep it flat at 0 from x = 0 on and at 2 m beyond the top step.
    const height = (x: number) => Math.max(0, Math.min(10, Math.ceil(-x / TREAD))) * RISE;
    if (i === 0) {
      world = new CharacterSheetWorld(
        scene,
        kitMap(() => {}, { heightAt: height }),
      );
      // Starts on the top step, facing positive x, which is down the stairs.
      character = world.add(-2.9, 0, -Math.PI / 2, 0, 5);
      world.setInput(character, input);
      world.run(0.3);
    }
    scene.add(world.scene);
    // Cell i shows the moment 0.3 + 0.12 × (i + 1) seconds after the start, so the last one is at
    // 1.26 s.
    world.run(0.12);
    for (let n = 0; n < 10; n++) {
      const step = new Mesh(
        new BoxGeometry(TREAD, RISE * (n + 1), 1.4),
        new MeshStandardMaterial({ color: 0x8a8578 }),
      );
      // Step n reaches from the ground up to RISE × (n + 1) and covers one tread to the left of
      // -TREAD × n. Step 0 spans x from -0.32 to 0 with its top at 0.2 m, the same as `height`
      // gives there.
      step.position.set(-TREAD * (n + 0.5), (RISE * (n + 1)) / 2, 0);
      step.receiveShadow = true;
      scene.add(step);
    }
    // The camera rises with half the character's height, so it looks down on the steps less
    // steeply near the top: at 2 m it is at 3.2 and aims at 2.8.
    camera.position.set(character.pos.x, 2.2 + character.pos.y * 0.5, 7.4);
    camera.lookAt(character.pos.x, 0.8 + character.pos.y, 0);
    return undefined;
  });
};

/**
 * The number after a strip's input is the length of one stride in seconds. It gets shorter with
 * speed, from 0.95 for the walk to 0.54 for the run, and has to fit the gait for the eight frames
 * to close the cycle.
 */
const views: View[] = [
  lineUp('characters-line', [0], 1),
  lineUp('characters-line-turned', [0.7, -0.9, 2.4, 1.57], 10),
  lineUp('characters-faces', [0, 0.5, -0.5, 1.4], 1, true),
  gear(),
  poseSheet('characters-poses-front', Math.PI + 0.4),
  poseSheet('characters-poses-side', -Math.PI / 2),
  poseSheet('characters-drawing', -Math.PI / 2 + 0.4, DRAWING, { columns: 5 }),
  poseSheet('characters-lying', -Math.PI / 2 + 0.3, LYING, { columns: 4, cell: [420, 200] }),
  seats(),
  strip('characters-walk', { moveY: 0.5 }, 0.95),
  strip('characters-jog', { moveY: 1 }, 0.7),
  strip('characters-run', { moveY: 1, sprint: true }, 0.54),
  strip('characters-jog-front', { moveY: 1 }, 0.7, Math.PI),
  strip('characters-strafe', { moveX: 1 }, 0.7, Math.PI),
  strip('characters-crouched', { moveY: 1, crouch: true }, 0.9),
  strip('characters-crawl', { moveY: 1, prone: true }, 1.6),
  stairs('characters-stairs', { moveY: 0.5 }),
];
export default views;
