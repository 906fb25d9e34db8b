/*
 * Ties the microphone, the relay connection, the playback and the status line together. Once per
 * frame, update() turns the held controls into a kind of transmission, and the microphone is
 * opened when one is first wanted. Its frames go through send() to the relay; frames from the
 * relay go through play() to the speakers. The relay object exists from connect() to disconnect(),
 * and most of the work is skipped without it.
 */
import { V } from '#core/vector.ts';
import type { Welcome } from '#session/protocol/messages.ts';
import type { VoiceFrame } from '#session/protocol/voiceFrames.ts';
import type { VoiceState } from '#session/voice/radio.ts';
import type { DeviceState } from '../controls/readActions.ts';
import type { VoicePreferences } from '../settings/voicePreferences.ts';
import { Microphone } from './microphone.ts';
import { RelayConnection, relayUrl } from './relayConnection.ts';
import { Speakers } from './speakers.ts';
import { StatusLine } from './statusLine.ts';
import { TalkInput, TRANSMISSION, type Transmission } from './talkInput.ts';
import { stereoPan, VoicePlayback } from './voicePlayback.ts';
import {
  channelLabel,
  heldControls,
  radioAccess,
  selectLocalChannel,
  type VoiceWorld,
  voiceState,
} from './voiceWorld.ts';

/**
 * Reused for each received frame; its content matters only within one call of play().
 */
const ear = new V();

/**
 * The window's voice chat. The server's relay decides who hears whom, and at what gain. In local play there is no
 * transport, but radio channels can still be selected.
 */
export class VoiceClient {
  readonly world: VoiceWorld;
  /** The last failure; empty if there is none. */
  error = '';
  /**
   * `none` is 0, so the value also serves as a test of whether the player transmits.
   */
  active: Transmission = TRANSMISSION.none;
  readonly #notice: (text: string) => void;
  readonly #microphone = new Microphone((pcm) => this.send(pcm));
  readonly #speakers = new Speakers();
  readonly #talk = new TalkInput();
  readonly #status = new StatusLine('voice-status');
  readonly #listeners = new AbortController();
  #relay: RelayConnection | undefined;
  #playback: VoicePlayback | undefined;
  /** The microphone request in flight. */
  #pending: Promise<void> | undefined;
  /** Set by a failed request, so that holding the key doesn't repeat it in every frame. */
  #isRefused = false;

  constructor(world: VoiceWorld, { notice = () => {} }: { readonly notice?: (text: string) => void } = {}) {
    this.world = world;
    this.#notice = notice;
    // One abort in dispose() removes all three window and document listeners.
    const { signal } = this.#listeners;
    const stop = (): void => this.stopCapture();
    window.addEventListener('blur', stop, { signal });
    window.addEventListener('pagehide', stop, { signal });
    document.addEventListener('visibilitychange', stop, { signal });
  }

  /** Whether the joined server offers voice. */
  get enabled(): boolean {
    return this.#relay !== undefined;
  }
  get ready(): boolean {
    return this.#relay?.ready ?? false;
  }
  get preferences(): VoicePreferences {
    return this.world.preferences.voice;
  }
  get stream(): MediaStream | undefined {
    return this.#microphone.stream;
  }
  /** Participant ids. Not saved. */
  get mutedPlayers(): Set<number> {
    return this.#speakers.muted;
  }

  /** `url` is the address of the game connection. */
  connect(url: string, { voice }: Pick<Welcome, 'voice'>): void {
    // Ends an earlier connection first, so two relays never feed the same playback.
    this.disconnect();
    if (voice?.enabled !== true) return;
    this.error = '';
    this.#relay = new RelayConnection(relayUrl(url, voice.path), voice.token, {
      frame: (frame) => this.play(frame),
      speaker: (id, name) => this.#speakers.setName(id, name),
      speakerLeft: (id) => {
        this.#speakers.remove(id);
        this.#playback?.forget(id);
      },
      // The relay object stays, so `enabled` is still true while `ready` is false, and sendFrame
      // drops whatever comes.
      closed: () => this.stopCapture(),
      failed: () => {
        this.error = 'Voice connection unavailable';
      },
    });
    // Listening needs the audio context but no microphone, which isn't requested until the player
    // talks.
    this.#resumeAudio();
  }

  /** Opens the microphone. A failure becomes `error` and a notice. */
  async prepare(): Promise<void> {
    if (!this.enabled) return this.#notice('Join a server with voice enabled to use the microphone.');
    if (this.preferences.muted) return;
    const context = this.#resumeAudio();
    if (this.stream) return;
    // Callers that come while a request runs share it, so there is one permission prompt and not
    // several.
    this.#pending ??= this.#openMicrophone(context).finally(() => {
      this.#pending = undefined;
    });
    await this.#pending;
  }

  send(pcm: ArrayBuffer): void {
    // The worklet posts asynchronously, so a frame can still arrive after the key was released. It
    // is dropped here.
    if (this.active && !this.preferences.muted)
      this.#relay?.sendFrame(this.active === TRANSMISSION.radio, pcm);
  }

  play(frame: VoiceFrame): void {
    if (!this.enabled || this.preferences.deafen || this.mutedPlayers.has(frame.id)) return;
    const { player } = this.world;
    const pan = player ? stereoPan(frame.position, player.eyeWorld(ear), player.worldYaw()) : 0;
    // Radio is passed without a pan, as it has no direction. A frame that playback drops doesn't
    // list its speaker as talking.
    if (this.#playback?.play(frame, frame.radio ? undefined : pan)) {
      this.#speakers.markTalking(frame.id, frame.radio, performance.now());
    }
  }

  state(): VoiceState {
    return voiceState(this.world);
  }

  selectChannel(id: string): void {
    if (this.world.remote) this.#relay?.selectChannel(id);
    else selectLocalChannel(this.world, id);
  }

  /** Call once per frame. */
  update(raw: DeviceState, blocked: boolean): void {
    if (!this.enabled) return;
    // stopCapture also resets toggled talk, so transmission doesn't resume by itself when the
    // window regains focus.
    if (blocked || document.hidden || !document.hasFocus()) this.stopCapture();
    else this.#transmit(raw);
    // Once the player stops transmitting, the next press may ask for the microphone again.
    if (!this.active) this.#isRefused = false;
    const { deafen, volume } = this.preferences;
    // Set in every frame, so changed settings apply at once. A voice volume of 0.5 and an overall
    // volume of 0.8 give 0.4.
    if (this.#playback)
      this.#playback.master.gain.value = deafen ? 0 : volume * this.world.preferences.volume;
    const labels = this.#speakers.talkingLabels(performance.now());
    if (this.active) labels.unshift(this.#ownLabel());
    this.#status.show(labels.join(' / '));
  }

  stopCapture(): void {
    this.active = TRANSMISSION.none;
    this.#talk.reset();
    this.#microphone.setCapturing(false);
  }

  releaseMicrophone(): void {
    this.stopCapture();
    this.#microphone.release();
  }

  disconnect(): void {
    // Also cancels a microphone request in flight. The audio context is kept for the next
    // connection; only dispose() closes it.
    this.releaseMicrophone();
    this.#relay?.close();
    this.#relay = undefined;
    this.#playback?.stop();
    this.#speakers.clear();
    this.#status.show('');
  }

  dispose(): void {
    this.disconnect();
    this.#listeners.abort();
    this.#playback?.context.close().catch(() => {});
    this.#playback = undefined;
    this.#status.dispose();
  }

  #transmit(raw: DeviceState): void {
    const { world, preferences } = this;
    const { player } = world;
    const state = this.state();
    const radio = { player, voiceState: state, access: radioAccess(world) };
    // Read even when the player may not talk, because toggling depends on seeing each press and
    // release.
    const wanted = this.#talk.read(heldControls(world, raw), preferences.toggle, radio);
    const mayTalk = state.enabled && !state.muted && !preferences.muted && player?.alive;
    this.active = mayTalk ? wanted : TRANSMISSION.none;
    // Not awaited: opening takes many frames. The three checks keep later frames from repeating
    // the request while it runs, after it succeeds, or after it fails.
    if (this.active && !this.stream && !this.#pending && !this.#isRefused) void this.prepare();
    // Does nothing until the microphone is open. The first frame after that starts the capture if
    // the key is still held.
    this.#microphone.setCapturing(this.active !== TRANSMISSION.none, preferences.inputGain);
  }

  #ownLabel(): string {
    if (!this.stream) return this.#isRefused ? this.error : 'Starting microphone…';
    return this.active === TRANSMISSION.radio
      ? `Transmitting radio · ${channelLabel(this.state())}`
      : 'Talking nearby';
  }

  async #openMicrophone(context: AudioContext): Promise<void> {
    try {
      await this.#microphone.open(context, this.preferences.microphone);
      // open() also resolves without a stream when it was cancelled, and an earlier error then
      // stays.
      if (this.stream) this.error = '';
    } catch (failure) {
      this.#isRefused = true;
      // Anything can be thrown, and a message can be empty; the fallback keeps the error text from
      // being blank.
      this.error = (failure as Partial<Error> | undefined)?.message || 'Microphone could not start';
      this.#notice(this.error);
    }
  }

  /** Creates the audio context on first use. Browsers may keep it suspended until the next click or key press. */
  #resumeAudio(): AudioContext {
    this.#playback ??= new VoicePlayback(new AudioContext({ latencyHint: 'interactive' }));
    const { context } = this.#playback;
    context.resume().catch(() => {});
    return context;
  }
}
