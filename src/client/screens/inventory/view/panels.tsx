import { ArrowLeft } from 'lucide';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Icon } from '../../../ui/icon.tsx';
import { allItems, type DisplayRecord, type DisplayView, groundGrid, rootItems } from '../displayItems.ts';
import { dropSite } from './dropSites.ts';
import { PreviewBox } from './previewBox.tsx';
import { EquipmentSlot, ItemGrid, type ScreenProps, Tile } from './tiles.tsx';

type ViewProps = ScreenProps & { readonly view: DisplayView };

export function Panels({ screen, view }: ViewProps) {
  return (
    <div class="inv-panels">
      <Panel id="inventoryYou" title="You">
        <Equipment {...{ screen, view }} />
      </Panel>
      <Panel id="inventoryCarrying" title="Carrying">
        <Containers screen={screen} record={view.self} />
      </Panel>
      <Panel id="inventoryNearby" title="Nearby / searching">
        {view.selected ? (
          <Searched screen={screen} record={view.selected} />
        ) : (
          <Nearby {...{ screen, view }} />
        )}
      </Panel>
    </div>
  );
}

function Panel({ id, title, children }: { id: string; title: string; children: ComponentChildren }) {
  const content = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (content.current) fitContents(content.current);
  });
  return (
    <section id={id} class="panel inv-panel" aria-label={title}>
      <h2>{title}</h2>
      <div class="inv-viewport">
        <div class="inv-content" ref={content}>
          {children}
        </div>
      </div>
    </section>
  );
}

/** Halves the range in which the scale lies, which leaves an error below 1 %. */
const FIT_STEPS = 7;

/** Scales the content down as far as needed for all of it to show in its parent. */
function fitContents(content: HTMLElement): void {
  const { style, parentElement: viewport } = content;
  if (!viewport) return;
  const { clientWidth, clientHeight } = viewport;
  // The smaller the scale, the wider the lines, and the fewer of them. The texts keep their size by `--fit`.
  function fits(scale: number): boolean {
    style.setProperty('--fit', String(scale));
    style.width = `${clientWidth / scale}px`;
    return content.scrollWidth * scale <= clientWidth + 1 && content.offsetHeight * scale <= clientHeight + 1;
  }
  let scale = 1;
  if (clientWidth > 0 && !fits(scale)) {
    scale = 2 ** -FIT_STEPS;
    for (let step = 1; step <= FIT_STEPS; step++) if (fits(scale + 2 ** -step)) scale += 2 ** -step;
    fits(scale);
  }
  style.scale = String(scale);
  hideCutNames(content);
}

/** A picture alone says more than half a name. */
function hideCutNames(content: HTMLElement): void {
  const names = [...content.querySelectorAll<HTMLElement>('.inv-name')];
  const cut = names.map(({ scrollWidth, clientWidth, offsetTop, nextElementSibling: badge }) => {
    const top = badge instanceof HTMLElement ? badge.offsetHeight : 0;
    return scrollWidth > clientWidth || offsetTop < top;
  });
  names.forEach(({ style }, index) => {
    style.visibility = cut[index] ? 'hidden' : '';
  });
}

function Equipment({ screen, view: { self } }: ViewProps) {
  const slots = (type: 'slot' | 'weapon', items: DisplayRecord['slots']) =>
    [...items].map(([name, item]) => <EquipmentSlot key={name} {...{ screen, type, name, item }} />);
  const clothing = slots('slot', self.slots);
  const weapons = slots('weapon', self.weapons);
  const half = Math.ceil(clothing.length / 2);
  return (
    <div class="inv-you">
      <div class="inv-outfit" style={{ '--slots': half }}>
        <div>{clothing.slice(0, half)}</div>
        <PreviewBox {...{ screen, self }} />
        <div>{clothing.slice(half)}</div>
      </div>
      <div class="inv-weapons" style={{ '--slots': Math.ceil(weapons.length / 2) }}>
        {weapons}
      </div>
    </div>
  );
}

function Containers({ screen, record }: ScreenProps & { record: DisplayRecord }) {
  const hosts = allItems(record).filter(({ grids }) => grids.length > 0);
  if (hosts.length === 0) return <p class="inv-hint">Clothes and bags give you space to carry items.</p>;
  return (
    <div class="inv-containers">
      {hosts.map(({ uid, id, def, grids, target }) => (
        <section key={uid} data-container={id}>
          <h3>{def.name}</h3>
          <div>
            {grids.map((grid, gridIndex) => (
              <ItemGrid
                key={gridIndex}
                {...{ screen, grid }}
                site={{ kind: 'grid', to: { target, containerUid: uid, gridIndex }, occupied: false }}
              />
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}

function Searched({ screen, record }: ScreenProps & { record: DisplayRecord }) {
  return (
    <>
      <header class="inv-searched">
        <h3>{record.label}</h3>
        <button type="button" data-action="back" onClick={() => screen.stopSearching()}>
          <Icon icon={ArrowLeft} />
          Back to nearby
        </button>
      </header>
      <div class="inv-roots">
        {rootItems(record).map((item) => (
          <Tile key={item.uid} {...{ screen, item }} />
        ))}
      </div>
      <Containers {...{ screen, record }} />
    </>
  );
}

const Nearby = ({ screen, view: { nearby } }: ViewProps) =>
  nearby.length > 0 ? (
    <ItemGrid screen={screen} grid={groundGrid(nearby)} site={{ kind: 'ground' }} />
  ) : (
    <p class="inv-hint" ref={dropSite({ kind: 'ground' })}>
      Nothing within reach
    </p>
  );
