import { Fragment } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { itemIcon } from '../../models/previews/itemIcon.ts';
import { optionsOf, Select } from '../../ui/select.tsx';
import { Note, Section } from '../pageParts.tsx';
import { type PanelProps, SLOT_LABELS } from './panelProps.ts';
import type { Wearable } from './workshopState.ts';

const ICON_CELL_PIXELS = 80;
const SLOT_FILTERS = optionsOf({ '': 'All equipment slots', ...SLOT_LABELS });

export function Catalog({ state, attempt }: PanelProps) {
  const [slot, setSlot] = useState<string>('');
  const [search, setSearch] = useState('');
  const items = state.catalog({ slot, search });
  return (
    <Section
      title="Clothing & gear catalog"
      note="Unlimited test items. Click an item to equip it in its normal slot, replacing what is there."
    >
      <div class="launcher-row">
        <input
          type="search"
          placeholder="Search clothing or item ID"
          aria-label="Search clothing"
          value={search}
          onInput={({ currentTarget }) => setSearch(currentTarget.value)}
        />
        <Select
          aria-label="Filter by equipment slot"
          options={SLOT_FILTERS}
          value={slot}
          onChange={setSlot}
        />
      </div>
      {items.length === 0 && <Note>No matching clothing or gear.</Note>}
      <div class="workshop-catalog">
        {items.map(([id, def], index) => (
          <Fragment key={id}>
            {def.equip !== items[index - 1]?.[1].equip && <h3>{SLOT_LABELS[def.equip]}</h3>}
            <button
              type="button"
              aria-label={`Equip ${def.name}`}
              aria-pressed={state.inv.slots[def.equip]?.id === id}
              onClick={() => attempt(() => `${state.equip(id).def.name} equipped.`)}
            >
              <LazyIcon id={id} def={def} />
              <strong>{def.name}</strong>
              <small>{id}</small>
            </button>
          </Fragment>
        ))}
      </div>
    </Section>
  );
}

/** Drawn when it first scrolls into view. */
function LazyIcon({ id, def }: { readonly id: string; readonly def: Wearable }) {
  const frame = useRef<HTMLSpanElement>(null);
  const [source, setSource] = useState<string>();
  useLayoutEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = new IntersectionObserver((entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      // One task for each icon, so that input and frames get in between.
      timer = setTimeout(() => setSource(itemIcon({ id, def }, ICON_CELL_PIXELS)));
    });
    if (frame.current) observer.observe(frame.current);
    return () => {
      observer.disconnect();
      clearTimeout(timer);
    };
  }, [id, def]);
  return <span ref={frame}>{source && <img src={source} alt="" />}</span>;
}
