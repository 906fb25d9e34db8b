import { reasonOf } from '#core/reasonOf.ts';
import { Box3, Group, type PerspectiveCamera } from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { pointsOf, selectedPoint } from '../editing/points.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { AxisHandle } from './axisHandle.ts';
import { Markers } from './markers.ts';
import { placePreviewCamera } from './previewCamera.ts';
import { PreviewHands } from './previewHands.ts';

/** Metres from the grip to the floor, at least; it leaves room for the arms. */
const FLOOR_DEPTH = 0.4;

/** The selected weapon with its markers, handle and hands, in gun space. It follows the workshop's state. */
export class WeaponPreview {
  readonly root = new Group();
  readonly handle = new AxisHandle();
  /** Below the model. */
  floorHeight = -FLOOR_DEPTH;
  readonly #markers = new Markers();
  readonly #hands = new PreviewHands();
  readonly #workshop: WeaponWorkshop;
  #shown = '';

  constructor(workshop: WeaponWorkshop) {
    this.#workshop = workshop;
    this.root.add(workshop.model.root, this.#markers.root, this.#hands.root, this.handle.root);
  }

  /** Call before drawing or picking. */
  update(camera: PerspectiveCamera): void {
    const workshop = this.#workshop;
    const { store, index, view, profile, orbit } = workshop;
    const point = selectedPoint(workshop);
    const state = `${store.revision} ${index} ${point.key}`;
    if (state !== this.#shown) {
      this.#shown = state;
      this.#rebuild(point.key);
    }
    const { position } = (view === 'ads' && profile.sight) || point.record;
    placePreviewCamera(camera, workshop);
    // In a held view the eye is always close.
    this.handle.place(tupleOf(position), view === 'orbit' ? orbit.distance : 0, camera.position);
    this.#hands.root.visible = workshop.showHands;
    this.#markers.face(camera);
  }

  #rebuild(pointKey: string): void {
    const workshop = this.#workshop;
    const { current, profile, model, page } = workshop;
    this.#markers.show(pointsOf(profile), pointKey, current.orientation);
    this.#hands.show(current.definition);
    workshop.showModel().then(
      () => {
        const bottom = new Box3().setFromObject(model.root).min.y;
        this.floorHeight = Math.min(-FLOOR_DEPTH, 1.25 * bottom || 0);
      },
      (failure: unknown) => {
        console.warn(failure);
        page.note(reasonOf(failure), true);
      },
    );
  }
}
