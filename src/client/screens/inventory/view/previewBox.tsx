import { useLayoutEffect, useRef } from 'preact/hooks';
import type { CharacterModel } from '../../../models/characters/characterModel.ts';
import { CharacterPreview } from '../../../models/previews/characterPreview.ts';
import type { DisplayRecord } from '../displayItems.ts';
import type { ScreenProps } from './tiles.tsx';

const STEP_SECONDS = 0.016;

/** The player's character, dressed anew whenever their inventory record changes. */
export function PreviewBox({ screen, self }: ScreenProps & { readonly self: DisplayRecord }) {
  const box = useRef<HTMLDivElement>(null);
  const preview = useRef<CharacterPreview>(null);
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    let created: CharacterPreview;
    try {
      created = new CharacterPreview(element);
    } catch (failure) {
      // The browser grants no second rendering context; the inventory works without the picture.
      console.warn('Character preview unavailable:', failure);
      return;
    }
    preview.current = created;
    screen.onFrame = () => {
      const { clientWidth: width, clientHeight: height } = element;
      if (width > 0 && height > 0) created.render(STEP_SECONDS, width, height);
    };
    return () => {
      screen.onFrame = undefined;
      created.dispose();
    };
  }, [screen]);
  useLayoutEffect(() => {
    const { player } = screen;
    if (!player) return;
    preview.current?.setModel(player.modelId, (player.model as CharacterModel).variation);
    preview.current?.setLook(player.inv.look({ teamColor: player.teamColor }));
  }, [screen, self]);
  return <div class="inv-preview" ref={box} role="img" aria-label="Your character" />;
}
