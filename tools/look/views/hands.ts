// Contact sheets of the first-person viewmodel.
import { createViewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { CameraTestWorld } from '#client/camera/testing/cameraTestWorld.ts';
import { Color, PerspectiveCamera, Scene } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { createRenderer, daylight } from '../models.ts';
import type { View } from '../view.ts';

/** The cells take turns. */
const OUTFITS = [['workShirt'], ['tshirt'], ['hoodie', 'tacticalGloves'], []];

/**
 * The page grows with the cells: twelve in three columns make four rows, 1920 by 1440. Each cell
 * gets its own world, scene and camera, and one renderer of cell size serves them all in turn.
 */
const sheet = (
  name: string,
  cells: readonly (readonly [item: string, state?: Partial<Character>, mode?: string])[],
  columns = 3,
  [w, h]: readonly [number, number] = [640, 360],
): View => ({
  name,
  size: [w * columns, h * Math.ceil(cells.length / columns)],
  async draw(canvas) {
    const context = canvas.getContext('2d');
    if (!context) return;
    const renderer = createRenderer();
    renderer.setSize(w, h);
    cells.forEach(([item, state, mode], i) => {
      const world = new CameraTestWorld();
      const scene = new Scene();
      scene.background = new Color(0xb9d0d6);
      const camera = new PerspectiveCamera(72, w / h, 0.05, 1000);
      scene.add(camera);
      daylight(scene, 6);
      const { me } = world;
      // Index 3 and each fourth cell after it add no clothing, because the last outfit is empty.
      for (const id of OUTFITS[i % OUTFITS.length] ?? []) me.inv.add(makeItem(id));
      // For the rock, the item the character already has in hand is used instead of a newly made
      // one.
      me.heldOverride = item === 'rock' ? me.item : makeItem(item);
      // Has to precede `hands.update`, which runs once per cell and poses the hands from this
      // state.
      Object.assign(me, state);
      const hands = createViewmodel(camera);
      hands.update(me, 1, true, mode);
      // Only an aimed gun narrows the view, to its own `aimFov` if it has one. Other cells keep 72
      // degrees.
      camera.fov = me.aimT > 0 && me.item.def.kind === 'gun' ? (me.item.def.aimFov ?? 72) : 72;
      camera.updateProjectionMatrix();
      renderer.render(scene, camera);
      const [x, y] = [(i % columns) * w, Math.floor(i / columns) * h];
      // Copied before the next cell renders over the same canvas. The label follows, or the
      // picture would cover it.
      context.drawImage(renderer.domElement, x, y);
      context.fillStyle = '#20303a';
      context.font = '600 14px sans-serif';
      // Prints only the names of the changed fields, not their values, as in "shotgun  cooldown".
      context.fillText(`${item} ${mode ?? ''} ${Object.keys(state ?? {})}`, x + 8, y + 18);
      hands.dispose();
    });
    renderer.dispose();
  },
});

/**
 * The cast switches off the type check on the definition, so pass only items that can be swung.
 * `t` picks the moment within the swing.
 */
const swing = (item: string, t: number): readonly [string, Partial<Character>] => [
  item,
  { swing: { def: makeItem(item).def as never, t, hit: false } },
];

export default [
  sheet('hands-things', [
    ['rock'],
    ['grenade'],
    ['smokeGrenade'],
    ['radio'],
    ['healTool'],
    ['creatorTool'],
    ['creatorTool', {}, 'manipulate'],
    ['knife'],
    ['bat'],
    ['katana'],
    ['ammo9'],
    ['daypack'],
  ]),
  sheet('hands-swing', [
    swing('knife', 0.1),
    swing('knife', 0.2),
    swing('knife', 0.3),
    swing('katana', 0.1),
    swing('katana', 0.3),
    swing('katana', 0.5),
  ]),
  sheet('hands-guns', [
    ['revolver'],
    ['glock'],
    ['rifle'],
    ['shotgun', { cooldown: 0.525 }],
    ['rifle', { reloadT: 1.3 }],
    ['rifle', { fireAnim: 1 }],
    ['rifle', { aimT: 1 }],
    ['glock', { aimT: 1 }],
    ['smg', { aimT: 1 }],
  ]),
];
