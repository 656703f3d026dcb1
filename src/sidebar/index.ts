export { ActivityPanelHost } from "./activity/ActivityPanel";
export { NeedsYouInbox } from "./inbox/NeedsYouInbox";
export { OrganizationLogo } from "./OrganizationLogo";
export { Sidebar } from "./Sidebar";
