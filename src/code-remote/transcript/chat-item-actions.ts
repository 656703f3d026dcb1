import type { IdeViewerTarget } from "../viewer/viewer-target";

/** What the items of a transcript can open. The functions never change. */
export interface ChatItemActions {
  readonly onOpen: (target: IdeViewerTarget) => void;
  /** Opens a file of the computer. */
  readonly onOpenFile: (path: string) => void;
  /** Opens a page that the computer serves to itself. */
  readonly onOpenPage: (url: string) => void;
}
