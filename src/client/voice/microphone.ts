/*
 * Opens a microphone and passes its PCM frames from an audio worklet to a callback. Opening takes
 * several asynchronous steps, and a release during any of them makes the result void. A new
 * capture starts inactive, so frames flow only after setCapturing(true).
 */
import workletUrl from './voiceCapture.worklet.ts?worker&url';

interface Capture {
  readonly stream: MediaStream;
  readonly source: AudioNode;
  readonly processor: AudioWorkletNode;
  /** The settings last posted to the processor. */
  active: boolean;
  gain: number;
}

function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/**
 * A disabled track delivers silence but keeps its device open, so it can resume without a new
 * request.
 */
function enableTracks(stream: MediaStream, enabled: boolean): void {
  for (const track of stream.getTracks()) track.enabled = enabled;
}

const isMissing = (failure: unknown): boolean =>
  failure instanceof DOMException && failure.name === 'NotFoundError';

/** The microphone and its capture processor. It stays open between transmissions, with its tracks disabled. */
export class Microphone {
  readonly #onFrame: (pcm: ArrayBuffer) => void;
  #capture: Capture | undefined;
  /** Incremented to cancel a request in flight. */
  #generation = 0;

  constructor(onFrame: (pcm: ArrayBuffer) => void) {
    this.#onFrame = onFrame;
  }

  get stream(): MediaStream | undefined {
    return this.#capture?.stream;
  }

  /** Opens a device, or the default one for an empty id. Rejects on failure, unless it was released meanwhile. */
  async open(context: AudioContext, deviceId: string): Promise<void> {
    // Browsers leave mediaDevices undefined on insecure pages.
    if (!navigator.mediaDevices?.getUserMedia)
      throw new Error('Microphone needs HTTPS, localhost, or the desktop app');
    // If this is 3 and release() makes the counter 4, everything this call still obtains is
    // discarded.
    const generation = this.#generation;
    const isCancelled = (): boolean => generation !== this.#generation;
    let stream: MediaStream | undefined;
    try {
      stream = await navigator.mediaDevices.getUserMedia({
        video: false,
        audio: {
          channelCount: 1,
          echoCancellation: true,
          noiseSuppression: true,
          autoGainControl: true,
          ...(deviceId && { deviceId: { exact: deviceId } }),
        },
      });
      // Silences the stream before the wait for the module, until setCapturing turns it on.
      enableTracks(stream, false);
      // The module has to be loaded before #connect, which creates a node by the name registered
      // there.
      if (!isCancelled()) await context.audioWorklet.addModule(workletUrl);
      if (!isCancelled()) this.#connect(context, stream);
    } catch (failure) {
      if (!isCancelled()) throw isMissing(failure) ? new Error('No microphone found') : failure;
    } finally {
      // Covers both cancellation and failure: a stream that didn't become the current one would
      // otherwise keep the device in use.
      if (stream && stream !== this.stream) stopTracks(stream);
    }
  }

  /** Cheap when nothing changes. */
  setCapturing(active: boolean, gain = this.#capture?.gain ?? 1): void {
    const capture = this.#capture;
    if (!capture || (capture.active === active && capture.gain === gain)) return;
    capture.active = active;
    capture.gain = gain;
    enableTracks(capture.stream, active);
    capture.processor.port.postMessage({ active, gain });
  }

  release(): void {
    // Comes before the check for a capture, because a request may be in flight while there is
    // none.
    this.#generation++;
    this.setCapturing(false);
    if (!this.#capture) return;
    const { stream, source, processor } = this.#capture;
    this.#capture = undefined;
    stopTracks(stream);
    source.disconnect();
    processor.disconnect();
    processor.port.close();
  }

  #connect(context: AudioContext, stream: MediaStream): void {
    const source = context.createMediaStreamSource(stream);
    const processor = new AudioWorkletNode(context, 'zembrick-voice');
    processor.port.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => this.#onFrame(data);
    // The link to the destination makes the processor part of the rendered graph. Nothing is
    // heard, since it leaves its output at zero.
    source.connect(processor).connect(context.destination);
    // An unplugged device is asked for again at the next transmission.
    for (const track of stream.getTracks()) track.onended = () => this.release();
    // Set last, so if a step above throws, open() sees that the stream isn't current and stops it.
    this.#capture = { stream, source, processor, active: false, gain: 1 };
  }
}
