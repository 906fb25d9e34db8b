// What the player sees: their own hands in front of the eyes, and themselves over the shoulder.
import { createViewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { FilmedWorld } from '#client/camera/testing/filmedWorld.ts';
import { makeCharacterModel } from '#client/models/characters/makeCharacterModel.ts';
import { V } from '#core/vector.ts';
import { Color, PerspectiveCamera, Scene } from '#scene/three.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { CharacterInput } from '#simulation/characters/characterInput.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { CITY, drawCity } from '../city.ts';
import { createRenderer, daylight } from '../models.ts';
import type { View } from '../view.ts';

/**
 * Pictures held items in two ways. `sheet` puts the hands with one item into each cell of a grid,
 * in a scene of its own, while `inCity` lets a character stand in the drawn city and looks through
 * its eyes or over its shoulder. Both set `heldOverride` on the character of a FilmedWorld and let
 * the viewmodel follow it. A sheet writes the wanted state straight into the character and updates
 * the hands once; a city view sets input and simulates a second, so that aiming or crouching comes
 * about through the simulation.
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
    const page = canvas.getContext('2d');
    if (!page) return;
    // One renderer serves all the cells. It has a canvas of its own, and each result is copied to
    // the page, whose 2D context could not be shared with WebGL.
    const renderer = createRenderer();
    renderer.setSize(w, h);
    cells.forEach(([item, state, mode], i) => {
      const world = new FilmedWorld();
      const scene = new Scene();
      scene.background = new Color(0xb9d0d6);
      const camera = new PerspectiveCamera(72, w / h, 0.05, 1000);
      scene.add(camera);
      daylight(scene, 6);
      const { me } = world;
      // For 'rock' the character keeps the item already in hand; other names go through makeItem.
      me.heldOverride = item === 'rock' ? me.item : makeItem(item);
      // Comes after the item and before the hands are updated, so that the hands show this state.
      // Nothing is simulated here, so values such as aimT stay exactly as given.
      Object.assign(me, state);
      const hands = createViewmodel(camera);
      hands.update(me, 1, true, mode);
      // Only an aimed gun narrows the view, and only if its definition has an aimFov. A rifle with
      // aimT 1 uses that value, a knife stays at 72.
      camera.fov = me.aimT > 0 && me.item.def.kind === 'gun' ? (me.item.def.aimFov ?? 72) : 72;
      camera.updateProjectionMatrix();
      renderer.render(scene, camera);
      // With three columns of 640 × 360, cell 4 lands at x = 640, y = 360.
      const [x, y] = [(i % columns) * w, Math.floor(i / columns) * h];
      // Copied right after the render, in the same task: a WebGL canvas may lose its picture once
      // the browser has shown it.
      page.drawImage(renderer.domElement, x, y);
      page.fillStyle = '#20303a';
      page.font = '600 14px sans-serif';
      // The label names the fields that were set, not their values, so the cells of a swing differ
      // in the picture alone.
      page.fillText(`${item} ${mode ?? ''} ${Object.keys(state ?? {})}`, x + 8, y + 18);
      hands.dispose();
    });
    renderer.dispose();
  },
});

/**
 * Freezes a swing at `t`, so that one cell shows one moment of it. The cast to never switches off
 * the type check of `def`, so the compiler will not notice an item that cannot be swung.
 */
const swing = (item: string, t: number): readonly [string, Partial<Character>] => [
  item,
  { swing: { def: makeItem(item).def as never, t, hit: false } },
];
/**
 * What one picture in the city needs. `at` has no height because the map supplies it; `to` is both
 * the point the shot looks at and the one the character faces. `input` is merged over the
 * character's own and stays set for the whole simulated second.
 */
interface Moment {
  readonly at: readonly [x: number, z: number];
  readonly to: readonly [x: number, y: number, z: number];
  readonly item: string;
  readonly third?: boolean;
  readonly input?: Partial<CharacterInput>;
  /** Stands with the back to the next house on the right. */
  readonly wall?: boolean;
}

const inCity = (name: string, { at: [x, z], to, item, third, wall, input }: Moment): View => ({
  name: `camera-${name}`,
  size: [1280, 720],
  draw: (canvas) =>
    drawCity(canvas, {
      from: new V(x, 1.7, z),
      to: new V(...to),
      hour: 11,
      fov: 72,
      async furnish(scene, map) {
        // Only direct children of the scene are searched. Without a camera there the city is drawn
        // with no character in it.
        const camera = scene.children.find((node) => node instanceof PerspectiveCamera);
        if (!camera) return;
        const world = new FilmedWorld(addPlaces(map, CITY));
        const { me, view } = world;
        me.heldOverride = item === 'rock' ? me.item : makeItem(item);
        const model = makeCharacterModel(0x4f6d8a, [], 'casual', 4);
        me.model = model;
        scene.add(model.group);
        model.setHeld(me.item.def.model, [], me.item.def);
        me.placeOnGround({ x, y: map.heightAt(x, z), z });
        // Cast from the eyes towards positive z, so the character has to stand on the ground
        // first. Finds the next static thing within 60 m.
        const house = world.rayStatic(me.eyeWorld(new V()), new V(0, 0, 1), 60);
        // Half a metre is left to the wall: from z = 33.5 with a hit after 10 m, the character
        // moves to z = 43. The height of the first spot is kept.
        if (wall && house) me.placeOnGround({ x, y: me.pos.y, z: z + house.t - 0.5 });
        me.faceToward(new V(...to));
        Object.assign(me.input, input);
        if (third) view.cycle();
        const hands = createViewmodel(camera);
        // One second in steps of 1/60. Within a step the order matters: the model takes the
        // position the simulation has just produced, then its pose, and the hands come last
        // because the rig from `view.apply` decides whether they show.
        for (let n = 0; n < 60; n++) {
          view.look(me, 0, 0, 0);
          world.simulate(1 / 60);
          model.group.position.copy(me.pos);
          model.group.rotation.set(0, me.yaw + Math.PI, 0);
          model.updateAnimation?.(1 / 60, me, world.time);
          model.updateWeaponPose?.(me);
          const rig = view.apply(me, camera, 1 / 60);
          hands.update(me, world.time, rig.showsHands());
        }
        for (const problem of world.problems) console.warn(problem);
      },
    }),
});

/**
 * Shared by several views, which spread it and add an item and input, so their pictures can be
 * compared from the same spot.
 */
const STREET = { at: [-150, 33.5], to: [-20, 6, 31] } as const;
export default [
  inCity('rifle', { ...STREET, item: 'rifle' }),
  inCity('rifle-aimed', { ...STREET, item: 'rifle', input: { aim: true } }),
  inCity('glock', { ...STREET, item: 'glock' }),
  inCity('radio', { ...STREET, item: 'radio' }),
  inCity('shotgun', { at: [-16, 88], to: [6, 10, 40], item: 'shotgun' }),
  inCity('knife', { at: [-204, 186], to: [-130, 5, 120], item: 'knife' }),
  inCity('third', { ...STREET, item: 'rifle', third: true }),
  inCity('third-aimed', { ...STREET, item: 'rifle', third: true, input: { aim: true } }),
  inCity('third-wall', { at: [-146, 33.5], to: [-146, 2, 0], item: 'rifle', third: true, wall: true }),
  inCity('third-along-wall', { at: [-146, 33.5], to: [-40, 2, 48], item: 'rifle', third: true, wall: true }),
  inCity('third-crouched', { ...STREET, item: 'glock', third: true, input: { crouch: true } }),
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
