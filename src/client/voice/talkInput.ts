// Decides from the held controls whether and how the player transmits.
import { isRadio, type RadioContext, radioContext } from '#session/voice/radio.ts';

export const TRANSMISSION = { none: 0, proximity: 1, radio: 2 } as const;
export type Transmission = (typeof TRANSMISSION)[keyof typeof TRANSMISSION];

export interface HeldControls {
  readonly talk: boolean;
  readonly fire: boolean;
}

export class TalkInput {
  /** The state of toggled talk. */
  #latched = false;
  #wasHeld = false;

  /** Call once per frame. */
  read({ talk, fire }: HeldControls, toggle: boolean, radio: RadioContext): Transmission {
    if (toggle && talk && !this.#wasHeld) this.#latched = !this.#latched;
    this.#wasHeld = talk;
    const keysRadio = (talk && radio.access !== 'equipped') || (fire && isRadio(radio.player?.item));
    if (keysRadio && radioContext(radio)) return TRANSMISSION.radio;
    return (toggle ? this.#latched : talk) ? TRANSMISSION.proximity : TRANSMISSION.none;
  }

  reset(): void {
    this.#latched = false;
    this.#wasHeld = false;
  }
}
