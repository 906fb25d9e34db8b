import { Store } from '#client/ui/store.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

const INTERVAL_MS = 250;

/** The texts that follow the running world. A store of their own, so that they don't redraw the page. */
export class Readouts extends Store {
  coordinates = '';
  testStatus = '';
  #updatedAt = -Infinity;

  update({ world, stage }: MapWorkshop, now: number): void {
    if (now - this.#updatedAt <= INTERVAL_MS) return;
    this.#updatedAt = now;
    const player = world?.player;
    const position = (player?.pos ?? stage.camera.position).toArray();
    this.coordinates = position.map((metres) => metres.toFixed(1)).join(' / ');
    this.testStatus = `${player ? `Health ${Math.ceil(player.health)}` : 'Spectating'} · ${world?.modeClass.label}`;
    this.notify();
  }
}
