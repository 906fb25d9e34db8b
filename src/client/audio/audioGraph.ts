// The Web Audio graph: source → gain → panner → master gain → limiter → output.
import { SOUNDS, type SoundRow } from '#content/stock/sounds.ts';
import { V } from '#core/vector.ts';
import type { Camera } from '#scene/three.ts';

export interface AudioOutput {
  readonly ctx: AudioContext;
  readonly master: GainNode;
}

export interface Chain {
  readonly gain: GainNode;
  /** Undefined for a sound without a position. */
  readonly panner: PannerNode | undefined;
}

/** The soft clipper is linear up to this level. */
const KNEE = 0.7;
const CEILING = 0.98;
/** The input range that its curve covers. */
const HEADROOM = 4;
const CURVE_POINTS = 2049;

/**
 * Makes the browser launch its audio process in the background. Otherwise the first `AudioContext` does, and blocks the
 * page until the process answers.
 */
export function startAudioService(): void {
  navigator.mediaDevices?.enumerateDevices().catch(() => {});
}

/** Returns undefined where there is no audio output. */
export function createOutput(createContext: () => AudioContext): AudioOutput | undefined {
  try {
    const ctx = createContext();
    const master = new GainNode(ctx, { gain: SOUNDS.master });
    connectLimiter(master).connect(ctx.destination);
    return { ctx, master };
  } catch {
    return undefined;
  }
}

/** A compressor lowers a firefight as a whole, and a soft clipper catches the peaks that pass during its attack. */
function connectLimiter(input: AudioNode): AudioNode {
  const { context } = input;
  const curve = Float32Array.from({ length: CURVE_POINTS }, (_, i) => {
    const level = ((2 * i) / (CURVE_POINTS - 1) - 1) * HEADROOM;
    const excess = Math.abs(level) - KNEE;
    const room = CEILING - KNEE;
    return excess <= 0 ? level : Math.sign(level) * (KNEE + room * Math.tanh(excess / room));
  });
  return input
    .connect(
      new DynamicsCompressorNode(context, { threshold: -4, knee: 3, ratio: 16, attack: 0.002, release: 0.2 }),
    )
    .connect(new GainNode(context, { gain: 1 / HEADROOM }))
    .connect(new WaveShaperNode(context, { curve }));
}

const REF_DISTANCE = 3;
const MAX_DISTANCE = 100;

/** The panner's gain at a distance in metres; 0 where the sound isn't played. */
export const attenuation = (
  { refDistance = REF_DISTANCE, maxDistance = MAX_DISTANCE }: SoundRow,
  distance: number,
): number => (distance > maxDistance ? 0 : refDistance / Math.max(refDistance, distance));

/** Connects a source to the master gain, through a panner if it has a position, until the source ends. */
export function connectChain(
  { ctx, master }: AudioOutput,
  source: AudioBufferSourceNode,
  row: SoundRow,
  pos?: V,
): Chain {
  const { refDistance = REF_DISTANCE, maxDistance = MAX_DISTANCE } = row;
  const gain = new GainNode(ctx);
  const panner = pos && new PannerNode(ctx, { distanceModel: 'inverse', refDistance, maxDistance });
  source.connect(gain);
  const last = panner ? gain.connect(panner) : gain;
  last.connect(master);
  if (panner) setPos(panner, pos);
  source.addEventListener('ended', () => last.disconnect());
  return { gain, panner };
}

export function setPos(node: PannerNode | AudioListener, { x, y, z }: V): void {
  node.positionX.value = x;
  node.positionY.value = y;
  node.positionZ.value = z;
}

const vector = new V();

export function moveListener(listener: AudioListener, camera: Camera): void {
  setPos(listener, camera.getWorldPosition(vector));
  camera.getWorldDirection(vector);
  listener.forwardX.value = vector.x;
  listener.forwardY.value = vector.y;
  listener.forwardZ.value = vector.z;
  vector.set(0, 1, 0).transformDirection(camera.matrixWorld);
  listener.upX.value = vector.x;
  listener.upY.value = vector.y;
  listener.upZ.value = vector.z;
}
