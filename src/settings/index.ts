export { AppSettingsHost } from "./app-settings-host";
export { WorkspaceRestoreGate } from "./restore/workspace-restore-gate";
export { UpdateBanner } from "./updates/update-banner";
