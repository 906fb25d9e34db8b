// The selected object, alone at the origin, with its collision box and a door's hinge.
import { doorLeaf } from '#client/models/objects/doorLeaf.ts';
import { objectVisual } from '#client/presentation/visuals/objectVisual.ts';
import { paintable } from '#client/presentation/visuals/paintable.ts';
import { doorProperties } from '#content/definitions/objects/doors.ts';
import type { ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { objectModelBytes } from '#content/projects/objects/objectModel.ts';
import type { ObjectEntry } from '#content/projects/objects/objectProject.ts';
import { usableDefinition } from '#content/projects/objects/usableDefinition.ts';
import { clamp } from '#core/math.ts';
import { sameData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { CreatorModels, creatorPropVisual } from '#scene/creatorModels.ts';
import { parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  BoxGeometry,
  BufferGeometry,
  EdgesGeometry,
  Group,
  LineBasicMaterial,
  LineSegments,
  type Object3D,
} from '#scene/three.ts';
import { ModelSlot } from '#studio/shared/viewport/modelSlot.ts';
import { OrbitCamera } from '#studio/shared/viewport/orbitCamera.ts';
import { usablePlacement } from '../form/objectForm.ts';

const DISTANCE_RANGE = [0.3, 150] as const;
const ZOOM_PER_WHEEL_UNIT = 0.001;

/** Zooms by a factor, because objects measure from centimetres to tens of metres. */
class ObjectOrbit extends OrbitCamera {
  override zoom(wheelDelta: number): void {
    this.distance = clamp(this.distance * Math.exp(ZOOM_PER_WHEEL_UNIT * wheelDelta), ...DISTANCE_RANGE);
  }
}

function guide(geometry: BufferGeometry, color: number, opacity: number, renderOrder: number): LineSegments {
  const material = new LineBasicMaterial({ color, opacity, transparent: true, depthTest: false });
  return Object.assign(new LineSegments(geometry, material), { renderOrder });
}

export class ObjectPreview {
  readonly root = new Group();
  readonly orbit = new ObjectOrbit({
    yaw: 0.6,
    pitch: 0.25,
    pitchRange: [-1.3, 1.3],
    distance: 4,
    distanceRange: DISTANCE_RANGE,
    zoomSpeed: 0,
  });
  readonly #outline = guide(new EdgesGeometry(new BoxGeometry()), 0x24b887, 0.65, 5);
  readonly #hinge = guide(
    new BufferGeometry().setFromPoints([new V(0, -0.5, 0), new V(0, 0.5, 0)]),
    0xffcf45,
    1,
    20,
  );
  readonly #slot = new ModelSlot();
  readonly #assets = new CreatorModels();
  #installed: Object3D | undefined;
  /** The plain shape and the light, which are rebuilt for every change. */
  #visual: Object3D = new Group();
  #entry: ObjectEntry | undefined;
  /** Identifies the model that is shown or loading; it is loaded again only when this changes. */
  #source: unknown;
  #loading: Promise<void> = Promise.resolve();

  constructor() {
    this.root.add(this.#outline, this.#hinge);
  }

  /** The imported or installed model, once it has loaded. */
  get model(): Object3D | undefined {
    return this.#slot.model?.scene ?? this.#installed;
  }

  /** The bottom of the collision box. */
  get floorHeight(): number {
    return -this.#outline.scale.y / 2;
  }

  /** Shows an entry at once, as a plain shape until its model has loaded. Resolves then, or rejects. */
  show(entry: ObjectEntry): Promise<void> {
    const definition = usableDefinition(entry.definition);
    const { asset, size, assetYaw } = definition;
    const source = entry.model?.data ?? (asset && [asset, size, assetYaw]);
    this.#entry = entry;
    if (!sameData(source, this.#source)) {
      this.#source = source;
      this.#loading = this.#load(entry, definition);
    }
    this.#arrange();
    return this.#loading;
  }

  async #load({ model }: ObjectEntry, { asset, size, assetYaw }: ObjectDefinition): Promise<void> {
    const source = this.#source;
    // Requested before the previous copy is released, so that resizing doesn't reload the file.
    const request = !model && asset && creatorPropVisual({ asset, size: [...size], assetYaw }, this.#assets);
    if (this.#installed) this.#assets.release(this.#installed.removeFromParent());
    this.#installed = undefined;
    try {
      const [installed] = await Promise.all([
        request,
        this.#slot.show(model?.data, () => parseOutsideModel(objectModelBytes(model).buffer)),
      ]);
      if (installed && source === this.#source) this.#installed = installed;
      else if (installed) this.#assets.release(installed);
      if (source === this.#source && this.model) this.#arrange();
    } catch (failure) {
      if (source === this.#source) throw failure;
    }
  }

  #arrange(): void {
    if (!this.#entry) return;
    const definition = usableDefinition(this.#entry.definition);
    const { scale, rotation, offset } = usablePlacement(this.#entry.model);
    const imported = this.#slot.model?.scene;
    imported?.scale.setScalar(scale);
    imported?.rotation.set(...rotation);
    imported?.position.set(...offset);
    // As in the game, where a trigger is invisible.
    if (imported) imported.visible = !definition.components.trigger;
    releaseVisual(this.#visual.removeFromParent());
    this.#visual = this.#buildVisual(definition);
    this.root.add(this.#visual);
    if (this.model) this.root.add(this.model);

    const size = new V(...definition.size);
    if (!size.equals(this.#outline.scale)) this.orbit.distance = Math.max(2, 2 * size.length());
    this.#outline.scale.copy(size);
    const { hinge, hingeDepth = 0 } = doorProperties(definition.components.door);
    this.#hinge.visible = definition.components.door !== undefined;
    this.#hinge.scale.y = size.y;
    this.#hinge.position.set(((hinge === 'right' ? 1 : -1) * size.x) / 2, 0, hingeDepth);
  }

  /** The game's visual of the object, without the model that the preview keeps between changes. */
  #buildVisual(definition: ObjectDefinition): Object3D {
    const { size, color, components } = definition;
    const leaf = () =>
      paintable(
        doorLeaf({ size: [...size], color, properties: { ...doorProperties(components.door) } }),
        color,
        0.8,
      );
    const body = this.model ? new Group() : components.door && leaf();
    const models = { has: () => true, isLoaded: () => true, instance: () => body ?? new Group() };
    const on = components.switch?.initial ?? components.light?.on ?? false;
    const shown = { ...definition, asset: undefined, model: body && 'preview.model' };
    return objectVisual({ definition: shown, on }, models, this.#assets);
  }
}
