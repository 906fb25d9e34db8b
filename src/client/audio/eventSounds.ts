import { isSound, type SoundId } from '#content/stock/sounds.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { PlayOptions, SoundWorld } from './soundWorld.ts';

const MAX_EXPLOSION_VOLUME = 1.6;

/** Keeps a burst from sounding like one sample. */
const pitchVariation = (): number => rand(0.96, 1.04);

/** Plays the one-shot sound of each world event. */
export function playWorldEvents(
  world: SoundWorld,
  play: (key: SoundId, pos: V, options: PlayOptions) => void,
): CleanUp {
  const { events } = world;
  const subscriptions = [
    events.on('shot', ({ character, item }) => {
      if (!('sound' in item) || !isSound(item.sound)) return;
      const { sound, soundRate, soundVolume } = item;
      const rate = (soundRate || 1) * pitchVariation();
      play(sound, character.eyeWorld(new V()), {
        rate,
        volume: soundVolume,
        local: character === world.player,
      });
    }),
    events.on('vehicleShot', ({ pos, rate, volume, character }) => {
      const local = character !== undefined && character === world.player;
      play('gunshot', pos, { rate: rate * pitchVariation(), volume, local });
    }),
    events.on('explosion', ({ pos, radius }) => {
      const volume = Math.min(MAX_EXPLOSION_VOLUME, 0.6 + 0.1 * radius);
      play('explosion', pos, { rate: rand(0.38, 0.46), volume });
    }),
    events.on('died', ({ character, how }) => {
      if (character === world.player || how === 'drowned') return;
      play('grunt', character.eyeWorld(new V()), { rate: rand(0.9, 1.1) });
    }),
  ];
  return () => runAll(subscriptions);
}
