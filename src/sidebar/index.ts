export { ActivityPanelHost } from "./activity/activity-panel";
export { SidebarToolsMenu } from "./footer/sidebar-tools-menu";
export { NeedsYouInbox } from "./inbox/needs-you-inbox";
export { OrganizationLogo } from "./organization-logo";
export { listedBotIds } from "./sections/listed-bots";
export { Sidebar } from "./sidebar";
