/*
 * Prints a recorded run to the console, one line for each frame, with a heading wherever the
 * segment changes.
 */
import type { Frame } from './frame.ts';
import type { Recorder } from './recorder.ts';

const metres = (parts: readonly number[]): string =>
  parts.map((part) => part.toFixed(3).padStart(9)).join('');

/** Prints each step: state, feet and camera. What is wrong stands behind its step. */
export function printFrames({ frames, findings }: Recorder): void {
  let held: Frame['segment'] | undefined;
  for (const [n, { segment, dt, state, pos, camera, view }] of frames.entries()) {
    // Compares the objects, so a new segment with equal keys still gets its heading.
    if (segment !== held) {
      console.log(
        `  ${segment.keys.join(' ')}, mouse ${segment.mouse.map(Math.round)}, ${Math.round(1 / dt)} Hz`,
      );
    }
    held = segment;
    // The recorder keeps one finding per kind, so a lasting fault shows only at its worst step.
    const faults = findings
      .filter(({ frame }) => frame === n)
      .map(({ kind, size, unit }) => `${kind} ${size.toFixed(2)} ${unit}`);
    console.log(
      `  ${String(n).padStart(4)} ${state.padEnd(7)}${metres(pos.toArray())}  ${view}${metres(camera.toArray())} ${faults.join('; ')}`,
    );
  }
}
