export { OrganizationSettings } from "./organization-settings";
