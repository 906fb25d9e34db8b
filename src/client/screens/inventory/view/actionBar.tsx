import { ArrowDownToLine, ArrowLeftRight, PackageOpen, Shirt, Split } from 'lucide';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Dialog } from '../../../ui/dialog.tsx';
import { Icon } from '../../../ui/icon.tsx';
import type { DisplayItem } from '../displayItems.ts';
import { dropSite } from './dropSites.ts';
import type { ScreenProps } from './tiles.tsx';

export function ActionBar({ screen }: ScreenProps) {
  const { selected } = screen;
  const actions = [
    ['inspect', 'Inspect contents', PackageOpen, () => screen.inspectSelected()],
    ['quick', 'Transfer', ArrowLeftRight, () => screen.operation({ action: 'quick' })],
    ['equip', 'Equip / unequip', Shirt, () => screen.operation({ action: 'equip' })],
    ['split', 'Split stack', Split, () => screen.askSplit()],
    ['drop', 'Drop here', ArrowDownToLine, () => screen.operation({ action: 'drop' })],
  ] as const;
  return (
    <div class={`inv-actions${selected ? ' has-selection' : ''}`}>
      <strong>{selected?.def.name}</strong>
      {actions.map(([action, label, icon, run]) => (
        <button
          key={action}
          type="button"
          data-action={action}
          disabled={!selected}
          onClick={run}
          ref={action === 'drop' ? dropSite({ kind: 'dropZone' }) : undefined}
        >
          <Icon icon={icon} />
          {label}
        </button>
      ))}
    </div>
  );
}

/** The authority validates the amount. */
export function SplitDialog({ screen, stack }: ScreenProps & { readonly stack: DisplayItem }) {
  const amount = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => amount.current?.select(), []);
  const cancel = (): void => screen.finishSplit();
  function submit(event: Event): void {
    event.preventDefault();
    screen.finishSplit(Number(amount.current?.value));
  }
  return (
    <Dialog
      title="Split stack"
      onClose={cancel}
      actions={
        <>
          <button type="button" onClick={cancel}>
            Cancel
          </button>
          <button type="submit" form="inventorySplit" class="main">
            Split
          </button>
        </>
      }
    >
      <p>
        {stack.def.name} × {stack.count}
      </p>
      <form id="inventorySplit" onSubmit={submit}>
        <label>
          How many items? (half shown)
          <input
            ref={amount}
            type="text"
            inputMode="numeric"
            autocomplete="off"
            defaultValue={String(Math.floor(stack.count / 2))}
          />
        </label>
      </form>
    </Dialog>
  );
}
