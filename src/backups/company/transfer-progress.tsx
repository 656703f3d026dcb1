import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, ProgressBar, Spinner } from "@/ui";
import { formatBackupBytes } from "./backup-texts";
import type { CompanyBackupState } from "./company-records";

interface TransferProgressProps {
  readonly state: CompanyBackupState | undefined;
  readonly isRestoring: boolean;
  readonly onCancel: () => Promise<unknown>;
}

/** The progress of a backup or restore in the shell, with a button that cancels a transfer. */
export function TransferProgress({ state, isRestoring, onCancel }: TransferProgressProps) {
  const cancelling = useAction();
  const { phase, bytesTransferred = 0, totalBytes = 0 } = state?.progress ?? {};
  const phaseText = translate(phase ? `companyBackup.phase.${phase}` : "companyBackup.working");
  const done = Math.min(bytesTransferred, totalBytes);
  const cancel = () =>
    cancelling.run(() =>
      onCancel().catch(() => {
        throw new Error(translate("companyBackup.actionFailed"));
      }),
    );
  return (
    <div className="rounded-md bg-inset px-3.5 py-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
        <div className="grid min-w-56 flex-1 gap-2">
          <p role="status" className="flex items-center gap-2">
            <Spinner />
            {isRestoring ? translate("backup.restoring") : phaseText}
          </p>
          {totalBytes > 0 && (
            <>
              <ProgressBar label={translate("companyBackup.progress")} percent={(done / totalBytes) * 100} />
              <p className="fact text-ink-secondary">
                {translate("companyBackup.transferred", {
                  done: formatBackupBytes(done),
                  total: formatBackupBytes(totalBytes),
                })}
              </p>
            </>
          )}
        </div>
        {state?.busy && !isRestoring && (
          <Button busy={cancelling.isRunning} onClick={cancel}>
            {translate("companyBackup.cancelTransfer")}
          </Button>
        )}
      </div>
      <ErrorLine text={cancelling.error} />
    </div>
  );
}
