export { OrganizationLogo } from "./OrganizationLogo";
