// The stock characters' clips, and the stock file posed like an imported character: by clips, layers and fitted gear.
import { STANDING } from '#client/models/characters/clips/animationState.ts';
import { GEAR } from '#client/models/characters/gear/gear.ts';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { STOCK_CHARACTERS, STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { LYING, poseSheet } from '../characterPoses.ts';
import { sheet } from '../characterSheet.ts';
import type { View } from '../view.ts';

/**
 * Draws the stock clips as strips of frames, then puts a copy of one stock character through the
 * gear and pose sheets. The key lists fix the order of the cells, since the sheet callbacks pick
 * their clip, character or piece by cell index. `withCopy` registers the copy just before the
 * wrapped view draws, so a view that uses COPY.id has to go through it.
 */
const KEYS = Object.keys(STOCK_CLIPS);
const IDS = Object.keys(STOCK_CHARACTERS);
const FRAMES = 6;

const clips = sheet(
  'characters-clips',
  { count: KEYS.length * FRAMES, columns: 2 * FRAMES, cell: [170, 230] },
  (_renderer, scene, camera, i) => {
    // Six cells in a row belong to one clip: cell 13 is frame 1 of clip 2. The sheet is twelve
    // columns wide, so two clips share a line.
    const row = Math.floor(i / FRAMES);
    const key = KEYS[row] as keyof typeof STOCK_CLIPS;
    const model = makeCharacterModel(0x4f6d8a, [], IDS[row % IDS.length]);
    if (key === 'slash') model.setHeld('katana', [], { kind: 'melee' });
    model.updateAnimation?.(0, STANDING, 0);
    const { controller, group } = model;
    // Clears what the standing update has set going, so that the clip alone poses the body.
    controller?.mixer.stopAllAction();
    controller?.play(key, 0);
    // Dividing by 5.5 instead of 5 puts the last frame at 5 / 5.5, about 91% of the clip. The end
    // itself is never sampled; in a looping clip it would look like the start again.
    controller?.mixer.update(((controller.current?.getClip().duration ?? 0) * (i % FRAMES)) / (FRAMES - 0.5));
    group.rotation.y = 0.9;
    scene.add(group);
    camera.position.set(0, 1.5, 7);
    camera.lookAt(0, 1, 0);
    return key;
  },
);

const COPY = { ...STOCK_CHARACTERS.longSleeve, id: 'copy' };

const withCopy = (view: View): View => ({
  ...view,
  // The library must be loaded before the template can be looked up. The copy shares the
  // template's scene and clips and differs in its id; if there is no template, nothing is
  // registered.
  async draw(canvas) {
    await characterLibrary.load();
    const template = characterLibrary.models.get('longSleeve');
    if (template) characterLibrary.register(COPY, { scene: template.scene, animations: template.clips });
    await view.draw(canvas);
  },
});

const PIECES = [...GEAR.keys()];
const fittedGear = sheet(
  'characters-imported-gear',
  { count: PIECES.length, columns: 10, cell: [190, 260] },
  (_renderer, scene, camera, i) => {
    const name = PIECES[i] ?? '';
    const { group } = makeCharacterModel(0x6c7d8a, [name], COPY.id);
    // 2.5 radians is about 143°, which turns the back with the pack towards the camera.
    group.rotation.y = /pack|duffel/i.test(name) ? 2.5 : 0.4;
    scene.add(group);
    camera.position.set(0, 1.6, 4.2);
    camera.lookAt(0, 1.35, 0);
    return name;
  },
);

export default [
  clips,
  withCopy(fittedGear),
  withCopy(poseSheet('characters-imported-poses', Math.PI + 0.7, undefined, { modelId: COPY.id })),
  withCopy(
    poseSheet('characters-imported-lying', -Math.PI / 2 + 0.3, LYING, {
      modelId: COPY.id,
      columns: 4,
      cell: [420, 200],
    }),
  ),
];
