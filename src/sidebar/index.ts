import { lazy } from "@/lib/language/use-language";

export { CreditsPill } from "./account/credits-pill";
export { ActivityPanelHost } from "./activity/activity-panel-host";
export { AttentionRows } from "./attention/attention-rows";
export { threadIndicator } from "./attention/thread-indicator";
export { confirmBotAction } from "./bots/confirm-bot-action";
export { SidebarToolsMenu } from "./footer/sidebar-tools-menu";
export { collectNeedsYou } from "./inbox/needs-you";
export { NeedsYouInbox } from "./inbox/needs-you-inbox";
export { listedBotIds } from "./sections/listed-bots";
export { Sidebar } from "./sidebar";

/** Loads on first use. Render it inside a `Suspense`. */
export const TeamDialog = lazy(async () => ({ default: (await import("./teams/team-dialog")).TeamDialog }));
