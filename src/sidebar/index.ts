export { ActivityPanelHost } from "./activity/ActivityPanel";
export { SidebarToolsMenu } from "./footer/SidebarToolsMenu";
export { NeedsYouInbox } from "./inbox/NeedsYouInbox";
export { OrganizationLogo } from "./OrganizationLogo";
export { Sidebar } from "./Sidebar";
export { listedBotIds } from "./sections/listed-bots";
