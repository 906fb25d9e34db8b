import type { Socket } from '#content/definitions/weapons/weaponDefinition.ts';
import { cachedModelInspector, isInOtherUnits } from '#content/projects/embeddedModel.ts';
import type { HoldReference } from '#content/projects/weapons/handFit.ts';
import type { HeldView } from '#content/projects/weapons/heldAlignment.ts';
import { newWeaponProject } from '#content/projects/weapons/newWeapon.ts';
import type { WeaponEntry, WeaponProfile, WeaponProject } from '#content/projects/weapons/weaponProject.ts';
import { ITEMS } from '#content/stock/items.ts';
import { cloneData, plainData, sameData } from '#core/plainData.ts';
import { StudioPage } from '#studio/shared/page/studioPage.ts';
import { ProjectStore } from '#studio/shared/project/projectStore.ts';
import { OrbitCamera } from '#studio/shared/viewport/orbitCamera.ts';
import { PreviewModel } from './preview/previewModel.ts';

export type PreviewView = 'orbit' | HeldView;

const UNDO_STEPS = 60;
export const ORBIT_DISTANCE_RANGE = [0.05, 1000] as const;
export const FIRST_MUZZLE = 'muzzle:0';

export const blankProject = (): WeaponProject => ({ ...newWeaponProject(ITEMS), packageConfigured: false });

/** The Weapon Workshop's state. It needs no DOM. */
export class WeaponWorkshop {
  readonly page = new StudioPage();
  readonly store = new ProjectStore(this.page, blankProject(), { steps: UNDO_STEPS });
  /** For the project readers: decodes each model once. */
  readonly readOptions = { inspectModel: cachedModelInspector() };
  /** By the item id of the preset's own gun. */
  readonly holdReferences = new Map<string, HoldReference>();
  readonly model = new PreviewModel();
  readonly orbit = new OrbitCamera({
    yaw: 0.7,
    pitch: 0.25,
    pitchRange: [-1.4, 1.4],
    distance: 2.3,
    distanceRange: ORBIT_DISTANCE_RANGE,
    zoomSpeed: 0,
  });

  /** The selected weapon, and its selected point (see `pointsOf`). */
  index = 0;
  pointKey = FIRST_MUZZLE;
  /** The orientation mark that the next click on the model sets. */
  pick: 'front' | 'rear' | undefined;
  view: PreviewView = 'orbit';
  /** False while the viewport still shows its opening captions. */
  hasChosenView = false;
  showHands = true;
  /** The slot of the next mount. */
  socket: Socket = 'optic';
  /** Metres per adjustment of the hold. */
  alignStep = 0.01;
  /** The open ammunition dialog; it has no `id` for a new type. */
  ammoDialog: { readonly id?: string; error: string } | undefined;

  /** The gesture of the last change, and the store's revision after it. */
  #last: { readonly gesture: unknown; readonly revision: number } | undefined;

  get project(): WeaponProject {
    return this.store.project;
  }

  get current(): WeaponEntry {
    const { weapons } = this.project;
    return weapons[Math.min(this.index, weapons.length - 1)] as WeaponEntry;
  }

  get profile(): WeaponProfile {
    return this.current.definition.weapon;
  }

  /**
   * Changes the selected weapon, as one undo step. The changes of one `gesture` share a step until something else changes
   * the project. A change that throws, whose result could not be saved, or that changes nothing leaves no trace.
   */
  change<Result>(edit: (entry: WeaponEntry) => Result, gesture?: unknown): Result {
    const entry = cloneData(this.current);
    const result = edit(entry);
    plainData(entry as unknown);
    if (sameData(entry, this.current)) {
      this.page.forgetFailure();
      return result;
    }
    const { store } = this;
    const continues = gesture && gesture === this.#last?.gesture && store.revision === this.#last.revision;
    if (!continues) store.checkpoint();
    this.project.weapons[this.index] = entry;
    store.mark();
    this.#last = { gesture, revision: store.revision };
    return result;
  }

  changeProfile(edit: (profile: WeaponProfile) => void): void {
    this.change((entry) => edit(entry.definition.weapon));
  }

  /** Stops waiting for the click that sets a mark, and takes back the message that asks for it. */
  cancelPick(): void {
    if (this.pick) this.page.forgetStatus();
    this.pick = undefined;
  }

  /** Loads the selected weapon's model if it isn't shown yet. Rejects if it can't be loaded. */
  async showModel(): Promise<void> {
    const { root } = this.model;
    const { x: scale } = root.scale;
    await this.model.show(this.current.model, this.project.weapons);
    // A change of units, or its undo, would take the model out of sight.
    if (isInOtherUnits(root.scale.x / scale)) this.#frameModel();
  }

  /** Points the orbit camera at the selected weapon's model, once it is loaded. */
  async fit(): Promise<void> {
    await this.showModel();
    this.#frameModel();
  }

  #frameModel(): void {
    this.orbit.frame(this.model.root, 1.8, 0.1);
  }
}
