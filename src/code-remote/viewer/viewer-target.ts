import type { IdeMediaRef } from "@shared/code-remote/records";

/** The content of the file viewer. `retry` requests the file from the computer again. */
export type IdeViewerTarget =
  /** A picture on the web. */
  | { readonly kind: "url"; readonly url: string; readonly name: string }
  | {
      readonly kind: "media";
      readonly ref: IdeMediaRef;
      readonly retry?: () => void;
      /** Loads an image by the path that a Markdown file contains. Resolves to a data URL. */
      readonly loadImage?: ((path: string) => Promise<string | undefined>) | undefined;
    }
  /** The file has been requested from the computer. */
  | { readonly kind: "pending"; readonly name: string; readonly label: string }
  | { readonly kind: "problem"; readonly name: string; readonly message: string; readonly retry?: () => void };
