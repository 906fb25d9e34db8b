import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { reasonOf } from '#core/reasonOf.ts';
import { useStore } from '../../ui/store.ts';
import type { MenuProps } from '../menuState.ts';
import { Heading, Note } from '../pageParts.tsx';
import { Catalog } from './catalog.tsx';
import { EquippedGear } from './equippedGear.tsx';
import { Presets } from './presets.tsx';
import { PreviewControls } from './previewControls.tsx';
import { WorkshopPreview } from './workshopPreview.ts';

export function WorkshopPage({ menu }: MenuProps) {
  const state = menu.workshopState;
  const previewArea = useRef<HTMLDivElement>(null);
  const [preview, setPreview] = useState<WorkshopPreview>();
  const [message, setMessage] = useState('');
  useStore(state);
  useLayoutEffect(() => {
    if (!previewArea.current) return;
    try {
      const created = new WorkshopPreview(previewArea.current, state);
      menu.workshopPreview = created;
      setPreview(created);
      return () => {
        menu.workshopPreview = undefined;
        created.dispose();
      };
    } catch (failure) {
      // Not during the menu's own render.
      queueMicrotask(() => menu.error(`Preview unavailable: ${reasonOf(failure)}`));
      return undefined;
    }
  }, [menu, state]);

  function attempt(action: () => string): void {
    try {
      setMessage(action());
    } catch (failure) {
      setMessage(reasonOf(failure));
    }
  }
  const panel = { state, attempt };
  return (
    <>
      <Heading
        title="Character Workshop"
        text="Try clothing and gear on a preview NPC. No match, AI or physics runs here."
      />
      <div class="workshop">
        <section class="launcher-section workshop-character">
          <div ref={previewArea} class="workshop-preview" />
          <Note>Drag to rotate · scroll to zoom. This preview has no AI or game rules.</Note>
          {preview && <PreviewControls {...panel} preview={preview} />}
        </section>
        <div>
          <EquippedGear {...panel} />
          <Catalog {...panel} />
          <Presets {...panel} />
        </div>
      </div>
      <p class="workshop-message" role="status">
        {message}
      </p>
    </>
  );
}
