import { type EmbeddedModel, isInOtherUnits } from '#content/projects/embeddedModel.ts';
import { vehicleModelBytes } from '#content/projects/vehicles/vehicleProject.ts';
import { V } from '#core/vector.ts';
import { parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  Box3,
  Group,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PlaneGeometry,
  SphereGeometry,
} from '#scene/three.ts';
import { tupleOf } from '#studio/shared/project/draftValues.ts';
import { ModelSlot } from '#studio/shared/viewport/modelSlot.ts';
import { OrbitCamera } from '#studio/shared/viewport/orbitCamera.ts';
import { type ModelObjects, objectsByName, objectsOf } from '../editing/modelObjects.ts';
import { placeModel } from '../editing/modelTransform.ts';
import {
  anchorOrigin,
  anchorsOf,
  type DraftPart,
  partsOf,
  type VehicleDraft,
} from '../editing/vehicleDraft.ts';

const MARKER_COLORS = { selected: 0xffdd6c, pivot: 0xff9955, anchor: 0x53dfed };

/** The current vehicle's model and its markers. Scene coordinates are the vehicle's own. */
export class VehiclePreview {
  readonly root = new Group();
  readonly orbit = new OrbitCamera({
    yaw: 0.55,
    pitch: 0.22,
    pitchRange: [-0.7, 1.2],
    distance: 12,
    distanceRange: [2, 100],
    zoomSpeed: 0.01,
  });
  readonly slot = new ModelSlot();
  /** Carries the model transform. */
  readonly holder = new Group();
  readonly #markers = new Group();
  /** Takes the floor's place under a boat. */
  readonly water = new Mesh(
    new PlaneGeometry(300, 300, 30, 30).rotateX(-Math.PI / 2).translate(0, 0.02, 0),
    new MeshStandardMaterial({ color: 0x2b6f8a, roughness: 0.35, transparent: true, opacity: 0.85 }),
  );
  /** The model's scale when it was last arranged. */
  #scale = 1;
  /** The rest transforms of the nodes that `turnPart` moved. */
  readonly #rest = new Map<Object3D, Matrix4>();

  constructor() {
    this.root.add(this.holder, this.#markers, this.water);
    this.orbit.centre.set(0, 1.2, 0);
  }

  get model(): Object3D | undefined {
    return this.slot.model?.scene;
  }

  /** Resolves to false if a newer load overtook it. */
  async load(model: EmbeddedModel | null): Promise<boolean> {
    this.restoreNodes();
    const isCurrent = await this.slot.show(model?.data, () =>
      parseOutsideModel(vehicleModelBytes(model).buffer),
    );
    if (this.model) this.holder.add(this.model);
    return isCurrent;
  }

  arrange(draft: VehicleDraft): void {
    placeModel(this.holder, draft);
    const { x: scale } = this.holder.scale;
    // Scaled from centimetres to metres, the model would be a speck far from the view's centre.
    if (isInOtherUnits(scale / this.#scale)) this.fit();
    this.#scale = scale;
    this.water.visible = draft.kind === 'boat';
  }

  fit(): void {
    this.orbit.frame(this.holder, 1.35, 4);
  }

  /** The space that the model takes up. */
  bounds(): Box3 {
    return new Box3().setFromObject(this.holder);
  }

  objects(): ModelObjects {
    return objectsByName(this.model);
  }

  restoreNodes(): void {
    for (const [node, rest] of this.#rest) rest.decompose(node.position, node.quaternion, node.scale);
    this.#rest.clear();
    this.holder.updateMatrixWorld(true);
  }

  /** Shows a part rotated about its pivot. It changes no data. */
  turnPart(part: DraftPart, radians: number): void {
    this.restoreNodes();
    const nodes = new Set(objectsOf(part, this.objects()));
    const pivot = new V(...tupleOf(part.pivot));
    const turn = new Matrix4()
      .makeTranslation(pivot)
      .multiply(new Matrix4().makeRotationAxis(new V(...tupleOf(part.axis, [0, 1, 0])).normalize(), radians))
      .multiply(new Matrix4().makeTranslation(pivot.clone().negate()));
    for (const node of nodes) {
      let isCarried = false;
      node.traverseAncestors((ancestor) => {
        isCarried ||= nodes.has(ancestor);
      });
      if (isCarried || !node.parent) continue;
      this.#rest.set(node, node.matrix.clone());
      const local = node.parent.matrixWorld.clone().invert().multiply(turn).multiply(node.matrixWorld);
      local.decompose(node.position, node.quaternion, node.scale);
    }
  }

  /** Marks the pivots and anchors of a draft; without one, removes the markers. */
  drawMarkers(draft: VehicleDraft | undefined, selectedPart: string): void {
    for (const marker of this.#markers.children) releaseVisual(marker);
    this.#markers.clear();
    if (!draft) return;
    for (const [id, { pivot }] of partsOf(draft)) {
      this.#mark(
        new V(...tupleOf(pivot)),
        0.1,
        id === selectedPart ? MARKER_COLORS.selected : MARKER_COLORS.pivot,
      );
    }
    for (const anchor of anchorsOf(draft).values()) {
      const position = new V(...tupleOf(anchor.position)).add(new V(...anchorOrigin(draft, anchor)));
      this.#mark(position, 0.08, MARKER_COLORS.anchor);
    }
  }

  #mark(position: V, radius: number, color: number): void {
    // Transparent, so that it is drawn after the water.
    const material = new MeshBasicMaterial({ color, depthTest: false, transparent: true, toneMapped: false });
    const marker = new Mesh(new SphereGeometry(radius, 10, 8), material);
    marker.position.copy(position);
    marker.renderOrder = 100;
    this.#markers.add(marker);
  }
}
