/** The content of a dialog. Paths are local paths. */
export type Question =
  | { readonly kind: "folder"; readonly title: string; readonly start: string }
  | { readonly kind: "save"; readonly title: string; readonly start: string; readonly name: string }
  | {
      readonly kind: "buttons";
      readonly title: string;
      readonly message: string;
      readonly detail: string;
      readonly buttons: readonly string[];
    };

export type FolderListing =
  | {
      readonly folder: string;
      /** The system's path separator. */
      readonly separator: string;
      readonly parent: string;
      readonly folders: readonly { readonly name: string; readonly path: string }[];
    }
  | { readonly error: string };
