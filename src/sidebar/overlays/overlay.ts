import type { ThreadFolder } from "@/lib/records/bot";
import type { MenuPoint } from "@/ui";

interface OfBot {
  readonly botId: string;
}
interface OfGroup {
  readonly groupId: string;
}
interface OfTeam {
  readonly team: string;
}
interface AtPoint {
  readonly at: MenuPoint;
}

/** The props of each sidebar overlay, by kind. Only one overlay is open at a time. */
interface Overlays {
  "bot-team": OfBot & AtPoint;
  "archive-bot": OfBot;
  "delete-bot": OfBot;
  /** Edits the given folder, or creates one if `folder` is omitted. */
  folder: OfBot & { readonly folder?: ThreadFolder };
  "group-team": OfGroup & AtPoint;
  "delete-group": OfGroup;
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
