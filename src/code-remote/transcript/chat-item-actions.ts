import type { IdeViewerTarget } from "../viewer/viewer-target";

/**
 * Callbacks with which the items of a transcript open files and pages. They are stable, so that the items can be
 * memoised.
 */
export interface ChatItemActions {
  readonly onOpen: (target: IdeViewerTarget) => void;
  /** Opens a file on the computer. */
  readonly onOpenFile: (path: string) => void;
  /** Opens a page from a local server on the computer. */
  readonly onOpenPage: (url: string) => void;
}
