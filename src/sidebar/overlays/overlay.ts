import type { RefObject } from "react";
import type { ThreadFolder } from "@/lib/records/bot";
import type { SidebarNotice } from "../archive/archive-bots";
import type { MenuPlace } from "../rows/use-row-menu";

interface OfBot {
  readonly botId: string;
}
interface OfGroup {
  readonly groupId: string;
}
interface OfTeam {
  readonly team: string;
}

/** What can stand open over the sidebar, by its name. One thing at a time. */
interface Overlays {
  "bot-menu": OfBot & MenuPlace & { readonly onNewFolder: () => void };
  "bot-team": OfBot & MenuPlace;
  "archive-bot": OfBot;
  "delete-bot": OfBot;
  /** Without a folder, for a new one. */
  folder: OfBot & { readonly folder?: ThreadFolder };
  "group-menu": OfGroup & MenuPlace;
  "group-team": OfGroup & MenuPlace;
  "delete-group": OfGroup;
  "team-menu": OfTeam & MenuPlace;
  "add-to-team": OfTeam;
  "rename-team": OfTeam;
  "archive-team": OfTeam;
  "new-group": object;
  "archived-bots": object;
}

export type OverlayOf<Kind extends keyof Overlays> = {
  [Each in Kind]: { readonly kind: Each } & Overlays[Each];
}[Kind];

export type SidebarOverlay = OverlayOf<keyof Overlays>;

/** What an overlay needs of the sidebar. */
export interface OverlayHost {
  /** Gets focus when what had it has gone, such as the row of an archived bot. */
  readonly returnFocusRef: RefObject<HTMLElement | null>;
  /** Says how it went once the work has ended, or why it failed. */
  readonly report: (work: Promise<SidebarNotice | undefined>) => void;
  readonly onClose: () => void;
}
