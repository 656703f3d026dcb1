export { FleetSettingsPage } from "./fleet-settings-page";
