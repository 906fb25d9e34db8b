// Messages between the shell and a dialog page.

export type DialogSetup =
  | {
      readonly kind: 'message';
      readonly title: string;
      readonly message: string;
      readonly detail: string;
      readonly buttons: readonly string[];
      readonly defaultButton: number;
    }
  | {
      readonly kind: 'open' | 'save' | 'folder';
      readonly title: string;
      readonly suggested: string;
      readonly filter: string;
      readonly places: readonly Place[];
      readonly start: string;
    };

export interface Place {
  readonly name: string;
  readonly path: string;
}

export interface Listing {
  readonly path: string;
  /** Absent at the file system root. */
  readonly parent?: string;
  readonly folders: readonly string[];
  readonly files: readonly string[];
  /** Why the folder can't be listed or created. */
  readonly problem?: string;
}

export type DialogRequest =
  | { readonly list: string }
  | { readonly makeFolder: string; readonly inside: string }
  /** `replace` confirms overwriting an existing file. */
  | { readonly choose: string; readonly inside: string; readonly replace?: boolean }
  | { readonly button: number };

export type DialogReply = Listing | { readonly replaces: string };

export const DIALOG_BINDING = 'dialogMessage';
