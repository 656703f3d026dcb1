import { translate } from "@/lib/language/translate";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { Button, ErrorLine, Spinner, useFocusAfterAction } from "@/ui";
import { RestartNotice } from "../restart-notice";
import type { BackupCardProps } from "./backup-card-props";
import { BACKUP_STATUS_PATH, type BackupStatus, readBackupStatus } from "./backup-requests";
import { ExportBackupCard } from "./export-backup-card";
import { ImportBackupCard } from "./import-backup-card";

/** Exports the workspace to an encrypted file, and replaces it with the content of such a file. */
export function WorkspaceBackupPanel() {
  const resource = useApiResource<unknown>(BACKUP_STATUS_PATH);
  const { loaded } = resource;
  const status = loaded.status === "loaded" ? readBackupStatus(loaded.value) : undefined;
  const action: BackupCardProps["action"] = useNamedAction({ title: translate("settings.section.backups") });
  const isBlocked = action.running !== undefined || !status || !!status.busy || !!status.pendingRestore;
  useFocusAfterAction(action.running !== undefined);

  function retry() {
    action.clearError();
    void resource.reload();
  }
  return (
    <>
      <div className="max-w-prose space-y-2 text-ink-secondary">
        <p className="text-ink">{translate("backup.scope")}</p>
        <p>{translate("backup.excluded")}</p>
        <p>{translate("backup.privacy")}</p>
        <ErrorLine text={loaded.status === "failed" ? loaded.reason : ""} />
      </div>
      {status?.pendingRestore ? (
        <RestartNotice />
      ) : (
        <>
          {(!status || status.busy) && (
            <div role="status" className="flex flex-wrap items-center gap-x-3 gap-y-2">
              <span className="flex items-center gap-2">
                {loaded.status === "loading" && <Spinner />}
                {translate(status ? "backup.serverBusy" : "backup.checkStatus")}
              </span>
              <Button onClick={retry}>{translate("connectors.action.retry")}</Button>
            </div>
          )}
          <ExportBackupCard action={action} isBlocked={isBlocked} />
          <ImportBackupCard
            action={action}
            isBlocked={isBlocked}
            onStaged={() => resource.replace({ busy: false, pendingRestore: true } satisfies BackupStatus)}
          />
        </>
      )}
    </>
  );
}
