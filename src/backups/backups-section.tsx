import { CompanyBackupsGate } from "./company/company-backups-gate";
import { WorkspaceBackupPanel } from "./workspace/workspace-backup-panel";

/** The "Backups" section of the settings. */
export function BackupsSection() {
  return (
    <>
      <WorkspaceBackupPanel />
      <CompanyBackupsGate />
    </>
  );
}
