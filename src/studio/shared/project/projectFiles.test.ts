import { expect, test, vi } from 'vitest';
import { StudioPage } from '../page/studioPage.ts';
import { ProjectFiles } from './projectFiles.ts';
import { UnsavedState } from './unsavedState.ts';

test('a project is saved with the name of its file, and a new one without', async () => {
  const logicSave = vi.fn(async (_text: string, _fileName?: string) => ({ name: 'quiz.zblogic' }));
  vi.stubGlobal('zembrickStudio', { dirty() {}, logicSave });
  const files = new ProjectFiles(new UnsavedState(new StudioPage()), {
    kind: 'logic',
    inputId: '',
    limitMiB: 1,
    tooLarge: '',
    onOpen() {},
  });
  const save = () => files.save({ project: () => ({ text: '{}', name: '' }) });
  await save();
  await save();
  await files.mayStartNew('Discard unsaved changes?');
  await save();
  expect(logicSave.mock.calls.map(([, fileName]) => fileName)).toEqual([
    undefined,
    'quiz.zblogic',
    undefined,
  ]);
});
