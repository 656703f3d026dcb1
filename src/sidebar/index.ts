export { ActivityPanelHost } from "./activity/activity-panel";
export { AttentionRows } from "./attention/attention-rows";
export { threadIndicator } from "./attention/thread-indicator";
export { SidebarToolsMenu } from "./footer/sidebar-tools-menu";
export { NeedsYouInbox } from "./inbox/needs-you-inbox";
export { OrganizationLogo } from "./organization-logo";
export { listedBotIds } from "./sections/listed-bots";
export { Sidebar } from "./sidebar";
