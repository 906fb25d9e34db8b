import { CREATOR_ITEM_KIND, creatorModel } from '#content/documents/creatorTool.ts';
import type { V } from '#core/vector.ts';
import { isSharedMaterial } from '#scene/materials.ts';
import { Group, Mesh, type Object3D } from '#scene/three.ts';
import type { CharacterState, HeldItem, MovementState } from '#simulation/characters/characterState.ts';
import { weaponBlock } from '#simulation/combat/weapons/gunView.ts';
import { oarsOf } from '../../models/vehicles/oars.ts';
import { isScoped } from '../scope.ts';
import { ArmClothes } from './hands/armClothes.ts';
import type { HeldView } from './heldView.ts';
import { emptyHands, fallbackView, hasView, namedView } from './itemViews.ts';
import { oarsInHands } from './oarsInHands.ts';
import { WeaponSway } from './weaponSway.ts';

/** The first-person hands and held item. */
export interface Viewmodel {
  /** Call once per frame. `t` is a running time in seconds; `allowed` is true when the camera is at the eyes. */
  update(character: CharacterState, t: number, allowed?: boolean, toolMode?: string): void;
  /** Where the barrels of the gun in hand end, in world space. Empty while none is in view. */
  muzzles(): V[];
  /** For a player without a character, such as one who joins a server. */
  hide(): void;
  /** Disposes all cached views, for a world with different items. */
  reset(): void;
  dispose(): void;
}

const FREE_HANDS: ReadonlySet<MovementState> = new Set(['ground', 'air', 'swim', 'deck']);
const ROWING = 'oars';

const hasOars = ({ driving, boat }: CharacterState): boolean => driving && oarsOf(boat) !== undefined;

function viewKey({ id, def }: HeldItem, toolMode: string): string {
  if (def.kind === 'tool' && def.tool === CREATOR_ITEM_KIND) return creatorModel(toolMode);
  if (weaponBlock(def) || !hasView(def.view)) return `item ${id}`;
  return def.view;
}

function disposeObject(object: Object3D): void {
  object.removeFromParent();
  object.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    node.geometry.dispose();
    for (const material of [node.material].flat()) if (!isSharedMaterial(material)) material.dispose();
  });
}

/** Creates the viewmodel as a child of the camera. */
export function createViewmodel(camera: Object3D): Viewmodel {
  const root = Object.assign(new Group(), { firstPersonRoot: true });
  root.name = 'first-person-viewmodel';
  root.visible = false;
  camera.add(root);
  const views = new Map<string, HeldView>();
  const sway = new WeaponSway();
  const clothes = new ArmClothes();
  let shown: { readonly key: string; readonly view: HeldView } | undefined;

  const show = (key: string, { item, world }: CharacterState): HeldView => {
    if (shown?.key === key) return shown.view;
    let view = views.get(key);
    if (!view) {
      const build = (): HeldView => {
        if (key === ROWING) return oarsInHands();
        return hasView(key) ? namedView(key, item) : fallbackView(item);
      };
      // A package's model may be missing: show empty hands and keep rendering.
      view = world.guard.run(`The view of ${item.id}`, build, emptyHands());
      views.set(key, view);
    }
    if (shown) root.remove(shown.view.group);
    root.add(view.group);
    sway.onEquip();
    view.onEquip?.();
    shown = { key, view };
    return view;
  };

  const reset = (): void => {
    root.visible = false;
    for (const { group } of views.values()) disposeObject(group);
    views.clear();
    shown = undefined;
  };

  return {
    update(character, t, allowed = true, toolMode = 'spawn') {
      const { item, alive, state } = character;
      const rows = hasOars(character);
      root.visible = allowed && alive && !isScoped(character) && (FREE_HANDS.has(state) || rows);
      const view = show(rows ? ROWING : viewKey(item, toolMode), character);
      clothes.apply(view.group, character);
      view.update(character, t);
      if (!rows) sway.move(view.group, character, t);
    },
    muzzles: () => (root.visible && shown?.view.muzzles?.()) || [],
    hide() {
      root.visible = false;
    },
    reset,
    dispose() {
      reset();
      clothes.dispose();
      root.removeFromParent();
    },
  };
}
