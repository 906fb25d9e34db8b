import {
  type AuthoredHud,
  type AuthoredHudElement,
  HUD_ELEMENT_FIELDS,
} from '#content/definitions/ui/hudDocument.ts';
import type { UITree } from '#content/definitions/ui/uiTree.ts';
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import type { CleanUp } from '#core/disposal.ts';
import { freezeData } from '#core/plainData.ts';
import type { UICanvasOptions, UIScreenOptions, UIView, UIViewOptions } from '#game/presentation/uiViews.ts';
import type { HudOverlayProvider, HudPresenter } from '../../ui/hudDocuments.ts';
import type { PackageScope } from '../packageScope.ts';

/** The package API for HUDs, panels and in-world screens. */
export interface UIApi {
  /** The player HUD. What is shown lasts until the round ends or the returned function is called. */
  readonly hud: {
    define(id: string, layout: AuthoredHud): void;
    /** The package's single notice and choice menu, which need no layout. */
    overlay(provider: HudOverlayProvider): CleanUp;
    present(id: string, presenter: HudPresenter): CleanUp;
  };
  /** Defines a panel from a component tree. */
  define(id: string, tree: UITree): void;
  get(id: string): UITree;
  /**
   * Mounts a panel in a DOM element, until the round ends. Fails on a server, where modes and systems run. For its players,
   * call it in a mode's HUD, or after `if (globalThis.document)` in a listener of `api.events.on`, which runs in both.
   */
  mount(id: string, root: object, options?: UIViewOptions): UIView;
  /** Like `mount`, but renders to a canvas for use as a texture. */
  canvas(id: string, options?: UICanvasOptions): UIView;
  /** Like `mount`, but renders to an in-world screen. */
  screen(id: string, options?: UIScreenOptions): UIView;
}

function reportMisspeltElement(element: AuthoredHudElement): void {
  reportMisspelling(`The HUD element "${element.id}"`, element, HUD_ELEMENT_FIELDS);
  // Those of other elements are dropped, and may be anything.
  if (element.kind === 'panel') element.children?.forEach(reportMisspeltElement);
}

export function createUIApi({ host, id: owner }: PackageScope): UIApi {
  const { ui, huds, world } = host;
  const show = (view: UIView): UIView => {
    host.untilRoundEnds(() => view.dispose());
    return view;
  };
  const views = () => {
    const { views: drawn } = world.presentation;
    if (!drawn) throw new Error('UI rendering requires a browser presentation adapter');
    return drawn;
  };
  return freezeData<UIApi>({
    hud: {
      define(id, layout) {
        host.claim(owner, 'huds', id);
        huds.define(id, layout);
        layout.children.forEach(reportMisspeltElement);
      },
      overlay(provider) {
        if (!world.mode) throw new Error('A HUD overlay needs an active session.');
        return host.untilRoundEnds(huds.overlay(`${owner}.overlay`, provider));
      },
      present(id, presenter) {
        if (!host.owns(owner, 'huds', id)) throw new Error(`Package does not own HUD ${id}`);
        return host.untilRoundEnds(huds.present(id, presenter));
      },
    },
    define(id, tree) {
      host.claim(owner, 'ui', id);
      ui.define(id, tree);
    },
    get: (id) => ui.get(id),
    mount: (id, root, options) => show(views().mount(ui.get(id), root, options)),
    canvas: (id, options) => show(views().canvas(ui.get(id), options)),
    screen: (id, options) => show(views().screen(ui.get(id), world.scene, options)),
  });
}
