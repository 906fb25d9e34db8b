import { setClass, setHidden } from '#sdk/hud/pageWrites.ts';
import { byId } from '../byId.ts';

const HIT_MS = 220;
const KILL_MS = 380;

/** The ticks around the crosshair that confirm the player's hits. */
export class HitMarker {
  /** The `performance.now()` time at which it goes out; 0 while it is out. */
  hitUntil = 0;

  show({ zone, fatal }: { readonly zone: string | undefined; readonly fatal: boolean }): void {
    const element = byId('hitMarker');
    setClass(element, 'head', zone === 'head');
    setClass(element, 'kill', fatal);
    setHidden(element, false);
    this.hitUntil = performance.now() + (fatal ? KILL_MS : HIT_MS);
  }

  expire(now: number): void {
    if (this.hitUntil > 0 && now >= this.hitUntil) this.reset();
  }

  reset(): void {
    this.hitUntil = 0;
    setHidden(byId('hitMarker'), true);
  }
}
