// The Studio page's entry point. A page load runs one workspace; switching is a navigation.
import { type ComponentChild, h, render } from 'preact';
import { followKeyboardLayout } from '#client/bindings/keyNames.ts';
import { leaveKeysToInputMethod } from '#client/input/inputMethod.ts';
import { applyTheme } from '#client/settings/theme.ts';
import { preventClickScrolling } from '#client/ui/focus.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { servedPackages } from '#content/packages/packageSource.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { StartFailure, WorkspaceHome } from './workspaceHomeView.tsx';
import { WORKSPACES } from './workspaces.ts';

function show(view: ComponentChild): void {
  const host = document.createElement('div');
  document.body.replaceChildren(host);
  render(view, host);
}

leaveKeysToInputMethod();
preventClickScrolling();
applyTheme('system');
followKeyboardLayout();
const chosen = new URLSearchParams(location.search).get('workspace');
const workspace = WORKSPACES.find(({ id }) => id === chosen);
if (!workspace) show(h(WorkspaceHome, null));
else {
  try {
    const { publishThree } = await import('#scene/publishThree.ts');
    publishThree();
    const [start] = await Promise.all([
      workspace.load(),
      loadInstalledPackages(servedPackages(document.baseURI)),
    ]);
    await start();
  } catch (failure) {
    console.error(failure);
    show(h(StartFailure, { title: workspace.title, reason: reasonOf(failure) }));
  }
}
