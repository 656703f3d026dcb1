import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useState } from "react";
import { PENDING_RESTORE_KEY, restoreBrowserState } from "@/lib/backups/browser-state";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Banner, Button, Spinner } from "@/ui";

interface WorkspaceBackupStatus {
  /** Whether a staged replacement is waiting for a restart. */
  readonly pendingRestore?: boolean;
  readonly lastRestoreId?: string;
}

type Step = { readonly kind: "checking" | "needs-restart" } | { readonly kind: "failed"; readonly error: string };

interface FinishRestoreScreenProps {
  readonly restoreId: string;
  /** Called if the backend never completed this restore, so that there is nothing to write back. */
  readonly onObsolete: () => void;
}

export function FinishRestoreScreen({ restoreId, onObsolete }: FinishRestoreScreenProps) {
  const [step, setStep] = useState<Step>({ kind: "checking" });
  const checkRestore = useEffectEvent(async (signal: AbortSignal) => {
    const status = await fetchLocalApi<WorkspaceBackupStatus>("/api/workspace-backup/status");
    if (signal.aborted) return;
    if (status.pendingRestore) return setStep({ kind: "needs-restart" });
    if (status.lastRestoreId !== restoreId) {
      localStorage.removeItem(PENDING_RESTORE_KEY);
      return onObsolete();
    }
    const request = { method: "POST", json: { restoreId } };
    const { clientState } = await fetchLocalApi<{ clientState: unknown }>(
      "/api/workspace-backup/client-state",
      request,
    );
    if (signal.aborted) return;
    restoreBrowserState(clientState);
    finishAndReload();
  });
  useEffect(() => {
    if (step.kind !== "checking") return undefined;
    const attempt = new AbortController();
    checkRestore(attempt.signal).catch(
      (error) => attempt.signal.aborted || setStep({ kind: "failed", error: reasonOf(error) }),
    );
    return () => attempt.abort();
  }, [step.kind]);

  function skipRestore() {
    try {
      finishAndReload();
    } catch (error) {
      setStep({ kind: "failed", error: reasonOf(error) });
    }
  }
  const retry = <Button onClick={() => setStep({ kind: "checking" })}>{translate("connectors.action.retry")}</Button>;
  return (
    <main className="mx-auto flex min-h-full max-w-120 flex-col justify-center gap-4 p-6">
      <p className="flex items-center gap-2 font-medium">
        {step.kind === "checking" && <Spinner />}
        {translate("backup.recovering")}
      </p>
      {step.kind === "needs-restart" && (
        <Banner tone="warning" action={retry}>
          {translate("backup.restart")}
        </Banner>
      )}
      {step.kind === "failed" && (
        <>
          <Banner action={retry}>{step.error}</Banner>
          <p className="text-ink-secondary">{translate("backup.skipDraftsHint")}</p>
          <Button className="self-start" onClick={skipRestore}>
            {translate("backup.skipDrafts")}
          </Button>
        </>
      )}
    </main>
  );
}

function finishAndReload(): void {
  localStorage.removeItem(PENDING_RESTORE_KEY);
  location.reload();
}
