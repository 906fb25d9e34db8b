import { clamp } from '#core/math.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ModeRules } from '#game/world/rounds/modeClass.ts';
import type { WorldState } from '#game/world/step/stepHooks.ts';
import type { DeathInspection } from '#simulation/corpses/corpseWorld.ts';
import { Store } from '../../ui/store.ts';
import { type AudioOutput, startDeathTone } from './deathTone.ts';

const DEFAULT_OPACITY = 0.22;
const MAX_OPACITY = 0.8;

export type Death = Pick<DeathInspection, 'id' | 'ready' | 'continued' | 'cause'>;

export interface ContinueReply {
  readonly ok: boolean;
  readonly reason?: string;
}

export interface DeathWorld {
  readonly state: WorldState;
  readonly modeClass: Pick<ModeRules, 'deathPresentation'> | undefined;
}

interface DeathOptions {
  /** Without it there is no tone. */
  readonly audio?: AudioOutput;
  /** The viewer's current death. */
  state(): Death | undefined;
  sendContinue(id: string): ContinueReply | Promise<ContinueReply>;
  /** Receives every reply that still belongs to the current death. */
  onChange?(reply: ContinueReply): void;
}

/** What a dead player sees and hears, and their request to continue. The host decides whether that is accepted. */
export class DeathPresentation extends Store {
  /** The death on display; undefined while the overlay is hidden. */
  current: Death | undefined;
  /** The last refusal or failure. */
  feedback = '';
  text = '';
  opacity = DEFAULT_OPACITY;
  readonly #world: DeathWorld;
  readonly #options: DeathOptions;
  /** Changes with each death and reset, which makes outstanding replies stale. */
  #generation = 0;
  #pending = false;
  #stopTone: (() => void) | undefined;

  constructor(world: DeathWorld, options: DeathOptions) {
    super();
    this.#world = world;
    this.#options = options;
  }

  /** Call it every frame. */
  update(): void {
    const { state, modeClass } = this.#world;
    const death = this.#options.state();
    if (!death || death.continued || state === 'menu' || state === 'over') {
      this.#hide();
      return;
    }
    const isNew = death.id !== this.current?.id;
    if (isNew) this.#clearDeathState();
    this.current = death;
    const wanted = modeClass?.deathPresentation?.overlayOpacity;
    const opacity = Number.isFinite(wanted) ? clamp(Number(wanted), 0, MAX_OPACITY) : DEFAULT_OPACITY;
    const text = this.feedback || (death.ready ? 'Click or tap to continue' : 'You died. Please wait.');
    if (isNew || text !== this.text || opacity !== this.opacity) {
      this.text = text;
      this.opacity = opacity;
      this.notify();
    }
    if (state === 'play') this.beep();
    else this.stopSound();
  }

  /** Resolves to whether the host accepted. */
  async continue(): Promise<boolean> {
    this.update();
    const death = this.current;
    if (!death?.ready || this.#pending) return false;
    const generation = this.#generation;
    const isCurrent = (): boolean => generation === this.#generation;
    this.#pending = true;
    try {
      const reply = await this.#options.sendContinue(death.id);
      if (!isCurrent()) return false;
      if (reply.ok === false) this.feedback = reply.reason || 'Cannot continue yet';
      this.#options.onChange?.(reply);
      return reply.ok !== false;
    } catch (failure) {
      if (isCurrent()) this.feedback = reasonOf(failure) || 'Could not continue';
      return false;
    } finally {
      if (isCurrent()) {
        this.#pending = false;
        this.update();
      }
    }
  }

  /** For a change of session. */
  reset(): void {
    this.#clearDeathState();
    this.#hide();
  }

  beep(): void {
    const { ctx, master } = this.#options.audio ?? {};
    const isMuted = this.#world.modeClass?.deathPresentation?.sound === false;
    if (ctx?.state !== 'running' || !master || isMuted) this.stopSound();
    else this.#stopTone ??= startDeathTone(ctx, master);
  }

  stopSound(): void {
    this.#stopTone?.();
    this.#stopTone = undefined;
  }

  #clearDeathState(): void {
    this.#generation++;
    this.#pending = false;
    this.feedback = '';
    this.stopSound();
  }

  #hide(): void {
    if (!this.current) return;
    this.stopSound();
    this.current = undefined;
    this.notify();
  }
}
