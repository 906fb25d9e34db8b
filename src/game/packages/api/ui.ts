import type { UITree } from '#content/definitions/uiTree.ts';
import type { CleanUp } from '#core/disposal.ts';
import { freezeData } from '#core/plainData.ts';
import type { HudOverlayProvider, HudPresenter } from '../../ui/hudDocuments.ts';
import type { UIView } from '../../ui/uiViews.ts';
import type { PackageScope } from '../packageScope.ts';

/** What a package shows on the screens of players, and on those that stand in the world. */
export interface UIFamily {
  /** What lies over the view of a player. What is shown there goes with the round, or when the answer is called. */
  readonly hud: {
    define(id: string, layout: object): void;
    /** The one notice and menu of the package, which need no layout. */
    overlay(provider: HudOverlayProvider): CleanUp;
    present(id: string, presenter: HudPresenter): CleanUp;
  };
  /** Adds a small panel as data. */
  define(id: string, tree: object): void;
  get(id: string): UITree;
  /** Shows a panel in an element of the page, until the round ends. */
  mount(id: string, root: object, options?: object): UIView;
  /** The same as a picture, for textures. */
  canvas(id: string, options?: object): UIView;
  /** The same on a screen in the world. */
  screen(id: string, options?: object): UIView;
}

export function uiFamily({ host, id: owner }: PackageScope): UIFamily {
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
  return freezeData<UIFamily>({
    hud: {
      define(id, layout) {
        host.claim(owner, 'huds', id);
        huds.define(id, layout);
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
