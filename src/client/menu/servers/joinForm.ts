import { reasonOf } from '#core/reasonOf.ts';
import type { ServerListing } from '#session/servers/serverList.ts';
import { Store } from '../../ui/store.ts';
import { recentServers, rememberServer } from './recentServers.ts';

export interface JoinValues {
  address: string;
  name: string;
  password: string;
}

export interface JoinTarget extends JoinValues {
  /** The server's mode, if it is known. */
  readonly mode?: string | undefined;
}

type ListedServer = Pick<ServerListing, 'address' | 'password'> & Pick<JoinTarget, 'mode'>;

/** What the form needs of the main menu. */
interface JoinMenu {
  busy: boolean;
  readonly starting: boolean;
  readonly options: { onJoin(target: JoinTarget): Promise<unknown> };
  error(message: string): void;
}

/** The state of the connect-by-address form, through which every join goes. It needs no page. */
export class JoinForm extends Store {
  /** As they were when the page opened. */
  readonly recent: readonly string[];
  readonly values: JoinValues;
  /** Undefined while the form is hidden. Each request to focus a field is a new object. */
  shown: { readonly focus: keyof JoinValues } | undefined;
  status = '';
  readonly #menu: JoinMenu;
  /** The last server picked from the list, whose mode is known before joining. */
  #listed: Pick<JoinTarget, 'address' | 'mode'> | undefined;
  /** The last server that was given a password, or whose password was asked for. */
  #passwordFor: string | undefined;

  constructor(menu: JoinMenu) {
    super();
    const { name, recent } = recentServers();
    this.#menu = menu;
    this.recent = recent;
    this.values = { address: recent[0] ?? '', name, password: '' };
  }

  /** Also while a join that an earlier visit of the page began is in flight. */
  get isConnecting(): boolean {
    return this.#menu.busy && !this.#menu.starting;
  }

  toggle(): void {
    this.shown = this.shown ? undefined : { focus: 'address' };
    this.notify();
  }

  pickRecent(address: string): void {
    this.#choose(address);
    this.shown = { focus: 'address' };
    this.notify();
  }

  async joinListed({ address, password, mode }: ListedServer): Promise<void> {
    if (this.#menu.busy) return;
    this.#choose(address, password);
    this.#listed = { address, mode };
    if (!password || this.values.password) return this.submit();
    this.status = "Enter this server's password below, then click Join.";
    this.shown = { focus: 'password' };
    this.notify();
  }

  /** A server must not learn the password of another. */
  #choose(address: string, isLocked = true): void {
    if (!isLocked || address !== (this.#passwordFor ?? address)) this.values.password = '';
    this.#passwordFor = isLocked ? address : undefined;
    this.values.address = address;
  }

  async submit(): Promise<void> {
    const menu = this.#menu;
    if (menu.busy) return;
    menu.busy = true;
    this.status = '';
    menu.error('');
    this.notify();
    if (this.values.password) this.#passwordFor = this.values.address;
    rememberServer(this.values.name, this.values.address);
    let error = '';
    try {
      const mode = this.#listed?.address === this.values.address ? this.#listed.mode : undefined;
      await menu.options.onJoin({ ...this.values, ...(mode && { mode }) });
    } catch (failure) {
      error = reasonOf(failure);
    }
    menu.busy = false;
    menu.error(error);
    this.notify();
  }
}
