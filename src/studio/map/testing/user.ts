// What a person does in the Map Workshop, for Node tests.
import { input } from '#client/input/deviceInput.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { setPose } from '#studio/shared/runtime/studioWorld.ts';
import { edit } from '../editing/change.ts';
import { pressKey } from '../input/keys.ts';
import { pressLeft } from '../input/mouse.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { stepFrame } from '../viewport/frame.ts';

const NO_MODE = { back: () => false, onAction: () => false, onKey: () => false };

export class User {
  /** Milliseconds. */
  now = 0;
  readonly #workshop: MapWorkshop;

  /** Starts inside the world, looking. */
  constructor(workshop: MapWorkshop) {
    this.#workshop = workshop;
    input.lockless = true;
    input.ui = false;
  }

  /** Runs frames at 50 Hz, with some keys held. */
  wait(seconds: number, ...keys: string[]): void {
    for (const key of keys) input.down.add(key);
    for (let frames = Math.max(1, Math.round(seconds * 50)); frames > 0; frames--) {
      this.now += 20;
      stepFrame(this.#workshop, 0.02, this.now);
      input.endFrame();
    }
    for (const key of keys) input.down.delete(key);
  }

  /** Looks at a point from an eye position; by default from above and to the south. */
  aim([x, y, z]: Vector3Tuple, eye: Vector3Tuple = [x, y + 8, z + 6]): void {
    const player = this.#workshop.world?.player;
    if (!player) throw new Error('No editing character');
    const [dx, dy, dz] = [x - eye[0], y - eye[1], z - eye[2]];
    const position = [eye[0], eye[1] - player.eyeHeight, eye[2]] as const;
    setPose(player, { position, yaw: Math.atan2(-dx, -dz), pitch: Math.atan2(dy, Math.hypot(dx, dz)) });
    this.wait(0);
  }

  click({ shiftKey = false, altKey = false, detail = 1 } = {}): Promise<void> {
    const press = { shiftKey, altKey, detail, timeStamp: this.now };
    return this.#workshop.report(() => pressLeft(this.#workshop, press));
  }

  /** Ends a stroke that a click has begun. */
  release(): Promise<void> {
    return this.#workshop.report(() => this.#workshop.currentTool.finishStroke?.());
  }

  /** Presses a key such as "KeyN" or "Ctrl+KeyZ", and waits for what it starts. */
  async press(chord: string): Promise<void> {
    const code = chord.split('+').at(-1) ?? '';
    const held = { ctrlKey: chord.includes('Ctrl'), shiftKey: chord.includes('Shift') };
    pressKey(this.#workshop, { code, key: '', metaKey: false, altKey: false, ...held }, NO_MODE);
    do await new Promise((resolve) => setTimeout(resolve));
    while (this.#workshop.working);
  }

  /** Adds objects to the map: 1 m blocks, unless they say otherwise. */
  async add(...objects: (Pick<MapObject, 'id' | 'position'> & Partial<MapObject>)[]): Promise<void> {
    const block = { type: 'block', size: [1, 1, 1], yaw: 0, color: 0 } as Omit<MapObject, 'id' | 'position'>;
    const commands = objects.map((object) => ({ action: 'spawn' as const, object: { ...block, ...object } }));
    await edit(this.#workshop, { action: 'batch', commands });
  }
}
