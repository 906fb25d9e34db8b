// The messages of the voice socket. Speech travels uncompressed, as 20 ms frames of 16-bit mono PCM.
import type { Vector3Tuple } from '#core/vector.ts';

/** Samples per second, and samples and bytes per frame. */
export const VOICE_RATE = 16_000;
export const VOICE_SAMPLES = 320;
export const VOICE_BYTES = 2 * VOICE_SAMPLES;

/** A client frame is one byte, 1 for radio and 0 for proximity, followed by the PCM. */
export const CLIENT_FRAME_BYTES = 1 + VOICE_BYTES;
/** Byte offsets in a relay frame; all fields are little-endian. */
const AT = { id: 0, radio: 4, gain: 5, position: 9, pcm: 21 };
const RELAY_FRAME_BYTES = AT.pcm + VOICE_BYTES;

/** The relay's text messages. A client sends `{ token }` first, and then `{ t: "channel", id }`. */
export type RelayMessage =
  | { readonly t: 'ready' }
  | { readonly t: 'speaker'; readonly id: number; readonly name: string }
  | { readonly t: 'speakerLeft'; readonly id: number };

/** A frame as one listener hears it. */
export interface VoiceFrame {
  /** The speaker's participant id. */
  readonly id: number;
  readonly radio: boolean;
  /** 0 to 1. */
  readonly gain: number;
  readonly position: Vector3Tuple;
  /** −1 to 1. */
  readonly samples: Float32Array<ArrayBuffer>;
}

export function encodeClientFrame(radio: boolean, pcm: ArrayBuffer): Uint8Array<ArrayBuffer> {
  const frame = new Uint8Array(CLIENT_FRAME_BYTES);
  frame[0] = radio ? 1 : 0;
  frame.set(new Uint8Array(pcm), 1);
  return frame;
}

export function encodeVoiceFrame(
  id: number,
  radio: boolean,
  gain: number,
  position: Vector3Tuple,
  pcm: Uint8Array,
): Uint8Array {
  const frame = new Uint8Array(RELAY_FRAME_BYTES);
  const view = new DataView(frame.buffer);
  view.setUint32(AT.id, id, true);
  view.setUint8(AT.radio, radio ? 1 : 0);
  view.setFloat32(AT.gain, gain, true);
  for (const [axis, metres] of position.entries()) view.setFloat32(AT.position + 4 * axis, metres, true);
  frame.set(pcm, AT.pcm);
  return frame;
}

/** Returns undefined unless the bytes are a valid relay frame. */
export function decodeVoiceFrame(bytes: ArrayBuffer | Uint8Array): VoiceFrame | undefined {
  if (bytes.byteLength !== RELAY_FRAME_BYTES) return undefined;
  const view = ArrayBuffer.isView(bytes)
    ? new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    : new DataView(bytes);
  const radio = view.getUint8(AT.radio);
  const gain = view.getFloat32(AT.gain, true);
  const coordinate = (axis: number): number => view.getFloat32(AT.position + 4 * axis, true);
  const position: Vector3Tuple = [coordinate(0), coordinate(1), coordinate(2)];
  if (radio > 1 || !(gain >= 0 && gain <= 1) || !position.every(Number.isFinite)) return undefined;
  const samples = new Float32Array(VOICE_SAMPLES);
  for (let n = 0; n < VOICE_SAMPLES; n++) samples[n] = view.getInt16(AT.pcm + 2 * n, true) / 32_768;
  return { id: view.getUint32(AT.id, true), radio: radio === 1, gain, position, samples };
}

/** The members of a text message; none if it isn't a JSON object. */
export function parseVoiceMessage(text: string): Readonly<Record<string, unknown>> {
  try {
    return { ...JSON.parse(text) };
  } catch {
    return {};
  }
}
