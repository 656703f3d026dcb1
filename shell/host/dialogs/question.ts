/** What a dialog asks. Paths are those of this computer. */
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
      /** What this system writes between a folder and what lies in it. */
      readonly separator: string;
      readonly parent: string;
      readonly folders: readonly { readonly name: string; readonly path: string }[];
    }
  | { readonly problem: string };
