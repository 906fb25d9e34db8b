// Compiles shader programs and uploads meshes ahead of play, in slices, so that the page stays responsive.

import {
  type BufferGeometry,
  type Camera,
  LOD,
  type Mesh,
  type Object3D,
  type WebGLRenderer,
} from '#scene/three.ts';
import { gpuIdle } from './gpuIdle.ts';

/** Far enough that the next real frame refreshes every cached shadow cascade. */
const CAMERA_OFFSET_METRES = 50;
/** Drawing one triangle uploads the whole mesh, and makes the driver finish its program. */
const TRIANGLE = 3;
const LINK_POLL_MS = 10;
/** A driver that never reports a program as linked must not keep the player waiting. */
const MAX_LINK_MS = 30_000;

/** The library's types lack the method. */
type Program = NonNullable<WebGLRenderer['info']['programs']>[number] & { isReady(): boolean };

interface WarmUpTarget {
  readonly renderer: WebGLRenderer;
  readonly scene: Object3D;
  readonly camera: Camera;
  /** Objects outside the scene whose programs are compiled, too. */
  readonly models: readonly Object3D[];
  /** Starts compiling an object's programs. */
  link(object: Object3D): void;
  render(): void;
  /** True once the stage is disposed. */
  cancelled(): boolean;
}

/** Prepares everything in the scene, visible or not. Each slice draws one object that needs a new program. */
export async function warmUp(target: WarmUpTarget): Promise<void> {
  const { renderer, scene } = target;
  const programs = (): readonly Program[] => (renderer.info.programs ?? []) as Program[];
  /** Returns whether the object needs a new program. */
  const link = async (object: Object3D): Promise<boolean> => {
    const before = programs().length;
    target.link(object);
    if (programs().length === before) return false;
    await gpuIdle(renderer);
    return true;
  };
  const slice = async (includes: (object: Object3D) => boolean): Promise<void> => {
    if (target.cancelled()) return;
    drawSample(target, includes);
    await gpuIdle(renderer);
  };
  // The sky and the post-processing passes.
  await slice(() => false);
  // Direct3D compiles a program for up to a second, but several at once. So all are started before any is waited for.
  const drawn: Object3D[] = [];
  for (const object of representatives(scene)) {
    if (target.cancelled()) return;
    if (await link(object)) drawn.push(object);
  }
  for (const model of target.models) {
    if (target.cancelled()) return;
    await link(model);
  }
  const deadline = performance.now() + MAX_LINK_MS;
  const isLinking = () => programs().some((program) => !program.isReady()) && performance.now() < deadline;
  while (!target.cancelled() && isLinking()) {
    await new Promise((resolve) => setTimeout(resolve, LINK_POLL_MS));
  }
  for (const object of drawn) await slice((other) => other === object);
  await slice(() => true);
}

const isDrawable = (object: Object3D): object is Mesh => 'geometry' in object && 'material' in object;
const isLight = (object: Object3D): boolean => 'isLight' in object;

/** One object for each combination of material and kind of mesh. */
function representatives(scene: Object3D): Object3D[] {
  const found = new Map<string, Object3D>();
  scene.traverse((object) => {
    if (!isDrawable(object)) return;
    const materials = [object.material].flat().map(({ uuid }) => uuid);
    found.set(`${materials} ${object.type} ${'isInstancedMesh' in object}`, object);
  });
  return [...found.values()];
}

/** Draws one triangle of each included object, wherever it is and even if it is hidden. */
function drawSample({ scene, camera, render }: WarmUpTarget, includes: (object: Object3D) => boolean): void {
  const undo: (() => void)[] = [];
  const override = <Owner, Key extends keyof Owner>(owner: Owner, key: Key, value: Owner[Key]): void => {
    const before = owner[key];
    if (before === value) return;
    owner[key] = value;
    undo.push(() => {
      owner[key] = before;
    });
  };
  scene.traverse((object) => {
    const drawn = isDrawable(object) && includes(object);
    // A level-of-detail node would hide the levels that are not for this distance.
    if (object instanceof LOD) override(object, 'autoUpdate', false);
    // The number of visible lights is part of every program, and rendering may change which of the sun's lights are.
    if (isLight(object)) return;
    if (!isDrawable(object)) override(object, 'visible', true);
    else if (!drawn) override(object.layers, 'mask', 0);
    else {
      override(object, 'visible', true);
      override(object, 'frustumCulled', false);
      override((object.geometry as BufferGeometry).drawRange, 'count', TRIANGLE);
    }
  });
  override(camera.position, 'y', camera.position.y + CAMERA_OFFSET_METRES);
  try {
    render();
  } finally {
    for (const step of undo) step();
  }
}
