// Every shared component on one page, for the browser test.
import { Save, Trash2 } from 'lucide';
import { render } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { Dialog } from '../dialog.tsx';
import { ElementHost } from '../elementHost.tsx';
import { Field } from '../field.tsx';
import { preventClickScrolling } from '../focus.ts';
import { Icon } from '../icon.tsx';
import { Select } from '../select.tsx';
import { Slider } from '../slider.tsx';
import { Tabs } from '../tabs.tsx';
import { NumberInput, TextInput } from '../textInput.tsx';
import { VirtualList } from '../virtualList.tsx';
import '../ui.css';

const options = (...labels: string[]) => labels.map((label) => ({ value: label, label }));
const ROWS = Array.from({ length: 100_000 }, (_, n) => n + 1);
const hosted = Object.assign(document.createElement('p'), { textContent: 'Made by a package' });

function Gallery() {
  const [state, setState] = useState({ tab: 'Fields', name: 'Crate', mass: 20, shape: 'Box', bounce: 0.25 });
  const set = (changes: Partial<typeof state>) => setState((before) => ({ ...before, ...changes }));
  const [rows, setRows] = useState(ROWS);
  const [asking, setAsking] = useState(false);
  // Re-renders all the time, as a page beside a running game does.
  const [frame, setFrame] = useState(0);
  useEffect(() => void requestAnimationFrame(() => setFrame(frame + 1)));
  return (
    <main
      class="panel"
      style={{ width: '448px', margin: '32px auto', padding: '32px' }}
      data-state={JSON.stringify(state)}
    >
      <Tabs
        label="Pages"
        tabs={options('Fields', 'List', 'Package')}
        value={state.tab}
        onChange={(tab) => set({ tab })}
      >
        {state.tab === 'Fields' && (
          <>
            <Field label="Name" error={state.name ? undefined : 'Enter a name.'}>
              <TextInput value={state.name} onChange={(name) => set({ name })} />
            </Field>
            <Field label="Mass" unit="kg">
              <NumberInput value={state.mass} min={1} max={500} onChange={(mass) => set({ mass })} />
            </Field>
            <Field label="Shape">
              <Select
                options={options('Box', 'Ball')}
                value={state.shape}
                onChange={(shape) => set({ shape })}
              />
            </Field>
            <Field label="Floats">
              <input type="checkbox" defaultChecked />
            </Field>
            <Field label="Bounce">
              <Slider
                min={0}
                max={1}
                step={0.05}
                value={state.bounce}
                onChange={(bounce) => set({ bounce })}
              />
            </Field>
          </>
        )}
        {state.tab === 'List' && (
          <div style={{ height: '192px' }}>
            <VirtualList
              label="Objects"
              items={rows}
              rowHeight={32}
              keyOf={(row) => row}
              empty="Add an object."
            >
              {(row) => `Object ${row}`}
            </VirtualList>
          </div>
        )}
        {state.tab === 'Package' && <ElementHost element={hosted} />}
      </Tabs>
      <p style={{ display: 'flex', gap: '8px', marginTop: '24px' }}>
        <button type="button" class="main" onClick={() => setAsking(true)}>
          <Icon icon={Save} /> Save
        </button>
        <button
          type="button"
          disabled={rows.length === 0}
          onClick={() => setRows(rows.length > 2 ? [1, 2] : [])}
        >
          <Icon icon={Trash2} /> Delete
        </button>
      </p>
      {asking && (
        <Dialog
          title="Save as"
          onClose={() => setAsking(false)}
          actions={<button type="button">Keep</button>}
        >
          <Field label="File">
            <TextInput value={state.name} onChange={(name) => set({ name })} />
          </Field>
        </Dialog>
      )}
    </main>
  );
}

preventClickScrolling();
render(<Gallery />, document.body);
