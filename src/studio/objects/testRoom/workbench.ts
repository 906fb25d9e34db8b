// The assembly workbench: places, wires and joins the test room's objects, with an undo history of its own.
import type { SignalInput } from '#content/definitions/objects/signals.ts';
import type { AssemblyDefinition, JointType } from '#content/documents/assembly.ts';
import { MAX_PARTS } from '#content/documents/assemblyCheck.ts';
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import { failureOf } from '#core/reasonOf.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import { MathUtils } from '#scene/three.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import { UndoHistory } from '#studio/shared/project/undoHistory.ts';
import type { RoomSetup } from './testOperations.ts';

/** Every object with its world position; null for an empty room. */
type RoomSnapshot = {
  readonly assembly: AssemblyDefinition;
  /** The parts' first ids. */
  readonly ids: readonly string[];
} | null;

/** The controls that choose a part. */
const CHOICES = ['part', 'from', 'to'] as const;

const ORIGIN: Vector3Tuple = [0, 0, 0];
const rounded = (vector: Vector3Tuple, decimals: number): Vector3Tuple =>
  perAxis((axis) => Number(vector[axis].toFixed(decimals)));

/** The values of the workbench's controls. Parts are object ids as text; rotations are in degrees. */
export const workbenchFields = () => ({
  template: '',
  part: '',
  from: '',
  to: '',
  position: ORIGIN,
  rotation: ORIGIN,
  frozen: false,
  input: 'power' as SignalInput,
  jointType: 'weld' as JointType,
  ropeLength: 3,
  assemblyId: 'my-assembly',
  assemblyLabel: 'My assembly',
});

type WorkbenchFields = ReturnType<typeof workbenchFields>;

export class Workbench {
  readonly game: ModeServices;
  readonly fields: WorkbenchFields;
  readonly hasTestLamp: boolean;
  testSwitch: ObjectHandle | null;
  /** Whether the room was changed since it was entered or saved as an assembly. */
  edited = false;
  #testObject: ObjectHandle;
  /** Undo and redo make every part anew: the ids under which parts were first made, by their present ones. */
  readonly #firstIds = new Map<string, string>();
  readonly #history = new UndoHistory<RoomSnapshot>({ steps: 30 });

  constructor(game: ModeServices, { object, testSwitch, testLamp }: RoomSetup, fields = workbenchFields()) {
    this.game = game;
    this.fields = Object.assign(fields, { part: '', from: '', to: '' });
    this.hasTestLamp = testLamp !== null;
    this.testSwitch = testSwitch;
    this.#testObject = object;
    this.refresh();
  }

  /** The tested object or, once that is gone, the selected part. */
  get liveTestObject(): ObjectHandle | undefined {
    return this.game.objects.has(this.#testObject) ? this.#testObject : this.find(this.fields.part);
  }

  /** False while the room is no valid assembly: it is overfull, or a part has fallen out of the world. */
  get canRecord(): boolean {
    return failureOf(() => this.#snapshot()) === undefined;
  }

  find(id: string): ObjectHandle | undefined {
    return this.game.objects.all().find((handle) => String(handle.id) === id);
  }

  roomObject(id: string): ObjectHandle {
    const handle = this.find(id);
    assert(handle, 'Select an existing part');
    return handle;
  }

  /** Moves choices that no longer exist to the first row, and shows the selected part's placement. */
  refresh(): void {
    const { fields } = this;
    const { objects } = this.game;
    const first = String(objects.all()[0]?.id ?? '');
    for (const list of CHOICES) if (!this.find(fields[list])) fields[list] = first;
    const templates = objects.definitions().map(({ id }) => id);
    if (!templates.includes(fields.template)) fields.template = templates[0] ?? '';
    const part = this.find(fields.part);
    if (!part) return;
    const { position, rotation, frozen } = objects.inspect(part);
    fields.position = rounded(position, 3);
    fields.rotation = rounded(
      perAxis((axis) => MathUtils.radToDeg(rotation[axis])),
      2,
    );
    fields.frozen = frozen;
  }

  /** Throws unless `count` more objects still fit into one assembly. */
  needSpace(count: number, message = `The assembly workbench supports up to ${MAX_PARTS} parts`): void {
    assert(this.game.objects.all().length + count <= MAX_PARTS, message);
  }

  /** Runs an edit as one undo step. If it fails, the room is as before. */
  editRoom(edit: () => void): void {
    const before = this.#snapshot();
    try {
      edit();
    } catch (failure) {
      // Restoring makes new objects, without their timers and speeds.
      if (!sameData(before, this.#snapshot())) this.#restoreRoom(before);
      throw failure;
    }
    this.#history.checkpoint(before);
    this.edited = true;
    this.refresh();
  }

  stepHistory(direction: 'undo' | 'redo'): void {
    if (this.#history[`${direction}Steps`] === 0) return;
    this.#restoreRoom(this.#history[direction](this.#snapshot()) ?? null);
  }

  #firstId(id: string): string {
    return this.#firstIds.get(id) ?? id;
  }

  #snapshot(): RoomSnapshot {
    const all = this.game.objects.all();
    if (all.length === 0) return null;
    const assembly = this.game.assemblies.capture(all, { origin: ORIGIN });
    return { assembly, ids: all.map(({ id }) => this.#firstId(String(id))) };
  }

  #restoreRoom(snapshot: RoomSnapshot): void {
    const { fields } = this;
    const { objects, assemblies } = this.game;
    for (const handle of objects.all()) objects.remove(handle);
    const parts = new Map<string | undefined, ObjectHandle>();
    if (snapshot) {
      const restored = assemblies.restore(snapshot.assembly, { position: ORIGIN });
      for (const [index, part] of restored.objects.entries()) parts.set(snapshot.ids[index], part);
    }
    const successorOf = (id: string) => parts.get(this.#firstId(id));
    for (const list of CHOICES) fields[list] = String(successorOf(fields[list])?.id ?? '');
    this.#testObject = successorOf(String(this.#testObject.id)) ?? this.#testObject;
    for (const [firstId = '', { id }] of parts) this.#firstIds.set(String(id), firstId);
    const isTestSwitch = (handle: ObjectHandle) => {
      const { label, components } = objects.inspect(handle).definition;
      return components.switch !== undefined && label === 'Switch';
    };
    this.testSwitch = objects.all().find(isTestSwitch) ?? null;
    this.refresh();
  }
}
