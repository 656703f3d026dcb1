/** The content of a dialog. Paths are local paths. */
export type Question =
  | { readonly kind: "folder"; readonly title: string; readonly accept: string; readonly start: string }
  | { readonly kind: "save"; readonly title: string; readonly start: string; readonly name: string }
  | { readonly kind: "open"; readonly title: string; readonly start: string; readonly filter: FileFilter }
  | {
      readonly kind: "buttons";
      readonly title: string;
      readonly message: string;
      readonly detail: string;
      readonly buttons: readonly string[];
    };

export interface FileFilter {
  readonly name: string;
  /** In lower case, without the dot. */
  readonly extensions: readonly string[];
}

export interface ListedEntry {
  readonly name: string;
  readonly path: string;
}

export type FolderListing =
  | {
      readonly folder: string;
      /** The system's path separator. */
      readonly separator: string;
      readonly parent: string;
      readonly folders: readonly ListedEntry[];
      /** The files that match the dialog's filter; none if it has no filter. */
      readonly files: readonly ListedEntry[];
    }
  | { readonly error: string };
