import { CompanyBackupsGate } from "./company/company-backups-gate";
import { WorkspaceBackupPanel } from "./workspace/workspace-backup-panel";

export function BackupsSection() {
  return (
    <>
      <WorkspaceBackupPanel />
      <CompanyBackupsGate />
    </>
  );
}
