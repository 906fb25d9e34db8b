import { SOUNDS } from '#content/stock/sounds.ts';
import { lerp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { feetOf } from '#simulation/inventory/feet.ts';
import { type AudioOutput, type Chain, connectChain, setPos } from './audioGraph.ts';
import type { SoundWorld } from './soundWorld.ts';

/** Besides the player's. */
const MAX_FOOTSTEPS = 6;
const AIMING_VOLUME = 0.6;
/** Of the player, whose steps would otherwise drown an enemy's. */
const OWN_VOLUME = 0.4;
/** Time constants, in seconds. */
const SMOOTHING = { volume: 0.06, rate: 0.1, fadeOut: 0.05 };
const STOP_DELAY_SECONDS = 0.3;

interface Loop extends Chain {
  readonly src: AudioBufferSourceNode;
}

const feet = new V();

/** One looping recording for the player and for each of the nearest characters, faded in while they walk. */
export class Footsteps {
  readonly #loops = new Map<Character, Loop>();

  update(output: AudioOutput, buffer: AudioBuffer, world: SoundWorld, listener: V): void {
    const row = SOUNDS.footsteps;
    const now = output.ctx.currentTime;
    const near = nearestCharacters(world, listener);
    for (const character of new Set([...near, ...this.#loops.keys()])) {
      const { alive, removed, moving, state, sprinting, aimT = 0 } = character;
      const isAudible = alive && !removed && near.includes(character);
      const isWalking = isAudible && moving && (state === 'ground' || state === 'deck');
      if (isWalking && !this.#loops.has(character)) {
        const pos = character === world.player ? undefined : feetOf(character, feet);
        this.#loops.set(character, startLoop(output, buffer, pos));
      }
      const loop = this.#loops.get(character);
      if (!loop) continue;
      if (!isAudible) {
        loop.gain.gain.setTargetAtTime(0, now, SMOOTHING.fadeOut);
        loop.src.stop(now + STOP_DELAY_SECONDS);
        this.#loops.delete(character);
        continue;
      }
      const ownVolume = character === world.player ? OWN_VOLUME : 1;
      const volume = (sprinting ? row.runVolume : row.walkVolume) * lerp(1, AIMING_VOLUME, aimT) * ownVolume;
      loop.gain.gain.setTargetAtTime(isWalking ? volume : 0, now, SMOOTHING.volume);
      loop.src.playbackRate.setTargetAtTime(sprinting ? row.runRate : row.walkRate, now, SMOOTHING.rate);
      if (loop.panner) setPos(loop.panner, feetOf(character, feet));
    }
  }

  stopAll(): void {
    for (const { src } of this.#loops.values()) src.stop();
    this.#loops.clear();
  }
}

/** The nearest living characters on foot within a square around the listener, and the player. */
function nearestCharacters({ characters, player }: SoundWorld, listener: V): Character[] {
  const range = SOUNDS.footsteps.maxDistance ?? 100;
  const candidates: { character: Character; distance: number }[] = [];
  for (const character of characters) {
    if (!character.alive || character === player || character.vehicle) continue;
    const { x, y, z } = feetOf(character, feet).sub(listener);
    if (Math.abs(x) <= range && Math.abs(z) <= range)
      candidates.push({ character, distance: Math.hypot(x, y, z) });
  }
  candidates.sort((a, b) => a.distance - b.distance);
  const nearest = candidates.slice(0, MAX_FOOTSTEPS).map(({ character }) => character);
  return player ? [...nearest, player] : nearest;
}

function startLoop(output: AudioOutput, buffer: AudioBuffer, pos: V | undefined): Loop {
  const src = new AudioBufferSourceNode(output.ctx, {
    buffer,
    loop: true,
    playbackRate: SOUNDS.footsteps.walkRate,
  });
  const chain = connectChain(output, src, SOUNDS.footsteps, pos);
  chain.gain.gain.value = 0;
  // A random offset, so that two characters don't step in time.
  src.start(0, Math.random() * buffer.duration);
  return { ...chain, src };
}
