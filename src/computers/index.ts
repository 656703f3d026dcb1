export { ComputersSettingsPage } from "./computers-settings-page";
