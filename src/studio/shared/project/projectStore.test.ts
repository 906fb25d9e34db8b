import { beforeEach, expect, test, vi } from 'vitest';
import { validatePackageJson } from '#content/projects/packageDetails.ts';
import { StudioPage } from '../page/studioPage.ts';
import { applyPackageDetails } from './packageJsonEditor.tsx';
import { ProjectStore } from './projectStore.ts';

beforeEach(() => void vi.stubGlobal('zembrickStudio', { dirty() {} }));

const DETAILS = { id: 'pack', label: 'Pack', version: '1.0.0' };

test.each([
  ['saved unchanged', true, DETAILS, [1, 1, false]],
  ['saved unchanged for the first time', false, DETAILS, [2, 0, true]],
  ['changed', true, { ...DETAILS, author: 'Ann' }, [2, 0, true]],
])('package details that are %s', (_, packageConfigured, typed, expected) => {
  const project = { format: 'zembrick.weapons', ...DETAILS, packageConfigured };
  const store = new ProjectStore(new StudioPage(), project, { steps: 9 });
  for (const label of ['One', 'Two']) store.change((draft) => Object.assign(draft, { label }));
  store.undo();
  store.markClean();
  const details = validatePackageJson({ ...typed, label: 'One' });
  store.change((draft) => applyPackageDetails(draft, details));
  expect([store.history.undoSteps, store.history.redoSteps, store.dirty]).toEqual(expected);
});

test('what a held arrow key changes is one undo step', () => {
  const store = new ProjectStore(new StudioPage(), { mass: 1 }, { steps: 2 });
  for (const repeat of [false, true, true, true]) {
    vi.stubGlobal('event', { repeat });
    store.change((project) => Object.assign(project, { mass: project.mass + 1 }));
  }
  vi.stubGlobal('event', undefined);
  store.undo();
  expect(store.project.mass).toBe(1);
});
