export { OrganizationLogo } from "./OrganizationLogo";
export { Sidebar } from "./Sidebar";
